#include "common/texts.h"
#include "setup/race/race_entries.h"
#include "support/office.h"

namespace setup {

using common::RaceCategory;
using common::RaceType;
using common::RegistreCursa;

class RaceEntriesTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(0);
    }

    RaceEntries entriesFor(RaceType type, RaceCategory category, bool circuit)
    {
        RaceEntries entries = RaceEntries::of(*race_);
        entries.record.modalitat = installation().word(type);
        entries.record.categoriaCursa = installation().word(category);
        entries.record.tipusEscenari = circuit ? "Circuito" : "Carretera";
        entries.settle(*race_);
        return entries;
    }
    RegistreCursa stored(const RaceEntries& entries)
    {
        RegistreCursa record = race_->record();
        gravaRegistre(record, entries, Offer::to(entries.occasion(*race_)));
        return record;
    }
    std::vector<Finding> findingsOf(const RaceEntries& entries)
    {
        return findings(entries, Offer::to(entries.occasion(*race_)));
    }

    std::unique_ptr<common::Race> race_;
};

TEST_F(RaceEntriesTest, DistancesGoWhereTheKindOfRaceHasThem)
{
    const struct {
        const char* race;
        RaceType type;
        RaceCategory category;
        bool circuit;
        std::array<QString, 3> typed;
        double km, voltes, kmVolta, km2, km3, km4;
    } cases[] = {
        {"circuit", RaceType::linea, RaceCategory::juniors, true, {"10", "2,5", "25"}, 25, 10, 2.5, 0, 0, 0},
        {"the same with a point", RaceType::linea, RaceCategory::juniors, true, {"10", "2.5", "25"}, 25, 10, 2.5, 0, 0,
            0},
        {"road", RaceType::linea, RaceCategory::juniors, false, {"7", "3", "142,5"}, 142.5, 1, 0, 0, 0, 0},
        {"elimination", RaceType::eliminacio, RaceCategory::juniors, true, {"7", "3", "21"}, 0, 1, 0, 0, 0, 0},
        {"triathlon", RaceType::linea, RaceCategory::triatlo, true, {"1,5", "40", "10"}, 51.5, 1, 0, 1.5, 40, 10},
        {"duathlon", RaceType::linea, RaceCategory::duatlo, true, {"5", "20", "9"}, 25, 1, 0, 5, 20, 0},
        // Their distances come from another window.
        {"schools", RaceType::linea, RaceCategory::escoles, true, {"9", "9", "9"}, 142.5, 1, 0, 0, 0, 0},
        {"mountain bike", RaceType::linea, RaceCategory::mountainBike, true, {"9", "9", "9"}, 142.5, 1, 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.race);
        RaceEntries entries = entriesFor(c.type, c.category, c.circuit);
        entries.distancies = c.typed;
        EXPECT_TRUE(findingsOf(entries).empty());
        const RegistreCursa record = stored(entries);
        EXPECT_EQ(record.grup(1).km, c.km);
        EXPECT_EQ(record.grup(1).voltes, c.voltes);
        EXPECT_EQ(record.grup(1).kmVolta, c.kmVolta);
        EXPECT_EQ(record.grup(2).km, c.km2);
        EXPECT_EQ(record.grup(3).km, c.km3);
        EXPECT_EQ(record.grup(4).km, c.km4);
    }
}

TEST_F(RaceEntriesTest, WhatCannotBeStoredIsRefusedAtItsField)
{
    const struct {
        Field field;
        QString RaceEntries::*box;
        QString typed;
        bool taken;
    } cases[] = {
        {Field::data, &RaceEntries::data, "30/02/2026", false},
        {Field::data, &RaceEntries::data, "", false},
        {Field::data, &RaceEntries::data, "1/5/2026", true},
        {Field::foraControl, &RaceEntries::foraControl, "10,5", true},
        {Field::foraControl, &RaceEntries::foraControl, "1:0", false},
        {Field::corredorsPerSortida, &RaceEntries::corredorsPerSortida, "0", false},
        {Field::corredorsPerSortida, &RaceEntries::corredorsPerSortida, "2,5", false},
        {Field::corredorsPerSortida, &RaceEntries::corredorsPerSortida, "3", true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed.toStdString());
        RaceEntries entries = entriesFor(RaceType::contrarrellotgeGrups, RaceCategory::juniors, true);
        entries.*c.box = c.typed;
        const auto found = findingsOf(entries);
        ASSERT_EQ(found.size(), c.taken ? 0u : 1u);
        if (!c.taken) {
            EXPECT_EQ(found[0].field, c.field);
            EXPECT_FALSE(found[0].message.isEmpty());
        }
    }
    RaceEntries circuit = entriesFor(RaceType::linea, RaceCategory::juniors, true);
    circuit.distancies = {"1001", "100,5", "2,,5"};
    EXPECT_EQ(findingsOf(circuit).size(), 3u);
}

