#pragma once
#include "riders/list/rider_list.h"

class QWidget;

namespace riders {

/// Where the bibs of the start sheets are typed in and compared with the list, which must outlive the window.
void showStartControl(QWidget* opener, const RiderList& list);

}
