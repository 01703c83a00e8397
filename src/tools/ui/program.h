#pragma once
#include "common/office/installation.h"

#include <functional>

namespace tools {

/// The folders of the main program; on a computer where it was never started, those that it would have.
common::Folders foldersOf(const common::Edition& edition);

/// The main() of a small program: `open` shows its first window. They speak Spanish in both editions.
int run(int argc, char** argv, const std::function<void(const common::Folders&)>& open);

}
