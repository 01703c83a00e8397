#pragma once
#include <QComboBox>

#include <functional>

namespace platform {

/// The drives of the computer, each with the folder that stands for it where it has no drive letters.
class DriveBox : public QComboBox {
public:
    /// The last one that is wanted is chosen, else the first.
    DriveBox(const QString& name, const std::function<bool(const QString& drive)>& isWanted);

    /// "C:"
    QString drive() const { return currentData().toString(); }
};

}
