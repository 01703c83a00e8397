#include "common/ui/move_race.h"

#include "common/texts.h"
#include "platform/ui/operator/operator.h"

namespace common {

bool mayMove(QWidget* window, bool isOpenElsewhere)
{
    return !isOpenElsewhere || platform::confirms(window, text::movesWhatIsOpenElsewhere);
}

}
