#pragma once

class QWidget;

/// How high a window is: as high as what it says needs, and no higher once that is gone.
namespace platform {

/// From now on `content` is high enough for texts that take several lines at its width, which a main window does not
/// see to.
void keepRoomForLines(QWidget& content);
/// A window that has to grow for a message gets its former height back, unless the operator has drawn another since.
void giveHeightBack(QWidget& window);

}
