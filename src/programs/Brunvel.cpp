#include "shell/ui/program.h"

int main(int argc, char** argv)
{
    return shell::run(common::brunvel, argc, argv);
}
