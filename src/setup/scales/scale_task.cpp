#include "setup/scales/scale_task.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/track/event_entries.h"
#include "racedata/track/track_events.h"
#include "setup/race/pass_orders.h"
#include "setup/race/race_offer.h"
#include "setup/texts.h"
#include "stored/texts.h"

#include <algorithm>

namespace setup {

namespace {

using platform::joined;
using Layout = Scale::Layout;

const QString schoolTeamScale = "Puntos para Brunvel por equipos";

ScaleSheet sheetWith(Scale scale)
{
    ScaleSheet sheet;
    sheet.scale = std::move(scale);
    return sheet;
}

Scale scaleIn(const QString& path)
{
    return Scale::read(path).value_or(Scale());
}

/// The first of the files that there is.
Scale scaleInOneOf(const QStringList& paths)
{
    for (const QString& path : paths)
        if (const auto scale = Scale::read(path))
            return *scale;
    return {};
}

ScaleTask plainTask(const QString& path)
{
    ScaleTask task;
    task.mostValue = 99;
    task.sencers = true;
    task.llegeix = [path] { return sheetWith(scaleIn(path)); };
    task.desa = [path](const ScaleSheet& sheet) {
        sheet.scale.write(path, Layout::plain);
        return QString();
    };
    return task;
}

ScaleTask trackTask(const QString& path, const QStringList& otherwise)
{
    ScaleTask task = plainTask(path);
    task.pregunta = text::numeroPuntsRepartirHaProva;
    task.mostPlaces = 33;
    task.buidable = true;
    task.llegeix = [path, otherwise] { return sheetWith(scaleInOneOf(QStringList(path) + otherwise)); };
    return task;
}

QString usualTrackScaleFile(const common::Installation& installation)
{
    return joined(installation.folders().punts, text::provaDePista + ".pts");
}

QString scaleFolder(const common::Race& race)
{
    return race.record().isChallenge() ? race.folderAround() : race.folder();
}

/// The events of a challenge share it.
QString meetingScaleFile(const common::Race& race)
{
    return trackScaleFile(scaleFolder(race));
}

/// Events that still have the former one get it too. Says who of them has results, and which events keep their own.
QString storeMeetingScale(common::Race& race, const Scale& scale)
{
    const Scale former = meetingScale(race);
    QStringList changed, withResults, others;
    for (const racedata::TrackEvent& event : racedata::TrackEvents::read(race.folder()).proves) {
        const QString file = event.clau + ".pts";
        if (const Scale own = Scale::read(race.file(file)).value_or(former); own.places == former.places) {
            changed.append(file);
            if (racedata::hasResults(race.database(), event.clau))
                withResults.append(event.titol);
        } else if (own.places != scale.places) {
            others.append(event.titol);
        }
    }
    // Events that have left the meeting may come back.
    for (const QString& file : platform::fileNames(race.folder(), "*.pts"))
        if (racedata::disciplineOf(file) != racedata::Discipline::Name::unknown && !changed.contains(file)
            && scaleIn(race.file(file)).places == former.places)
            changed.append(file);
    race.store(common::Change::settings, [&](platform::Transaction& transaction) {
        platform::changeTogether(transaction, changed);
        for (const QString& file : changed)
            scale.write(race.file(file), Layout::plain);
        scale.write(meetingScaleFile(race), Layout::plain); // last, as a challenge has it in its own folder
    });
    if (scale.places == former.places)
        return {};
    QStringList remarks;
    if (!withResults.isEmpty())
        remarks.append(text::resultsHaveNewPoints.with(withResults.join(", "), text::generalOfMeeting));
    if (!others.isEmpty())
        remarks.append(text::eventsKeepTheirScale.with(others.join(", "), text::scaleOfEvent));
    return remarks.join("\n\n");
}

bool allScore(const common::Race& race)
{
    return race.record().isChallenge() ? common::readSeriesRecord(race.folderAround()).puntuenInscrits == 1
                                       : race.record().puntuenNomesClassificats == 1;
}

/// A scale that the race's record knows of: `remember` notes there what the classification needs.
ScaleTask recordedTask(const SharedRace& race, const QString& path, const QString& name,
    std::function<void(common::Race&, const ScaleSheet&)> remember)
{
    ScaleTask task;
    task.finestra = race->record().titolCursa;
    task.titol = name;
    task.pregunta = text::entraElNumeroDePunts;
    task.llegeix = [race, path] {
        race->lookForForeignChanges();
        ScaleSheet sheet = sheetWith(scaleIn(path));
        sheet.totsInscrits = allScore(*race);
        return sheet;
    };
    task.desa = [race, path, remember](const ScaleSheet& sheet) {
        race->store(common::Change::settings, [&](platform::Transaction& transaction) {
            platform::changeTogether(transaction, {files::raceRecord});
            remember(*race, sheet);
            sheet.scale.write(path, Layout::challenge); // last, as a series has it in its own folder
        });
        return QString();
    };
    return task;
}

/// The teams of schools get nothing else beside the points of their riders' places.
void addSchoolTeamPoints(ScaleTask& task)
{
    task.perClassificat = text::posarPuntsAdicionalsCadaCorredor + " " + text::threeCountInEachTeam;
    task.perInscrit = text::posarPuntsAdicionalsCadaCorredorInscrit;
}

/// Who scores and the race's factor are chosen with the scale of the riders only.
void rememberRidersScale(common::Race& race, const ScaleSheet& sheet)
{
    race.changeRecord([&](common::RegistreCursa& record) {
        record.puntuenNomesClassificats = sheet.totsInscrits;
        record.factorCursa = sheet.scale.factor.value_or(0);
    });
    if (race.record().isInSeries())
        common::changeSeriesRecord(
            race.folderAround(), [&](auto& series) { series.puntuenInscrits = sheet.totsInscrits; });
}

ScaleTask teamTask(const SharedRace& race, const QString& name)
{
    return recordedTask(
        race, joined(scaleFolder(*race), name + ".pts"), name, [name](common::Race& owner, const ScaleSheet&) {
            owner.changeRecord([&](common::RegistreCursa& record) { record.fitxerPuntsCursa = name; });
        });
}

}

ScaleTask usualScaleTask(const common::Installation& installation, const SpecialScale& scale)
{
    ScaleTask task = plainTask(joined(installation.folders().punts, scale.nom + ".pts"));
    task.finestra = text::mantenimentoPuntuacions;
    task.titol = scale.titol;
    task.pregunta = scale.pregunta;
    task.mostPlaces = scale.places;
    return task;
}

ScaleTask usualTrackScaleTask(const common::Installation& installation)
{
    ScaleTask task = trackTask(usualTrackScaleFile(installation), {});
    task.finestra = text::mantenimentoPuntuacions;
    task.titol = text::provaDePista;
    return task;
}

ScaleTask raceScaleTask(const SharedRace& race, const SpecialScale& scale)
{
    ScaleTask task = usualScaleTask(race->installation(), scale);
    task.finestra = race->record().titolCursa;
    const auto sheetOf = [](const common::PointsScale& points) {
        Scale result;
        result.places.assign(points.points.begin(), points.points.end());
        return sheetWith(result);
    };
    task.llegeix = [race, &scale, sheetOf] {
        race->lookForForeignChanges();
        return sheetOf(common::PointsScale::parse(race->record().*scale.camp));
    };
    task.habitual = [race, &scale, sheetOf] { return sheetOf(usualScale(race->installation(), scale)); };
    task.desa = [race, &scale](const ScaleSheet& sheet) {
        common::PointsScale points;
        points.points.assign(sheet.scale.places.begin(), sheet.scale.places.end());
        changePasses(*race, [&](common::RegistreCursa& record) { record.*scale.camp = points.text(); });
        return QString();
    };
    return task;
}

QString trackScaleFile(const QString& folder)
{
    QStringList names;
    for (const QString& name : {QString(text::provaDePista), text::provaDePista.in(platform::Language::catalan),
             text::provaDePista.in(platform::Language::spanish)})
        names.append(name + ".pts");
    return scaleFileIn(folder, names);
}

Scale meetingScale(const common::Race& race)
{
    return scaleInOneOf({meetingScaleFile(race), usualTrackScaleFile(race.installation())});
}

ScaleTask meetingScaleTask(const SharedRace& race)
{
    ScaleTask task = trackTask(meetingScaleFile(*race), {usualTrackScaleFile(race->installation())});
    task.finestra = race->record().titolCursa;
    task.titol = text::provaDePista;
    task.desa = [race](const ScaleSheet& sheet) { return storeMeetingScale(*race, sheet.scale); };
    return task;
}

ScaleTask eventScaleTask(const common::Race& race, const QString& event, const QString& title)
{
    ScaleTask task
        = trackTask(race.file(event + ".pts"), {meetingScaleFile(race), usualTrackScaleFile(race.installation())});
    task.finestra = race.record().titolCursa;
    task.titol = title;
    return task;
}

ScaleTask prizeTask(
    const QString& folder, const PrizeTable& table, const QString& whose, const QString& categories, bool ofChallenge)
{
    ScaleTask task;
    task.finestra = whose;
    task.titol = text::premisARepartir + ' ' + table.nom;
    task.pregunta = text::entraElNumeroDePremis;
    task.trams = true;
    task.euros = true;
    task.dietas = table.nom == generalIndividual;
    task.fonsEquips = table.nom == equips && ofChallenge;
    if (table.hasChosenCategories())
        task.categories = categories;
    task.llegeix = [folder, table] {
        ScaleSheet sheet = sheetWith(scaleIn(table.scaleFile(folder)));
        sheet.dietas = Allowances::read(folder);
        sheet.taula = table;
        return sheet;
    };
    task.desa = [folder, table, riders = task.dietas, teams = task.fonsEquips](const ScaleSheet& sheet) {
        const QString file = sheet.taula.scaleFile(folder);
        const auto isThere = [&](const PrizeTable& each) { return each.scaleFile(folder) == file; };
        const auto tables = PrizeList::read(folder).value_or(PrizeList()).taules;
        if (std::ranges::find(tables, table) == tables.end())
            throw platform::Failure(text::prizeTableIsGone.with(table.nom));
        if (sheet.taula != table && std::ranges::any_of(tables, isThere))
            throw platform::Failure(text::prizeTableIsThere.with(sheet.taula.nom));
        sheet.scale.write(file, Layout::prizes);
        if (riders)
            sheet.dietas.writeRiders(folder);
        if (teams)
            sheet.dietas.writeTeams(folder);
        return QString();
    };
    return task;
}

ScaleTask challengeScaleTask(const SharedRace& race, const QString& name, bool ofTeams, bool ofSchools)
{
    ScaleTask task = recordedTask(race, joined(race->folderAround(), name + ".pts"), name,
        [ofTeams](common::Race& owner, const ScaleSheet& sheet) {
            if (!ofTeams)
                rememberRidersScale(owner, sheet);
        });
    if (ofTeams && ofSchools) {
        addSchoolTeamPoints(task);
        return task;
    }
    task.trams = true;
    task.mides = ofTeams;
    task.quiPuntua = !ofTeams;
    task.factor = !ofTeams && !ofSchools;
    if (!ofTeams)
        task.perClassificat = text::posarPuntsAdicionalsClassificarTeCursa;
    task.perInscrit
        = ofTeams ? text::posarPuntsAdicionalsCadaCorredorInscrit : text::posarPuntsAdicionalsEstarInscritCursa;
    return task;
}

ScaleTask teamScaleTask(const SharedRace& race)
{
    ScaleTask task = teamTask(race, usualPointsScale);
    task.titol = text::puntsPerATascor;
    task.trams = true;
    return task;
}

ScaleTask schoolTeamScaleTask(const SharedRace& race)
{
    ScaleTask task = teamTask(race, schoolTeamScale);
    addSchoolTeamPoints(task);
    return task;
}

}
