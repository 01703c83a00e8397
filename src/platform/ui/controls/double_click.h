#pragma once

class QWidget;

namespace platform {

/// A double click into the box does what Enter does.
void enterAtDoubleClick(QWidget* box);

}
