#include "tools/ui/program.h"
#include "tools/ui/start_clock/form2.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) { (new tools::ravod::Form2(folders))->show(); });
}
