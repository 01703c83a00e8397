#pragma once
#include "common/ui/small_programs.h"

#include <functional>

namespace tools {

/// The main() of a small program: `open` shows its first window. They speak Spanish in both editions.
int run(int argc, char** argv, const std::function<void(const common::Folders&)>& open);
/// Of one that is open once in an installation.
int runAlone(
    int argc, char** argv, common::SmallProgram program, const std::function<void(const common::Folders&)>& open);

}
