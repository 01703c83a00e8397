#include "platform/machine/serial_line.h"
#include "tools/ui/decoder/form_ms2.h"
#include "tools/ui/program.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) {
        tools::demandToRunAlone(folders, "amb"); // two would store each passing twice
        (new tools::FormMS2(folders, platform::serialPorts()))->show();
    });
}
