#include "common/ui/small_programs.h"
#include "tools/ui/program.h"
#include "tools/ui/stopwatch/form_zadidaroza.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) {
        // Two stopwatches would write over each other's times.
        common::demandToRunAlone(common::SmallProgram::stopwatch, folders);
        (new tools::FormZadidaroza(folders))->show();
    });
}
