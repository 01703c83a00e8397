#include "shell/ui/program.h"

/// The edition for offices with an ALGE Timy. As there is no driver for its USB protocol, the Timy is connected as a
/// serial port here too.
int main(int argc, char** argv)
{
    return shell::run(common::brunvel, argc, argv);
}
