#include "challenge/sheets/season_reports.h"

#include "challenge/lists/rider_lists.h"
#include "challenge/paper/figures.h"
#include "challenge/standings/stored_standings.h"
#include "challenge/texts.h"
#include "common/race/race.h"
#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/text/codepage.h"
#include "printing/print_language.h"
#include "printing/report_lines.h"
#include "racedata/entries/known_across_races.h"

#include <QHash>

namespace challenge {

using printing::blanks;
using printing::fittedLeft;
using racedata::Rider;
using racedata::Status;

namespace {

struct EnteredRace {
    QString title;
    std::vector<Rider> riders; ///< by surname
    platform::Language language = platform::language(); ///< of its sheets
    QString fault = {}; ///< why it cannot be read
};

EnteredRace readRace(const common::Series& series, const QString& name)
{
    static const auto columns = racedata::columnsNamed<Rider>({"dorsal", "copa", "cognom1", "cognom2", "nom",
        "categoria", "club", "publicitat", "DNI", "llicencia", "codiUCI", "retirat", "puntsChallenge",
        "puntsChallengeCat", "clasChallenge", "clasChallengeCat", "puntsChallengeVolta", "clasChallengeVolta"});
    try {
        const common::Race race(series.installation(), series.file(name));
        std::multimap<QString, Rider> bySurname;
        for (Rider& rider : racedata::readRows<Rider>(race.database(), tables::riders, columns, "ORDER BY id"))
            bySurname.emplace(common::nameKey(rider.cognom1), std::move(rider));
        EnteredRace read{race.record().titolCursa, {}, printing::languageOfSheets(race)};
        for (auto& [surname, rider] : bySurname)
            read.riders.push_back(std::move(rider));
        return read;
    } catch (const platform::Failure& failure) {
        return {.title = common::titleOfRaceFolder(name),
            .riders = {},
            .fault = text::raceCannotBeRead.with(name, failure.message())};
    }
}

/// Calls `take(number, race)` for each.
template <class Take>
void eachRace(const common::Series& series, const platform::Reached& goOn, Take take)
{
    const QStringList names = series.raceNames();
    for (int race = 0; race < names.size() && !platform::isGivenUp(goOn, race, int(names.size())); ++race)
        take(race + 1, readRace(series, names[race]));
}

QString figure(double number)
{
    return pointsText(number).rightJustified(4);
}

QString bibAndName(const Rider& rider, int width)
{
    return "  " + figure(rider.dorsal) + " - " + rider.copa + fittedLeft(common::fullName(rider), width);
}

QString resultOf(const Rider& rider, Strand general, platform::Language language)
{
    const std::array places = {rider.clasChallenge, rider.clasChallengeCat, rider.clasChallengeVolta};
    switch (rider.retirat) {
    case Status::withdrawn:
        return blanks(3) + text::withdrewFromRace.in(language);
    case Status::notArrived:
        return blanks(3) + text::notClassifiedInRace.in(language);
    case Status::outsideLimit:
        return blanks(3) + text::outsideLimitOfRace.in(language);
    default:
        return QStringList{"  " + figure(rider.dorsal) + (rider.copa == u"*" ? " - *" : " -  "), rider.categoria,
            fittedLeft(rider.club, 25), fittedLeft(rider.publicitat, 25),
            figure(general == Strand::lapGroup ? rider.puntsChallengeVolta : rider.puntsChallenge),
            figure(rider.puntsChallengeCat), figure(places[size_t(general)])}
            .join(" , ");
    }
}

/// A rider's line, and below it what he did in each race.
QStringList blockOf(const RiderStanding& rider, const QStringList& results, Strand general)
{
    const QStringList line = {bibAndName(rider, 62), rider.llicencia, rider.DNI,
        figure(general == Strand::lapGroup ? rider.puntsVolta : rider.punts), figure(rider.puntsCat)};
    return QStringList{line.join(" , "), printing::posaGuions(5, 99)} + results + QStringList{QString(104, u'=')};
}

}

QStringList buscarCorredorCognom(const common::Series& series, const QString& sought, const platform::Reached& goOn)
{
    const QString surname = platform::withoutApostrophes(sought);
    QStringList lines = {series.record().nomChallenge, QString(82, u'='), ""};
    eachRace(series, goOn, [&](int number, const EnteredRace& race) {
        lines << QString::number(number).rightJustified(2) + " - " + race.title << QString(82, u'-');
        if (!race.fault.isEmpty())
            lines << "  " + race.fault;
        for (const Rider& rider : race.riders)
            if (common::hasSurname(rider, surname))
                lines << QStringList{bibAndName(rider, 33), rider.categoria, fittedLeft(rider.club, 15), rider.DNI}
                             .join(" , ");
        lines << "";
    });
    return lines;
}

QStringList historialCorredor(const common::Series& series, const platform::Reached& goOn)
{
    const Strand general = strandOfGeneral(series.record());
    std::vector<RiderStanding> riders = readStandings(series).riders;
    std::ranges::stable_sort(riders, [](const Rider& a, const Rider& b) {
        return a.dorsal != b.dorsal ? a.dorsal < b.dorsal : common::nameKey(a.cognom1) < common::nameKey(b.cognom1);
    });
    struct Results {
        std::vector<std::pair<QString, QString>> ofRiders; ///< by the key of each
        QString ofOthers;
    };
    std::vector<Results> races;
    racedata::KnownAcrossRaces people;
    QStringList keys;
    for (const Rider& rider : riders) // races count from 1
        keys << people.add(rider, 0);
    eachRace(series, goOn, [&](int number, const EnteredRace& race) {
        Results& results = races.emplace_back();
        results.ofOthers = race.fault.isEmpty() ? "   NO PARTICIPA " : "   " + race.fault;
        for (auto rider = race.riders.rbegin(); rider != race.riders.rend(); ++rider)
            if (!rider->DNI.trimmed().isEmpty())
                results.ofRiders.emplace_back(people.add(*rider, number), resultOf(*rider, general, race.language));
    });
    const auto personOf = people.personOf();
    std::vector<QStringList> results(riders.size());
    for (int number = 1; const Results& race : races) {
        QHash<QString, QString> there;
        for (const auto& [key, result] : race.ofRiders)
            there[personOf(key)] = result;
        for (size_t row = 0; row < riders.size(); ++row)
            results[row] << QString::number(number).rightJustified(9)
                    + there.value(personOf(keys[qsizetype(row)]), race.ofOthers);
        ++number;
    }
    QStringList lines;
    for (size_t row = 0; row < riders.size(); ++row)
        lines += blockOf(riders[row], results[row], general);
    return lines;
}

}
