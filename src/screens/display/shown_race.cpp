#include "screens/display/shown_race.h"

#include "challenge/texts.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/timing/time_text.h"
#include "screens/texts.h"

#include <QDateTime>
#include <QFileInfo>

namespace screens {

using platform::joined;
using racedata::columnsNamed;
using racedata::Rider;

namespace {

const QStringList person = {"retirat", "dorsal", "nom", "cognom1", "categoria", "club", "abrClub", "publicitat"};
const QStringList result = person
    + QStringList{"clasificacio", "exequo", "arribada", "voltes", "temps", "centesimes", "tempsTotal",
        "centesimesTotals", "temps2", "centesimes2", "serie1", "serie2", "millorserie", "puntos", "Pllocs", "Sllocs",
        "numCursa", "IRM", "tempsSortida"};
const QStringList standing
    = person + QStringList{"numCursa", "tempsGen", "centesimesGen", "puntometroGen", "ultimaClas"};

/// A record that is not whole is being written, or was.
QByteArray wholeRecord(const QString& path, int length)
{
    const QByteArray bytes = platform::readBytes(path).value_or(QByteArray());
    if (!bytes.isEmpty() && bytes.size() < length)
        throw platform::Failure(text::raceCannotBeRead.with(path, QString::number(bytes.size())));
    return bytes;
}

/// A race's own file holds just bibs: the last rider in but one, the last one, the next two.
LastAndNext lastAndNextOf(const ShownRace& race, const QString& folder)
{
    const platform::Items bibs(platform::linesIn(joined(folder, lastAndNextFile(race.at))));
    const auto inLine = [&](int line) {
        return std::ranges::find_if(race.riders, [&, bib = bibs.number(line)](const Rider& rider) {
            return bib > 0 && rider.dorsal == bib && (race.race == 0 || rider.numCursa == race.race);
        });
    };
    LastAndNext riders;
    // The folder does not say which run is on.
    if (common::rules::isDownhill.holdsFor(race.kind) && platform::exists(joined(folder, lastAndNextFile({2}))))
        return riders;
    for (const int place : {0, 1}) {
        if (const auto rider = inLine(1 - place); rider != race.riders.end())
            if (const auto time = racedata::timeOfText(rider->tempsTotal, rider->centesimesTotals))
                riders.arrived[size_t(place)] = {LastAndNext::named(rider->dorsal, rider->cognom1, rider->nom),
                    time->textWithThousandths().chopped(1), rider->dorsal};
        if (const auto rider = inLine(2 + place); rider != race.riders.end())
            riders.expected[size_t(place)]
                = {LastAndNext::named(rider->dorsal, rider->cognom1, rider->nom), rider->tempsSortida};
    }
    return riders;
}

/// Holds 1 or 2.
QString raceNumberFile(const common::Folders& folders)
{
    return joined(folders.programa, "numCursaCRI.dat");
}

}

ShownFolder::ShownFolder(const common::Installation& installation, QString folder, Kind kind)
    : installation_(installation)
    , folder_(std::move(folder))
    , kind_(kind)
{
}

std::optional<ShownRace> ShownFolder::look(bool anyway)
{
    isToRead_ = hasNews() || isToRead_ || anyway;
    if (!isToRead_)
        return {};
    ShownRace race = read();
    isToRead_ = isOpening_ = false;
    return race;
}

/// The times of the files tell of news in a race's own folder, and of those whose flag another screen has taken back.
/// The record is only written when the screens are opened anew.
bool ShownFolder::hasNews()
{
    if (!platform::isFolder(folder_))
        throw platform::Failure(text::raceCannotBeRead.with(folder_, QString()));
    const int shownUntilNow = at_;
    const bool isFlagged = kind_ == Kind::display && takesFlagsBack();
    const auto isNew = [this](QString& stamp, const QString& name) {
        const QFileInfo file(platform::realPath(joined(folder_, name)));
        const QString now = QString("%1/%2").arg(file.lastModified().toMSecsSinceEpoch()).arg(file.size());
        return std::exchange(stamp, now) != now;
    };
    const bool hasResults = isNew(resultsStamp_, files::raceDatabase);
    const bool hasRecord = isNew(recordStamp_, files::raceRecord);
    isOpening_ = isOpening_ || hasRecord;
    return isFlagged || hasResults || hasRecord || at_ != shownUntilNow;
}

/// Before anything is read, so that a flag that is set meanwhile is seen at the next look.
bool ShownFolder::takesFlagsBack()
{
    const auto state = ScreenState::read(folder_);
    if (!state)
        return false;
    at_ = state->at;
    if (!state->hasNews && !state->isToReload)
        return false;
    isOpening_ = isOpening_ || state->isToReload;
    try {
        ScreenState{false, state->at, false}.write(folder_);
    } catch (const platform::Failure&) {
        return false; // a drive that this computer may only read: the files' times will do
    }
    return true;
}

ShownRace ShownFolder::read() const
{
    ShownRace race;
    if (const auto bytes = wholeRecord(joined(folder_, files::raceRecord), common::RegistreCursa::length);
        !bytes.isEmpty())
        race.record = common::RegistreCursa::read(bytes);
    const QString seriesFolder = kind_ == Kind::display ? folder_ : platform::folderOf(folder_);
    if (const auto bytes = wholeRecord(joined(seriesFolder, files::seriesRecord), common::RegistreChallenge::length);
        !bytes.isEmpty() && race.record.isInSeries())
        race.series = common::RegistreChallenge::read(bytes);
    race.kind = installation_.kindOf(race.record);

    if (common::rules::isDownhill.holdsFor(race.kind))
        race.at.serie = std::max(at_, 1);
    else
        race.at.point = at_;
    race.isOpening = isOpening_;
    race.settings = ScreenSettings::read(folder_, race.at.point).value_or(ScreenSettings());
    const platform::Database database(joined(folder_, files::raceDatabase), platform::Database::Mode::readOnly);
    race.riders = racedata::readRows<Rider>(
        database, kind_ == Kind::race ? tables::riders : shownRace, columnsNamed<Rider>(result), "ORDER BY id");
    if (kind_ == Kind::race && common::rules::startsApart.holdsFor(race.kind))
        for (Rider& rider : race.riders) // until they are classified they have no order of arrival, but a place
            rider.arribada = std::max(rider.arribada, rider.clasificacio);
    race.general = racedata::readRows<Rider>(database, shownGeneral, columnsNamed<Rider>(standing), "ORDER BY id");
    const int chosen = chosenRace(installation_.folders());
    if (race.record.repeatsCategories())
        race.race = chosen;
    if (std::ranges::any_of(race.general, [](const Rider& rider) { return rider.numCursa > 0; }))
        race.course = chosen;

    // The race of another computer lies on the drive of the display folder.
    const QString own = kind_ == Kind::race ? folder_ : platform::onDrive(folder_, race.record.camiCursa);
    race.groups = setup::readSelection(joined(own, files::categorySelection)).value_or(setup::CategorySelection());
    std::erase_if(race.groups, [](const setup::CategoryEntry& group) { return group.categories.isEmpty(); });

    race.arrivals = kind_ == Kind::race ? lastAndNextOf(race, folder_)
                                        : LastAndNext::read(folder_, race.at).value_or(LastAndNext());
    race.clock = common::ClockStart::read(joined(folder_, clockFile(race.at.serie)));
    return race;
}

int chosenRace(const common::Folders& folders)
{
    return platform::Items(platform::readItems(raceNumberFile(folders)).value_or(QStringList())).number(0) == 2 ? 2 : 1;
}

void chooseRace(const common::Folders& folders, int race)
{
    platform::writeLines(raceNumberFile(folders), {platform::numberLine(race)});
}

QString nameOfCourse(int race, platform::Language language)
{
    return (race == 1 ? text::marathonRace : text::rallyRace).in(language).simplified();
}

}
