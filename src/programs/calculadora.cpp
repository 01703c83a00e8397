#include "tools/ui/calculator/rozuzozizev.h"
#include "tools/ui/program.h"

int main(int argc, char** argv)
{
    return tools::run(argc, argv, [](const common::Folders& folders) { (new tools::Rozuzozizev(folders))->show(); });
}
