#include "riders/entry/entry_offer.h"

#include "common/values/dates.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/event_race.h"
#include "racedata/ranking/marked_classification.h"
#include "riders/entry/category_choice.h"
#include "riders/entry/nations.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"
#include "setup/categories/offered_categories.h"

namespace riders {

namespace {

const QString betweenCodeAndYears = "  /  ( ";

void offerRace(EntryOffer& offer, const common::Race& race)
{
    const common::RegistreCursa& record = race.record();
    const common::Folders& folders = race.installation().folders();
    const QString list = record.nomCarpetaLlista.trimmed();
    offer.copa = list != platform::nameOf(folders.cursa) && list != platform::nameOf(folders.pista);
    offer.equips = record.puntuenMarcats == 1;
    for (size_t i = 0; i < offer.classificacions.size(); ++i)
        if (const auto& marked = racedata::markedClassifications[i]; marked.isHeld(record))
            offer.classificacions[i] = marked.name(record);
    if (rules::isRelay.holdsFor(race.kind())) {
        offer.relay = rules::isTeamOfThree.holdsFor(race.kind()) ? text::skySpeed : text::teamRelay;
        offer.legs = ridersPerBib(race.kind());
    }
    offer.onlyFederated = !record.takesDayLicences();
    offer.raced = racedata::racedCategories(race);
    offer.inSeries = !record.isOneDay();
    if (record.repeatsCategories())
        for (int number = 1; number <= 7; ++number)
            offer.races.append(
                QString("%1 - %2 Kms").arg(number).arg(platform::decimalText(record.grup(number).km, u',')));
    offer.proposesBib = !rules::bibsAreNotChecked.holdsFor(race.kind());
    offer.day = record.day();
    if (!race.isTrackMeeting())
        offer.chipDay = common::parseDate(record.dataCursa);
}

}

EntryOffer EntryOffer::of(const RiderTable& table, const common::Installation& installation)
{
    const QString& folder = installation.folders().dades;
    EntryOffer offer;
    offer.nacions = offeredNations(installation.folders());
    offer.federacions = platform::linesIn(platform::joined(folder, "provincies.TXT"));
    offer.season = table.season();
    if (table.isRace())
        offerRace(offer, *table.race());
    else
        offer.chipDay = QDate::currentDate();
    // A race may also have categories that are not usual in its kind.
    offer.categories = setup::offeredCategories(table.database(), offer.raced).open;
    return offer;
}

QString EntryOffer::firstCategory(const common::CategorySet& inView, const QString& sexe) const
{
    QStringList all;
    for (const auto& category : categories)
        all.append(category.categoria);
    return firstOfSex(preferably(inView, preferably(raced, all)), sexe);
}

bool EntryOffer::onlyWomenRide() const
{
    return racedata::isWomens(firstCategory({}, "M"));
}

QString EntryOffer::categoryText(const QString& code) const
{
    for (const auto& category : categories)
        if (category.categoria == code)
            return code + betweenCodeAndYears + setup::birthYears(category, season) + " )";
    return code;
}

QString EntryOffer::categoryCode(const QString& text)
{
    return text.section(betweenCodeAndYears, 0, 0);
}

QString EntryOffer::nationText(const QString& code) const
{
    for (const QString& nation : nacions)
        if (!code.isEmpty() && nation.startsWith(code))
            return nation;
    return code;
}

}
