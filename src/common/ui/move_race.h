#pragma once

class QWidget;

namespace common {

/// Before a race or series gets another folder: whoever has it open on another computer will have to choose it again.
/// Where nobody has, nobody is asked.
bool mayMove(QWidget* window, bool isOpenElsewhere);

}
