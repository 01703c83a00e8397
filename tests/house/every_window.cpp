#include "house/every_window.h"

namespace house {

namespace {

std::vector<WindowOfTheHouse>& listed()
{
    static std::vector<WindowOfTheHouse> windows;
    return windows;
}

}

Listed::Listed(std::initializer_list<WindowOfTheHouse> windows)
{
    listed().insert(listed().end(), windows);
}

const std::vector<WindowOfTheHouse>& everyWindow()
{
    return listed();
}

}
