#include "common/ui/small_programs.h"
#include "tools/ui/program.h"
#include "tools/ui/upload/form_ftp.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) {
        common::demandToRunAlone(common::SmallProgram::upload, folders);
        (new tools::FormFTP(folders))->show();
    });
}
