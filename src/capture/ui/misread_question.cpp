#include "capture/ui/misread_question.h"

#include "capture/texts.h"

namespace capture {

std::optional<Connection> howToRead(
    const MisreadChips& misread, Connection connection, const QString& raceFolder, const AsksWhileTyping& asks)
{
    using platform::Answer;
    // Nobody wants reads that are misunderstood: Enter agrees.
    const platform::Question asMeant{text::readsAreMeantOtherwise, misread.question, text::conexioXipS,
        {Answer::ok, Answer::first, Answer::cancel}, Answer::ok, {text::readAsChosen}};
    const platform::Question asTheyAre{text::exportNeedsRaceTimes, misread.question, text::conexioXipS,
        {Answer::first, Answer::cancel}, {}, {text::takeReadsAsTheyAre}, true};
    const Answer answer = asks(misread.meant ? asMeant : asTheyAre);
    if (answer == Answer::cancel)
        return {};
    if (answer == Answer::first) {
        connection.areRulesSure = true;
        return connection;
    }
    ExportSettings proposed = ExportSettings::read(raceFolder);
    proposed.rules = connection.rules = *misread.meant;
    proposed.write(raceFolder);
    return connection;
}

}
