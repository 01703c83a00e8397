#include "setup/race/pass_orders.h"

#include "common/values/scales.h"
#include "platform/files/paths.h"
#include "racedata/bibs/kept_places.h"
#include "racedata/ranking/passes.h"
#include "support/office.h"

namespace setup {

using common::PassList;
using racedata::PassOrder;
using racedata::RacePass;
using racedata::Special;

class PassOrdersTest : public test::Office {
protected:
    /// "Coll/3ª Alt/FC"
    static void setClimbs(common::Race& race, const QString& climbs)
    {
        PassList list;
        for (const QString& climb : climbs.split(u' ', Qt::SkipEmptyParts))
            list.passes.push_back({climb.section(u'/', 0, 0), climb.section(u'/', 1)});
        changePasses(
            race, [&](common::RegistreCursa& record) { record.passosMuntanya = list.text(PassList::Kind::mountain); });
    }

    /// The bib that was first at each pass.
    static QString firstAtClimbs(const common::Race& race)
    {
        QStringList bibs;
        for (const RacePass& pass : racedata::passesOf(race.record(), Special::muntanya)) {
            const auto order = PassOrder::read(race.file(pass.fileName()));
            bibs.append(order ? order->places[0].dorsal : "-");
        }
        return bibs.join(u' ');
    }
};

TEST_F(PassOrdersTest, WhatWasEnteredStaysWithItsPassInWhateverOrderTheListIsChanged)
{
    const struct {
        const char* climbs; ///< 1 was first at the first of them, 2 at the second
        QStringList changes;
        const char* first;
    } cases[] = {
        {"A B", {"A C"}, "1 2"},
        {"A B", {"X A B"}, "- 1 2"},
        {"A B", {"B A"}, "2 1"},
        {"A B", {"B"}, "2"},
        {"A B", {"A", "A B"}, "1 2"},
        {"A B", {"B", "B A"}, "2 1"},
        {"A B", {"", "B", "B a"}, "2 1"},
        {"A B", {"A", "B", "X A B"}, "- 1 2"},
        {"Km.40/80 B", {"B", "B Km.40/80"}, "2 1"},
        // One climb that is ridden several times.
        {"Coll B Coll", {"B Coll"}, "2 3"},
        {"A Coll Coll", {"Coll Coll"}, "2 3"},
        {"Coll Coll", {"Alt Coll"}, "1 2"},
        {"Coll Coll Coll", {"Coll Coll", "X Coll Coll", "X Coll Coll Coll"}, "- 1 2 3"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.climbs) + " > " + c.changes.join(" > ").toStdString());
        const auto race = this->race(0, QString("Cursa %1").arg(&c - cases));
        setClimbs(*race, c.climbs);
        for (const RacePass& pass : racedata::passesOf(race->record(), Special::muntanya))
            PassOrder{pass.title, {{QString::number(pass.number), 0}}}.write(race->file(pass.fileName()));
        for (const QString& climbs : c.changes)
            setClimbs(*race, climbs);
        EXPECT_EQ(firstAtClimbs(*race), c.first);
    }
}

TEST_F(PassOrdersTest, AClimbThatComesBackHasTheHeadingAndThePointsOfToday)
{
    const auto race = this->race(0);
    race->changeRecord([](common::RegistreCursa& record) {
        record.puntsMuntanya3 = "0020301";
        record.puntsMuntanya2 = "0020502";
    });
    setClimbs(*race, "Coll/3ª Alt/3ª");
    PassOrder{"Pas de muntanya 3ª :  Coll", {{"7", 3}, {"8", 1}}}.write(race->file("MU1 -  Coll.pas"));
    setClimbs(*race, "Alt/3ª");
    setClimbs(*race, "Alt/3ª Coll/2ª");
    const PassOrder now{racedata::passesOf(race->record(), Special::muntanya)[1].title, {{"7", 5}, {"8", 2}}};
    EXPECT_EQ(now.title.trimmed(), "Pas de muntanya 2ª :  Coll");
    EXPECT_EQ(PassOrder::read(race->file("MU2 -  Coll.pas")), now);
    EXPECT_EQ(platform::fileNames(race->folder(), "*.pas").size(), 1);
}

TEST_F(PassOrdersTest, AClimbThatMovesGivesARecoveredRiderHisPlaceBack)
{
    const auto race = this->race(1);
    setClimbs(*race, "Coll");
    const RacePass coll = racedata::passesOf(race->record(), Special::muntanya)[0];
    PassOrder{coll.title, {{{}, 0}, {"7", 0}}}.write(race->file(coll.fileName()));
    const auto store
        = [&](const std::function<void(platform::Transaction&)>& work) { race->store(common::Change::places, work); };
    store([&](platform::Transaction& transaction) {
        racedata::keepPlaces(transaction, {{.file = coll.fileName(), .rider = 1}}, {});
    });
    setClimbs(*race, "Alt Coll");
    store([](platform::Transaction& transaction) { racedata::returnPlaces(transaction); });
    EXPECT_EQ(firstAtClimbs(*race), "- 1");
}

}
