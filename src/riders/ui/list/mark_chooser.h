#pragma once
#include "riders/list/list_mode.h"

#include <QComboBox>

namespace riders {

/// On the toolbar of the rider list: what a double click on a rider marks.
class MarkChooser : public QComboBox {
public:
    MarkChooser();

    /// The race's settings say which marks there are.
    void offer(const ListSetting& setting);
    void display(const ListMode& mode);
    ListMode mode() const;
};

}
