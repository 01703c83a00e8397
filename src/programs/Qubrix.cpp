#include "tools/ui/program.h"
#include "tools/ui/qr_code/form1.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) { (new tools::qubrix::Form1(folders))->show(); });
}
