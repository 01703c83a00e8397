#include "results/reports/result_reports.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/race/web_page.h"
#include "results/run_fixture.h"

#include <QRegularExpression>

namespace results {

using common::RaceCategory;
using common::RaceType;
using common::Sport;
using printing::ClassifiedRace;

class ResultReports : public RunTest {
protected:
    static const ReportEntry& entry(int index)
    {
        const auto& all = reportEntries();
        return *std::find_if(all.begin(), all.end(), [&](const ReportEntry& one) { return one.index == index; });
    }

    /// A numbered report of one race of an event, as a classification leaves it.
    void write(printing::Report report, ClassifiedRace race, int number, const QStringList& lines)
    {
        race.race = number;
        const printing::ReportFile file = printing::fileOf(report, race, installation().folders());
        printing::ReportSet set(installation().folders(), file.path, race.folder);
        set.add(file, lines, number);
        set.putInPlace();
    }
};

TEST_F(ResultReports, EachKindOfRaceHasItsOwn)
{
    const struct {
        const char* race;
        common::RaceKind kind;
        Sport sport = Sport::cycling;
        int teamClassifications = 0;
        QList<int> missing;
        int senseClasEquips = 0;
    } cases[] = {
        {"road", {RaceType::linea, RaceCategory::elitesSub23}, Sport::cycling, 2, {8, 20, 21, 24}},
        {"one team classification", {RaceType::linea, RaceCategory::elitesSub23}, Sport::cycling, 0,
            {8, 20, 21, 24, 26, 27}},
        {"points", {RaceType::sprintsPerPunts, RaceCategory::elitesSub23}, Sport::cycling, 2, {4, 5, 8, 20, 21, 24}},
        {"mountain bike", {RaceType::linea, RaceCategory::mountainBike, true}, Sport::cycling, 2, {}},
        {"no teams are ranked", {RaceType::linea, RaceCategory::mountainBike, true}, Sport::cycling, 2, {7, 8}, 1},
        {"relay", {RaceType::teamRelay, RaceCategory::mountainBike, true}, Sport::cycling, 2,
            {7, 8, 9, 10, 15, 16, 17, 18, 20, 21, 24}},
        {"schools on the road", {RaceType::linea, RaceCategory::escoles}, Sport::cycling, 2, {8, 20, 21, 24}},
        {"schools on a circuit", {RaceType::linea, RaceCategory::escoles, true}, Sport::cycling, 2, {8}},
        {"duathlon", {RaceType::linea, RaceCategory::duatlo, true}, Sport::duathlon, 2,
            {4, 5, 8, 10, 16, 17, 20, 21, 24}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.race);
        ClassifiedRace race;
        race.kind = c.kind;
        race.sport = c.sport;
        race.record.modeClasEquips = c.teamClassifications;
        race.record.senseClasEquips = c.senseClasEquips;
        QList<int> missing;
        for (const ReportEntry& one : reportEntries())
            if (offerOf(one, race) != Offer::open)
                missing.append(one.index);
        EXPECT_EQ(missing, c.missing);
    }
}

TEST_F(ResultReports, TypeGetsSmallerWhereAReportHoldsMore)
{
    const struct {
        const char* what;
        int index;
        RaceCategory category;
        Sport sport;
        int teamsAs; ///< 1: club and sponsor
        double paper;
        double editor;
        double document;
    } cases[] = {
        {"general", 3, RaceCategory::elitesSub23, Sport::cycling, 0, 10, 10, 9},
        {"with club and sponsor", 3, RaceCategory::elitesSub23, Sport::cycling, 1, 8, 9, 8},
        {"downhill", 3, RaceCategory::descens, Sport::cycling, 2, 7.5, 9, 7},
        {"duathlon", 3, RaceCategory::duatlo, Sport::duathlon, 1, 7, 7.5, 8},
        {"official", 12, RaceCategory::elitesSub23, Sport::cycling, 0, 7.8, 8.75, 7.5},
        {"official with club and sponsor", 12, RaceCategory::elitesSub23, Sport::cycling, 1, 7, 7.5, 6.5},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        ClassifiedRace race;
        race.kind = {RaceType::linea, c.category};
        race.sport = c.sport;
        race.record.modeImpresioEquip = c.teamsAs;
        const printing::ReportLook look = entry(c.index).look(race);
        EXPECT_EQ(look.print.fontSize, c.paper);
        EXPECT_EQ(look.editorSize, c.editor);
        EXPECT_EQ(look.document.size, c.document);
    }

    ClassifiedRace race;
    EXPECT_EQ(entry(15).look(race).print.fontSize, 10);
    race.record.clasMuntanya = race.record.clasMetesVolants = race.record.clasInterVolta = "S";
    race.record.nomClas1 = race.record.nomClas2 = "*Junior";
    EXPECT_EQ(entry(15).look(race).print.fontSize, 8) << "six columns of prizes";
}

TEST_F(ResultReports, OfAllRacesTogether)
{
    ClassifiedRace event;
    event.kind = {RaceType::linea, RaceCategory::mountainBike, true};
    event.record.titolCursa = "Copa de Vallverd";
    event.record.numGrups = 3;
    event.record.modeEquips = int(common::TeamRule::schoolsCup);
    std::vector<ClassifiedRace> races(3, event);
    for (int number = 1; number <= 3; ++number) {
        races[size_t(number - 1)].race = number;
        races[size_t(number - 1)].record.grup(number).voltes = number + 0.5;
        write(printing::Report::generalCursa, event, number,
            {"title", "", "columns", QString("winner of %1").arg(number)});
    }
    write(printing::Report::equips, event, 1, {"teams"});

    const auto joined = [&] { return joinedReport(ReportSource::total, races, installation().folders()); };
    QStringList report = joined();
    EXPECT_TRUE(report[0].endsWith("Copa de Vallverd"));
    EXPECT_FALSE(report.contains("title"));
    EXPECT_LT(report.indexOf("winner of 1"), report.indexOf("winner of 3"));
    EXPECT_LT(report.indexOf("winner of 3"), report.indexOf("teams"));
    EXPECT_EQ(report.filter("2,5").size(), 1) << "laps of race 2 in its heading";

    races[0].record.modeEquips = int(common::TeamRule::timesOfThree);
    EXPECT_FALSE(joined().contains("teams")) << "each race has ranked its own";
    races[0].record.modeEquips = event.record.modeEquips;

    // Teams count in all races: without one of them theirs would be wrong.
    write(printing::Report::generalCursa, event, 2, {});
    report = joined();
    EXPECT_TRUE(report.contains("winner of 1") && report.contains("winner of 3"));
    EXPECT_FALSE(report.contains("winner of 2") || report.contains("teams"));

    // An event of one race has no numbers.
    write(printing::Report::generalCursa, event, 0, {"title", "", "columns", "the winner"});
    EXPECT_TRUE(joinedReport(ReportSource::total, {event}, installation().folders()).contains("the winner"));

    for (ClassifiedRace& race : races)
        race.kind.category = RaceCategory::escoles;
    EXPECT_EQ(joined().filter(" : 3  ").size(), 1) << "races without laps of their own have a number";
}

TEST_F(ResultReports, OnlyWhatIsOfOneRaceBearsItsNumber)
{
    const struct {
        int index;
        common::TeamRule rule;
        bool isOfRace;
    } cases[] = {{3, common::TeamRule::schoolsCup, true}, {7, common::TeamRule::timesOfThree, true},
        {7, common::TeamRule::schoolsCup, false}, {26, common::TeamRule::groupsByTime, false},
        {20, common::TeamRule::timesOfThree, false}};
    ClassifiedRace race;
    race.race = 2;
    for (const auto& c : cases) {
        race.record.modeEquips = int(c.rule);
        EXPECT_EQ(nameOf(entry(c.index), race, {}).endsWith(" 2"), c.isOfRace) << &c - cases;
    }
}

TEST_F(ResultReports, OnPaperAGroupOfALapRaceHasTheNameThatItHasOnScreen)
{
    ClassifiedRace race;
    race.kind = {RaceType::linea, RaceCategory::mountainBike, true};
    race.race = 2;
    for (const auto& [groups, name] : {std::pair{1, "Cursa 2"}, {3, "Grup 2"}}) {
        race.record.numGrups = groups;
        EXPECT_TRUE(nameOf(entry(3), race, {}).endsWith(QString(" - ") + name));
        EXPECT_TRUE(printing::pageTitle(race).endsWith(name));
    }
    race.language = platform::Language::spanish;
    EXPECT_TRUE(printing::pageTitle(race).endsWith("Grupo 2"));
    EXPECT_EQ(nameOf(entry(12), race, {}), "Acta de la Carrera - Grupo 2");
}

TEST_F(ResultReports, ASheetSaysWhichRidersItIsNarrowedTo)
{
    ClassifiedRace race;
    for (const auto& [chosen, general, specials] :
        {std::tuple{"", "Classificació general", "Classificacions especials"},
            {"P", "Classificació general - Populars", "Classificacions especials"}}) {
        race.record.competicio = chosen;
        EXPECT_EQ(nameOf(entry(3), race, {}), general);
        EXPECT_EQ(nameOf(entry(17), race, {}), specials);
    }
}

TEST_F(ResultReports, AMeetingListsTheTeamsOfEachRaceOrThoseOfTheEvent)
{
    ClassifiedRace event;
    event.kind = {RaceType::linea, RaceCategory::mountainBike, true};
    std::vector<ClassifiedRace> races(2, event);
    for (int number = 1; number <= 2; ++number) {
        races[size_t(number - 1)].race = number;
        races[size_t(number - 1)].teams.emplace_back().publicitat = QString("team of %1").arg(number);
        write(printing::Report::actaCursa, event, number, {"title", QString("winner of %1").arg(number)});
    }
    write(printing::Report::equips, event, 2, {"team of all"});
    const auto listed = [&](common::TeamRule rule) {
        for (ClassifiedRace& race : races)
            race.record.modeEquips = int(rule);
        static const QRegularExpression entry("^/$|(winner|team) of \\w+");
        QStringList entries;
        for (const QString& line : joinedReport(ReportSource::meeting, races, installation().folders()))
            if (const auto found = entry.match(line); found.hasMatch())
                entries.append(found.captured());
        return entries.join(", ");
    };
    EXPECT_EQ(listed(common::TeamRule::timesOfThree), "winner of 1, team of 1, winner of 2, team of 2");
    EXPECT_EQ(listed(common::TeamRule::schoolsCup), "winner of 1, winner of 2, /, team of all");

    races.pop_back();
    EXPECT_EQ(listed(common::TeamRule::timesOfThree), "winner of 1, /, team of 1");
}

TEST_F(ResultReports, AMeetingEndsWithWhatTheCommissairesAdded)
{
    const auto race = this->race(1);
    ClassifiedRace event;
    event.kind = {RaceType::linea, RaceCategory::escoles, true};
    event.folder = race->folder();
    event.race = 1;
    write(printing::Report::actaCursa, event, 1, {"title", "the official report"});
    const auto joined = [&] { return joinedReport(ReportSource::meeting, {event}, installation().folders()); };
    EXPECT_FALSE(joined().contains("/")) << "an empty page";

    platform::writeLines(race->file("Impracta.txt"), {"Dorsal 7: amonestat"});
    const QStringList report = joined();
    EXPECT_LT(report.indexOf("the official report"), report.indexOf("/")) << "a new page for the teams";
    EXPECT_EQ(report.last(), "Dorsal 7: amonestat");
}

}
