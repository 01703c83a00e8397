#pragma once
#include <QLabel>

namespace platform {

/// A picture from a file, no larger than there is room and never larger than itself.
class PictureView : public QLabel {
public:
    PictureView(const QString& name, QSize room);

    /// False, and nothing shown, when the file holds no picture.
    bool showFile(const QString& path);
};

}
