#pragma once
#include "platform/ui/windows/window.h"

namespace track {

/// Asks for the riders of a special series: the position of the first, and how many they are.
class SpecialSeriesDialog : public platform::Window {
public:
    SpecialSeriesDialog(platform::Reply<int, int> chosen, QWidget* opener);
};

}
