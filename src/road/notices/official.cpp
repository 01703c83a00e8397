#include "road/notices/official.h"

#include "road/texts.h"

namespace road {

bool Official::agreesToTime(const platform::Text& doubt, QStringList remarks) const
{
    remarks.removeAll({});
    const QString shown = remarks.isEmpty() ? QString() : doubt.trimmed() + ".\n\n" + remarks.join(u' ');
    return agrees({doubt, shown, text::tempsPossiblementIncorrecte});
}

}
