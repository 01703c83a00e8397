#include "platform/machine/serial_line.h"
#include "tools/ui/decoder/form_ms2.h"
#include "tools/ui/program.h"

int main(int argc, char** argv)
{
    // Two would store each passing twice.
    return tools::runAlone(argc, argv, common::SmallProgram::decoderLink,
        [](const common::Folders& folders) { (new tools::FormMS2(folders, platform::serialPorts()))->show(); });
}
