#pragma once

class QKeyEvent;
class QWidget;

namespace platform {

/// Either of the two keys.
bool isEnter(const QKeyEvent& key);

/// As if the operator had pressed it in the box.
void pressEnter(QWidget* box);

/// A double click into the box does what Enter does.
void enterAtDoubleClick(QWidget* box);

}
