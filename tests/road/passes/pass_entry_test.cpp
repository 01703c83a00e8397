#include "platform/failure.h"
#include "platform/files/paths.h"
#include "road/passes/pass_entry.h"
#include "road/texts.h"
#include "support/office.h"

namespace road {

class PassEntryTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(9);
        race_->changeRecord([](common::RegistreCursa& record) {
            record.metesVolants = common::PassList{{{"Ombradell", ""}}}.text(common::PassList::Kind::plain);
        });
    }
    /// The points of the first places.
    void score(common::Race& race, const char* scale)
    {
        race.changeRecord([&](common::RegistreCursa& record) { record.puntsMetesVolants = scale; });
    }
    racedata::RacePass pass() const
    {
        return racedata::passesOf(race_->record(), racedata::Special::metesVolants).front();
    }

    std::shared_ptr<common::Race> race_;
};

TEST_F(PassEntryTest, TwoComputersDoNotOverwriteEachOthersPasses)
{
    score(*race_, "002050301");
    const auto stored = [&] {
        const auto places = racedata::PassOrder::read(race_->file(pass().fileName()))->places;
        return places[0].dorsal + u' ' + places[1].dorsal;
    };
    common::Race elsewhere(installation(), race_->folder());
    PassEntry here(*race_, pass()), idle(elsewhere, pass()), late(elsewhere, pass());
    here.gravaPas();
    EXPECT_FALSE(platform::exists(race_->file(pass().fileName()))) << "so far somebody has only looked at it";
    here.comprobacions(0, "4");
    here.gravaPas();
    idle.gravaPas();
    EXPECT_EQ(stored(), "4 ") << "who has typed nothing stores nothing";
    EXPECT_EQ(idle.comprobacions(0, "9"), text::placeTakenElsewhere.with(9, 4)) << "he may not have seen it yet";
    EXPECT_EQ(idle.comprobacions(0, "9"), QString());
    late.comprobacions(0, "5");
    late.comprobacions(1, "6");
    late.gravaPas();
    EXPECT_EQ(stored(), "4 6");
    EXPECT_EQ(late.refusals(), QStringList("1º: " + text::placeTakenElsewhere.with(5, 4)));
    here.comprobacions(0, "7");
    late.comprobacions(1, "7");
    here.gravaPas();
    late.gravaPas();
    EXPECT_EQ(stored(), "7 6") << "one rider, entered at two places at once";
    EXPECT_EQ(late.refusals().last(), "2º: El dorsal 7 ja està entrat");
    score(elsewhere, "002090301");
    late.comprobacions(1, "8");
    EXPECT_THROW(late.gravaPas(), platform::Failure) << "its points are no longer those of the race";
}

TEST_F(PassEntryTest, ARefusedBibCountsOnceItsRiderIsRegisteredAndGivesWayToTheOneOfAnotherComputer)
{
    score(*race_, "002050301");
    common::Race elsewhere(installation(), race_->folder());
    PassEntry here(*race_, pass()), there(elsewhere, pass());
    here.comprobacions(0, "77");
    here.comprobacions(1, "88");
    there.comprobacions(0, "7");
    there.gravaPas();
    race_->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET dorsal=88 WHERE dorsal=8"); });
    here.gravaPas();
    EXPECT_EQ(ridersAt(*race_, pass()), "7, 88");
    EXPECT_EQ(here.places()[0].box(), "7");
    EXPECT_EQ(here.refusedPlace(), std::nullopt);
    EXPECT_EQ(here.refusals(), QStringList("1º: " + text::placeTakenElsewhere.with(77, 7)));
}

TEST_F(PassEntryTest, WhoStoodBehindTheLastPlaceOfAPassWaitsForAScaleThatHasIt)
{
    const auto enter = [&](const char* scale, const QStringList& bibs) {
        score(*race_, scale);
        PassEntry entry(*race_, pass());
        for (int place = 0; place < bibs.size(); ++place)
            entry.comprobacions(size_t(place), bibs[place]);
        entry.gravaPas();
        QStringList places;
        for (const PassEntry::Place& place : entry.places())
            places.append(place.dorsal);
        return places.join(u' ');
    };
    enter("003050301", {"4", "5", "6"});
    EXPECT_EQ(enter("001050301", {"7"}), "7");
    EXPECT_EQ(enter("003050301", {}), "7 5 6");
}

}
