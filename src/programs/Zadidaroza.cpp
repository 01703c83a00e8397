#include "tools/ui/program.h"
#include "tools/ui/stopwatch/form_zadidaroza.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) {
        // Two stopwatches would write over each other's times.
        tools::demandToRunAlone(folders, "Zadidaroza");
        (new tools::FormZadidaroza(folders))->show();
    });
}
