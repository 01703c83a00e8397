#include "setup/ties/race_rules.h"

#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "setup/kind_rules.h"
#include "setup/texts.h"
#include "setup/ties/tie_break_preset.h"

#include <algorithm>

namespace setup {

using common::TeamRule;

namespace {

/// What can be read, or the defaults and a word for the operator.
template <class Read>
auto orDefault(Read read, const std::function<void(const QString&)>& say)
{
    try {
        return read();
    } catch (const platform::Failure& failure) {
        say(failure.message());
        return decltype(read())();
    }
}

common::RegistreChallenge seriesRecordOf(const common::Race& race)
{
    return race.record().isInSeries() ? common::readSeriesRecord(race.folderAround()) : common::RegistreChallenge();
}

/// What is stored stays, except where a race can have one kind only.
TeamRule usableTeamRule(TeamRule stored, const common::Race& race)
{
    const auto kinds = teamKindsOf(race);
    const common::RaceKind kind = Occasion::of(race).kind;
    const bool strict = rules::teamsOnlyByCupPoints.holdsFor(kind) || rules::lastToArriveWins.holdsFor(kind)
        || stored == TeamRule::schoolsCup; // a race that was one of schools
    const auto known = std::ranges::find(kinds, stored, &TeamKind::rule);
    if (known != kinds.end() && (known->offered || !strict))
        return stored;
    return std::ranges::find_if(kinds, &TeamKind::offered)->rule;
}

/// The rules from before the race got a category that does not have their team rule: it may have been a mistake.
QString rulesThatWait(const common::Race& race)
{
    return race.file("desempates.BAK");
}

/// With the team rule that was chosen, whether the race's category has it or not.
std::optional<TieBreaks> chosenRules(const common::Race& race)
{
    auto rules = TieBreaks::read(tieBreakFile(race.folder()));
    if (const auto waiting = TieBreaks::read(rulesThatWait(race)); rules && waiting && waiting->isWhole())
        rules->tipusEquips = waiting->tipusEquips;
    return rules;
}

/// The chosen team rule waits while `next` only stands in for it.
void keepTeamRule(const common::Race& race, TeamRule next)
{
    const auto chosen = chosenRules(race);
    const bool waits
        = chosen && chosen->isWhole() && chosen->teamRule() != next && usableTeamRule(chosen->teamRule(), race) == next;
    if (waits)
        chosen->write(rulesThatWait(race));
    else
        platform::removeFile(rulesThatWait(race));
}

bool othersRankTeams(const common::Race& race)
{
    return std::ranges::any_of(common::raceFolderNames(race.folderAround()), [&](const QString& name) {
        const auto other = common::recordIn(platform::joined(race.folderAround(), name));
        return name != platform::nameOf(race.folder()) && other && !other->senseClasEquips;
    });
}

/// The groups of the first classification, as programs read them that score by selections.
void writeGroupSelection(const common::Race& race, const TeamGroups& groups)
{
    QStringList lines;
    for (const TeamGroups::Group& group : groups.primera.grups)
        lines << "categories" << group.categories.fileText();
    platform::writeLines(race.file(files::groupSelection), lines);
}

}

std::vector<TeamKind> teamKindsOf(const common::Race& race)
{
    // A damaged record of the series is told where the rules are read.
    const auto series = orDefault([&] { return seriesRecordOf(race); }, [](const QString&) {});
    return teamKinds(Occasion::of(race), !race.record().isStageRace() && !series.isByTime());
}

std::vector<OrderOption> generalOptionsOf(const common::Race& race, const Occasion& occasion)
{
    return generalOptions(occasion, seriesRecordOf(race).normativaVoltes);
}

void followTeamRule(const common::Race& race, const Occasion& before, const Occasion& now)
{
    if (before.kind.type == now.kind.type || offerTheSameTeamRules(before, now))
        return;
    const auto usualFor = [&](const Occasion& occasion) {
        return TieBreaks::read(presetForChangedType(occasion, race.installation().folders())).value_or(TieBreaks());
    };
    auto rules = chosenRules(race);
    const int usual = usualFor(now).tipusEquips;
    if (!rules || !rules->isWhole() || rules->tipusEquips != usualFor(before).tipusEquips || usual == TieBreaks::none)
        return;
    rules->tipusEquips = usual;
    platform::removeFile(rulesThatWait(race));
    rules->write(tieBreakFile(race.folder()));
}

RaceRules RaceRules::read(const common::Race& race, const std::function<void(const QString&)>& say)
{
    const common::RegistreCursa& record = race.record();
    const Occasion occasion = Occasion::of(race);
    const auto series = orDefault([&] { return seriesRecordOf(race); }, say);
    auto ties = chosenRules(race);
    if (!ties || !ties->isWhole()) {
        say(text::tieBreaksIncomplete + QString(" (%1)").arg(platform::nameOf(tieBreakFile(race.folder()))));
        ties = TieBreaks::read(presetForNewRace(occasion, race.installation().folders())).value_or(TieBreaks());
    }

    RaceRules rules;
    rules.opcioGeneral = std::max(0, ties->opcioGeneral);
    const auto ofSeries = PassTieBreak::ofSeries(series.desempatPassos);
    rules.passos = ofSeries.value_or(PassTieBreak::parse(ties->codiPassos));
    rules.passosDeLaSerie = ofSeries.has_value();
    rules.modeExequo = record.modeExequo;
    rules.clasEquips = !record.senseClasEquips && !record.prolog;
    rules.teamRule = usableTeamRule(ties->teamRule(), race);
    rules.nomesMarcats = record.puntuenMarcats || series.nomesMarcats;
    rules.penalitzacio = record.penalitzacioEquips;
    rules.maximCorredors = record.maximCorredorsEquip;
    rules.grups = orDefault([&] { return TeamGroups::read(teamGroupsFile(race)).value_or(TeamGroups()); }, say);
    return rules;
}

TieBreaks RaceRules::tieBreaksOf(const common::Race& race) const
{
    const auto options = generalOptionsOf(race, Occasion::of(race));
    const TeamKind kind = kindOf(teamRule, teamKindsOf(race));

    TieBreaks ties;
    ties.opcioGeneral = opcioGeneral;
    ties.ordreGeneral = options.at(size_t(opcioGeneral)).ordre;
    ties.tipusEquips = int(teamRule) - 1;
    ties.modeEquips = int(teamRule);
    ties.ordreEquips = kind.ordre;
    ties.codiEquips = kind.codi;
    if (teamRule == TeamRule::groupsByPoints)
        ties.codiEquips = QString::number(grups.primera.puntuen).repeated(2).left(2);
    if (teamRule == TeamRule::groupsByTime)
        ties.codiEquips = QString("%1%2").arg(grups.primera.puntuen).arg(grups.segona ? grups.segona->puntuen : 0);
    passos.storeIn(ties);
    ties.senseClasEquips = !clasEquips;
    ties.puntuenMarcats = clasEquips && nomesMarcats;
    ties.modeExequo = modeExequo;
    return ties;
}

void RaceRules::storeIn(common::RegistreCursa& record) const
{
    // Whoever scores in the marathon cup counts alone, though the file says otherwise.
    if (teamRule == TeamRule::marathonCup)
        record.codiEquips = "11";
    record.senseClasEquips = !clasEquips;
    record.puntuenMarcats = clasEquips && nomesMarcats;
    record.penalitzacioEquips = penalitzacio;
    record.maximCorredorsEquip = maximCorredors;

    record.modeClasEquips = common::isByGroups(teamRule) && grups.segona ? 2 : 0;
    if (common::isByGroups(teamRule)) {
        const TeamGroups::Classification second = grups.segona.value_or(TeamGroups::Classification{{}, 0, 0});
        record.minimEquip1 = grups.primera.puntuen;
        record.comptenEquip1 = grups.primera.minimInscrits;
        record.minimEquip2 = second.puntuen;
        record.comptenEquip2 = second.minimInscrits;
    } else if (teamRule != TeamRule::menAndWomen) {
        record.minimEquip1 = 3;
        record.comptenEquip1 = 3;
    }
}

void RaceRules::storeInRace(common::Race& race, const QString& tieBreakPath) const
{
    const TieBreaks ties = tieBreaksOf(race);
    if (tieBreakPath == tieBreakFile(race.folder()))
        keepTeamRule(race, teamRule);
    ties.write(tieBreakPath);
    race.changeRecord([&](common::RegistreCursa& record) {
        ties.storeIn(record);
        storeIn(record);
    });
}

void RaceRules::settle(common::Race& race)
{
    race.changeRecord([&](common::RegistreCursa& record) { llegirdades(race, record); });
    // What cannot be read is told where the rules are shown.
    read(race, [](const QString&) {}).storeInRace(race, tieBreakFile(race.folder()));
}

void RaceRules::put(common::Race& race, const TieBreaks& rules)
{
    platform::removeFile(rulesThatWait(race));
    rules.write(tieBreakFile(race.folder()));
    settle(race);
}

void RaceRules::store(common::Race& race, const QString& tieBreakPath) const
{
    // In a team time trial their table has their times.
    const bool teamsAnew = (!clasEquips || nomesMarcats) && !rules::isTeamTimeTrial.holdsFor(race.kind());
    race.store(teamsAnew ? common::Change::riders : common::Change::settings, [&](platform::Transaction& transaction) {
        if (teamsAnew)
            transaction.run("DELETE FROM equips");
        platform::changeTogether(transaction,
            {files::raceRecord, files::groupSelection, platform::nameOf(tieBreakFile(race.folder())),
                platform::nameOf(rulesThatWait(race)), platform::nameOf(teamGroupsFile(race))});
        storeInRace(race, tieBreakPath);
        // A series has these in its own folder, so they come last.
        if (common::isByGroups(teamRule)) {
            TeamGroups groups = grups;
            groups.mode = teamGroupsMode(race.record(), teamRule);
            groups.write(teamGroupsFile(race));
            if (teamRule == TeamRule::groupsByPoints && !race.record().isInSeries())
                writeGroupSelection(race, groups);
        }
        if (race.record().isInSeries())
            common::changeSeriesRecord(race.folderAround(), [&](common::RegistreChallenge& series) {
                const common::RegistreCursa& record = race.record();
                // A prologue has no teams whatever the other stages have, and a race may be the only one without.
                if (!record.prolog && (clasEquips || !othersRankTeams(race))) {
                    series.senseClasEquips = record.senseClasEquips;
                    series.nomesMarcats = record.puntuenMarcats;
                }
                series.maxCorredorsEquip = record.maximCorredorsEquip;
                series.nombreClasEquips = record.modeClasEquips;
                series.equipsDada1 = record.minimEquip1;
                series.equipsDada2 = record.minimEquip2;
                series.equipsDada3 = record.comptenEquip2;
                series.equipsDada4 = record.comptenEquip1;
            });
    });
}

void RaceRules::store(common::Race& race) const
{
    store(race, tieBreakFile(race.folder()));
}

void RaceRules::storeAsPreset(common::Race& race) const
{
    const common::Folders& folders = race.installation().folders();
    Occasion occasion = Occasion::of(race);
    store(race, presetToSave(occasion, folders));
    if (!race.record().isChallenge())
        return;
    // New stages begin with what was chosen in a challenge's race, too.
    occasion.competition = common::Competition::stageRace;
    tieBreaksOf(race).write(presetToSave(occasion, folders));
}

}
