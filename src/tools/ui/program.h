#pragma once
#include "common/office/installation.h"

#include <functional>

namespace tools {

/// The folders of the main program; on a computer where it was never started, those that it would have.
common::Folders foldersOf(const common::Edition& edition);

/// A Failure while another program of this name is open in this installation.
void demandToRunAlone(const common::Folders& folders, const QString& name);

/// The main() of a small program: `open` shows its first window. They speak Spanish in both editions.
int run(int argc, char** argv, const std::function<void(const common::Folders&)>& open);

}
