#include "tools/ui/program.h"
#include "tools/ui/spreadsheet/frm_excel.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) {
        tools::stayInFront();
        tools::quitAfterOpening(tools::frmExcel(folders));
    });
}
