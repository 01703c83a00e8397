#include "tools/ui/program.h"
#include "tools/ui/stopwatch/form_zadidaroza.h"

int main(int argc, char** argv)
{
    // Two stopwatches would write over each other's times.
    return tools::runAlone(argc, argv, common::SmallProgram::stopwatch,
        [](const common::Folders& folders) { (new tools::FormZadidaroza(folders))->show(); });
}
