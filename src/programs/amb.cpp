#include "common/ui/small_programs.h"
#include "platform/machine/serial_line.h"
#include "tools/ui/decoder/form_ms2.h"
#include "tools/ui/program.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) {
        common::demandToRunAlone(common::SmallProgram::decoderLink, folders); // two would store each passing twice
        (new tools::FormMS2(folders, platform::serialPorts()))->show();
    });
}