TEST_F(RaceEntriesTest, OfRivalDistancesOnlyThoseWithABoxAreNamed)
{
    RaceEntries shown = entriesFor(RaceType::linea, RaceCategory::juniors, true);
    shown.distancies = {"5", "20", "100"};
    RaceEntries entered = shown, stored = shown;
    entered.distancies = {"6", "20", "120"};
    stored.record.tipusEscenari = "Carretera";
    stored.distancies = {"1", "", "90"};
    common::TypedOver refused;
    EXPECT_EQ(entered.changesSince(shown, stored, *race_, refused).distancies[2], "90");
    EXPECT_EQ(refused.words(), text::typedOverElsewhere.with("«90»", "«120»"));
}

TEST_F(RaceEntriesTest, LapsComeBackUnlessAnotherTotalWasTyped)
{
    for (const auto& [typed, laps] : {std::pair("40", "5"), {"120", ""}}) {
        RaceEntries entries = entriesFor(RaceType::linea, RaceCategory::juniors, true);
        entries.distancies = {"5", "8", "40"};
        for (const char* course : {"Carretera", "Circuito"}) {
            entries.record.tipusEscenari = course;
            entries.settle(*race_);
            entries.distancies[2] = typed;
        }
        EXPECT_EQ(entries.distancies, (std::array<QString, 3>{laps, *laps ? "8" : "", typed}));
    }
}

TEST_F(RaceEntriesTest, PassesAndNamesGoWithTheirClassification)
{
    race_->changeRecord([](RegistreCursa& record) {
        record.clasMuntanya = record.clasEspecial = "S";
        record.passosMuntanya = "01Coll de Rates";
        record.passosClasEspecial = "01Plaça";
        record.nomClasEspecial = "Premi de la vila";
    });
    RaceEntries entries = RaceEntries::of(*race_);
    entries.record.clasEspecial.clear();
    entries.record.claseProva = "1.13   / Cursa d´un dia";
    const RegistreCursa record = stored(entries);
    EXPECT_EQ(record.passosMuntanya, "01Coll de Rates");
    EXPECT_EQ(record.passosClasEspecial, "");
    EXPECT_EQ(record.nomClasEspecial, "Classificació especial");
    EXPECT_EQ(record.codiClase, "1.13  ");
}

TEST_F(RaceEntriesTest, TheUsualTimeLimitFollowsTheKindOfRaceUntilOneIsTyped)
{
    RaceEntries entries = RaceEntries::of(*race_);
    EXPECT_EQ(entries.foraControl, "10");
    entries.record.modalitat = installation().word(RaceType::contrarrellotgeIndividual);
    entries.settle(*race_);
    EXPECT_EQ(entries.foraControl, "33");
    for (const char* typed : {"25", "10"}) {
        entries.foraControl = typed;
        for (const RaceType type : {RaceType::linea, RaceType::contrarrellotgeIndividual}) {
            entries.record.modalitat = installation().word(type);
            entries.settle(*race_);
            EXPECT_EQ(entries.foraControl, typed);
        }
    }
}

TEST(TrackLengthTest, AKilometreInLapsAndMetres)
{
    const struct {
        double length;
        int laps, metres;
    } cases[] = {{250, 4, 0}, {400, 2, 200}, {333.33, 3, 0}, {333, 3, 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.length);
        const auto kilometre = voltesKilometre(c.length);
        EXPECT_EQ(kilometre->voltes, c.laps);
        EXPECT_EQ(kilometre->metres, c.metres);
    }
    EXPECT_FALSE(voltesKilometre(0));
}

}
