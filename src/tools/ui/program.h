#pragma once
#include "common/office/installation.h"

#include <functional>

namespace tools {

/// The main() of a small program: `open` shows its first window. They speak Spanish in both editions.
int run(int argc, char** argv, const std::function<void(const common::Folders&)>& open);

}
