#include "results/diploma/diploma.h"

#include "platform/files/files.h"
#include "support/office.h"

namespace results {

class DiplomaTest : public test::Office {
protected:
    const DiplomaTexts texts_{"Núria Güell Pla", 3, "CC Vila", "Pa Sec", "03:00:00", {"01:00:00", "02:00:00"}};
};

TEST_F(DiplomaTest, StaysWithItsRace)
{
    const auto race = this->race(1);
    DiplomaLayout layout;
    const auto stored = [&] { return DiplomaLayout::read(race->folder(), installation().folders()); };
    EXPECT_EQ(stored(), layout);
    layout.write(race->folder(), texts_);
    QStringList lines = *platform::readLines(race->file("dades_Diploma.txt"));
    EXPECT_EQ(lines.size(), 49);
    EXPECT_EQ(lines.first(11),
        QStringList(
            {"Núria Güell Pla  -  3º Clas.", " 20 ", "-1 ", " 0 ", " 0 ", " 255 ", " 0 ", "Arial", "60", "95", " 1 "}));
    EXPECT_EQ(lines.last(6), QStringList({" 1 ", " 2 ", " 1 ", "", " 1 ", " 0 "}));

    layout.fields[1] = {"DejaVu Serif", 17.5, false, true, true, true, 0x102030, "60,5", "-3"};
    layout.withClub = layout.landscape = false;
    layout.withPicture = layout.withRaceTimes = true;
    layout.picture = "F:\\Brunvel\\datos\\diploma.jpg";
    layout.write(race->folder(), texts_);
    layout.picture = "C:\\Brunvel\\datos\\diploma.jpg"; // the letter that its drive has now
    EXPECT_EQ(stored(), layout);

    lines.removeLast();
    platform::writeLines(race->file("dades_Diploma.txt"), lines);
    EXPECT_EQ(stored(), DiplomaLayout()) << "cut short";
}

TEST_F(DiplomaTest, SaysWhatIsTicked)
{
    DiplomaLayout layout;
    const auto team = [&](bool club, bool sponsor) {
        layout.withClub = club;
        layout.withSponsor = sponsor;
        return layout.textOf(DiplomaLayout::team, texts_);
    };
    EXPECT_EQ(QStringList({team(true, true), team(true, false), team(false, true), team(false, false)}),
        QStringList({"CC Vila / Pa Sec", "CC Vila", "Pa Sec", ""}));
    layout.withClub = layout.withSponsor = true;
    EXPECT_EQ(layout.textOf(DiplomaLayout::team, {"", 0, "CC Penedès", "CC PENEDES", ""}), "CC Penedès");
    layout.withPlace = false;
    EXPECT_EQ(layout.textOf(DiplomaLayout::name, texts_), "Núria Güell Pla");
    EXPECT_EQ(DiplomaTexts::of(racedata::Rider(), "99:99:99").time, "") << "taken out of the race, but classified";
    EXPECT_EQ(DiplomaTexts::of(racedata::Rider(), "00:00:00").time, "") << "classified by points";
}

TEST_F(DiplomaTest, HasTheHundredthsThatDecide)
{
    racedata::Rider rider;
    rider.tempsTotal = "00:04:48";
    rider.centesimesTotals = 910;
    const auto timeIn = [&](common::RaceKind kind) { return diplomaOf(kind, std::vector{rider}, rider).time; };
    EXPECT_EQ(timeIn({common::RaceType::gynkama}), "00:04:48-91");
    EXPECT_EQ(timeIn({common::RaceType::linea}), "00:04:48");
    rider.tempsTotal = "99:99:99";
    EXPECT_EQ(timeIn({common::RaceType::gynkama}), "");
}

TEST_F(DiplomaTest, OfATeamNamesItsRiders)
{
    std::vector<racedata::Rider> riders;
    for (const auto& [bib, leg, surname] : {std::tuple(7, "b", "ROCA"), {8, "a", "SERRA"}, {7, "a", "VIDAL"}}) {
        racedata::Rider& rider = riders.emplace_back();
        rider.dorsal = bib;
        rider.copa = leg;
        rider.cognom1 = surname;
    }
    EXPECT_EQ(diplomaOf({common::RaceType::teamRelay}, riders, riders.front()).name, "VIDAL, ROCA");
}

TEST_F(DiplomaTest, RaceTimesStandAboveTheirSum)
{
    DiplomaLayout layout;
    layout.withRaceTimes = true;
    const auto lines = linesOf(layout, texts_);
    ASSERT_EQ(lines.size(), 5);
    EXPECT_EQ(lines[2].y, 140);
    EXPECT_EQ(std::tie(lines[3].text, lines[4].text), std::tie(texts_.raceTimes[0], texts_.raceTimes[1]));
    EXPECT_EQ(std::tuple(lines[3].x, lines[3].y, lines[4].y, lines[3].size), std::tuple(168.0, 122.0, 131.0, 18.0));
}

}
