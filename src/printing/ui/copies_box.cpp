#include "printing/ui/copies_box.h"

#include "platform/text/numbers.h"

namespace printing {

CopiesBox::CopiesBox()
{
    setObjectName("ComboNumeroCopies");
    setEditable(true);
    setInsertPolicy(NoInsert);
    for (int copies = 1; copies <= 33; ++copies)
        if (copies <= 11 || copies >= 29 || copies % 2 == 1)
            addItem(QString::number(copies));
}

std::optional<int> CopiesBox::copies() const
{
    const auto number = platform::parseWhole(currentText());
    return number && *number >= 1 && *number <= most ? number : std::nullopt;
}

}
