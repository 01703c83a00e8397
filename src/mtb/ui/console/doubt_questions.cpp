#include "mtb/ui/console/doubt_questions.h"

#include "mtb/texts.h"
#include "platform/text/listed.h"

namespace mtb {

bool agreesToDoubts(Desk& desk)
{
    desk.findDoubts();
    const QStringList asked = desk.doubts.open();
    if (asked.isEmpty())
        return true;
    if (desk.confirms(text::listDoubtfulPasses, {}, text::listDoubtfulPasses.with(platform::listed(asked)))) {
        desk.doubts.agreeTo(asked);
        desk.window.renewMessage();
        return true;
    }
    const QString next = desk.doubts.nextToLookAt(asked);
    desk.findDoubts(); // somebody may have passed under the question
    if (const auto place = desk.doubts.placeOf(next)) {
        desk.race.viewLap(place->lap);
        Q_EMIT desk.passInDoubt(*place);
    }
    return false;
}

bool agreesToDoubtsElsewhere(Desk& desk)
{
    const int shown = desk.race.timed().number();
    std::set<int>& inDoubt = desk.doubts.racesLeft;
    inDoubt.erase(shown);
    for (const int number : std::set(inDoubt)) {
        desk.chooseRace(number);
        if (!agreesToDoubts(desk))
            return false;
        inDoubt.erase(number);
    }
    if (desk.race.timed().number() != shown)
        desk.chooseRace(shown);
    return true;
}

}
