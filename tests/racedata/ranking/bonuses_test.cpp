#include "platform/files/paths.h"
#include "racedata/ranking/bonuses.h"
#include "support/office.h"

#include <gtest/gtest.h>

namespace racedata {

class Bonuses : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        riders_ = test::someRiders(9);
        // They arrive in the order of their bibs; the sixth is too late, the last two are missing.
        for (int i = 0; i < 7; ++i) {
            riders_[size_t(i)].retirat = i == 5 ? racedata::Status::outsideLimit : racedata::Status::arrived;
            riders_[size_t(i)].arribada = i + 1;
        }
        riders_[3].bonifManual = "00:00:10";
        common::PassList passes;
        passes.passes = {{"A", ""}, {"B", ""}, {"C", ""}};
        record_.metesVolants = passes.text(common::PassList::Kind::plain);
        record_.fitxersMetesVolants = "SSN";
        settings_.bonifArribada = "1006040201";
        settings_.bonifMetesVolants = "060402";
        for (const RacePass& pass : passesOf(record_, Special::metesVolants))
            PassOrder{"", {{"4", 5}, {"", 3}, {"77", 2}, {"2", 1}}}.write(path(pass));
        PassOrder{"", {{"4", 5}, {"77", 3}, {"1", 1}}}.write(path(passesOf(record_, Special::metesVolants)[0]));
    }
    QString path(const RacePass& pass) const { return platform::joined(folder_, pass.fileName()); }

    /// The seconds of the first riders, "-" for none.
    QString given(QString Rider::*column)
    {
        posaBonificacions(riders_, races_, record_, kind_, settings_, folder_);
        QStringList texts;
        for (const Rider& rider : riders_)
            texts << ((rider.*column).isEmpty() ? "-" : (rider.*column).right(2));
        return texts.join(u' ');
    }

    const QString folder_ = "C:\\Brunvel";
    std::vector<Rider> riders_;
    std::vector<EventRace> races_{{}};
    common::RegistreCursa record_;
    common::RegistreChallenge settings_;
    common::RaceKind kind_{common::RaceType::linea, common::RaceCategory::elitesUci};
};

TEST_F(Bonuses, AreBuiltAnewFromArrivalsAndPasses)
{
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(given(&Rider::bonifMeta), "10 06 04 02 01 - - - -") << "five places at most";
        EXPECT_EQ(given(&Rider::bonifMV), "02 - - 12 - - - - -") << "an unknown bib takes only its own place";
        EXPECT_EQ(given(&Rider::bonifTemps), "12 06 04 24 01 - - - -");
    }
    for (Rider& rider : riders_)
        rider.arribada = 1, rider.temps = rider.dorsal == 1 || rider.dorsal == 4 ? "03:00:05" : "03:00:00";
    EXPECT_EQ(given(&Rider::bonifMeta), "- 10 06 - 04 02 01 - -") << "two groups, each tied";
    settings_.bonifArribada = "100004";
    EXPECT_EQ(given(&Rider::bonifMeta), "- 10 - - - - - - -") << "a place without seconds ends the list";
    record_.puntsMetesVolants = "0020503";
    EXPECT_EQ(given(&Rider::bonifMV), "- - - 12 - - - - -") << "passes have two places by now";
}

TEST_F(Bonuses, GoToTheFirstOfEachRaceOfASplitStage)
{
    for (Rider& rider : riders_) {
        rider.categoria = rider.dorsal % 2 ? "ELITE" : "SUB23";
        rider.arribada = (rider.dorsal + 1) / 2;
    }
    races_ = {{1, common::CategorySet({"ELITE"}), {}}, {2, common::CategorySet({"SUB23"}), {}}};
    EXPECT_EQ(given(&Rider::bonifMeta), "10 10 06 06 04 04 02 - -");
}

TEST_F(Bonuses, ByHandCountEverywhere)
{
    const QString onlyByHand = "- - - 10 - - - - -";
    record_.senseBonificacions = 1;
    EXPECT_EQ(given(&Rider::bonifTemps), onlyByHand);
    record_.senseBonificacions = 0;
    kind_.type = common::RaceType::contrarrellotgeIndividual;
    EXPECT_EQ(given(&Rider::bonifTemps), onlyByHand);
    kind_.type = common::RaceType::linea;
    settings_ = {};
    EXPECT_EQ(given(&Rider::bonifTemps), onlyByHand);
}

}
