#include "capture/ui/misread_question.h"

#include "capture/texts.h"

namespace capture {

namespace {

/// Nobody wants reads that are misunderstood.
bool agreesByEnter(QWidget* window, const platform::Text& question, const QString& title, const QString& shown)
{
    using platform::Answer;
    return platform::agrees(window, {question, shown, title, {Answer::ok, Answer::cancel}, Answer::ok});
}

}

bool agreesToReadOtherwise(const MisreadChips& misread, const QString& raceFolder, const AsksWhileTyping& asks)
{
    if (!asks(text::readsAreMeantOtherwise, text::conexioXipS, misread.question, agreesByEnter))
        return false;
    ExportSettings proposed = ExportSettings::read(raceFolder);
    proposed.rules = misread.meant;
    proposed.write(raceFolder);
    return true;
}

}
