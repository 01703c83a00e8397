#include "tools/ui/program.h"
#include "tools/ui/upload/form_ftp.h"

int main(int argc, char** argv)
{
    return tools::runAlone(argc, argv, common::SmallProgram::upload,
        [](const common::Folders& folders) { (new tools::FormFTP(folders))->show(); });
}
