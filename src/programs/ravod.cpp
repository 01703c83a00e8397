#include "tools/ui/program.h"
#include "tools/ui/start_clock/form2.h"

int main(int argc, char** argv)
{
    // Two would write over each other's start.
    return tools::runAlone(argc, argv, common::SmallProgram::startClock,
        [](const common::Folders& folders) { (new tools::ravod::Form2(folders))->show(); });
}
