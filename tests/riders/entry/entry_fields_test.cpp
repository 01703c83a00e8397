#include "riders/entry/entry_fields.h"

#include <gtest/gtest.h>

namespace riders {

TEST(EntryFields, IdentifiersStandInForEachOther)
{
    const struct {
        const char* typed[3]; ///< licence, identity number, UCI code
        const char* completed[3];
    } cases[] = {
        {{"", "46", "ESP"}, {"46", "46", "46"}},
        {{"", "", "ESP20080131"}, {"ESP20080131", "ESP20080131", "ESP20080131"}},
        {{"100", "", ""}, {"100", "100", "100"}},
        {{"100", "46", "ESP20080131"}, {"100", "46", "ESP20080131"}},
        {{"", "", ""}, {"", "", ""}},
    };
    for (const auto& c : cases) {
        Rider rider;
        rider.llicencia = c.typed[0];
        rider.DNI = c.typed[1];
        rider.codiUCI = c.typed[2];
        completeIdentifiers(rider);
        EXPECT_EQ(rider.llicencia, c.completed[0]);
        EXPECT_EQ(rider.DNI, c.completed[1]);
        EXPECT_EQ(rider.codiUCI, c.completed[2]);
        EXPECT_EQ(rider.nacio, rider.codiUCI.startsWith("ESP") ? "ESP" : "");
    }
}

TEST(EntryFields, ANationBeginsTheUciCode)
{
    Rider rider;
    rider.codiUCI = "ESP20080131";
    chooseNation(rider, "fra - França");
    EXPECT_EQ(rider.codiUCI, "FRA20080131");
    rider.codiUCI.clear();
    chooseNation(rider, "AND - Andorra");
    EXPECT_EQ(rider.codiUCI, "AND");
    rider.codiUCI = "40000023H"; // what stands in for a code
    chooseNation(rider, "FRA");
    EXPECT_EQ(rider.nacio + ' ' + rider.codiUCI, "FRA 40000023H");
}

TEST(EntryFields, TheAbbreviationFollowsOnlyAnotherSponsor)
{
    Rider rider;
    rider.publicitat = "TALLER";
    rider.abrClub = "XYZ";
    abbreviateSponsor(rider, "TALLER");
    EXPECT_EQ(rider.abrClub, "XYZ");
    abbreviateSponsor(rider, "FORN");
    EXPECT_EQ(rider.abrClub, "TAL");
}

TEST(EntryFields, WhatIsNotKnownYetIsFilledByTheBib)
{
    Rider rider;
    rider.dorsal = 57;
    rider.cognom1 = "PUIG";
    rider.codiUCI = "ESP"; // as passing through the nations leaves it
    fillForNow(rider, "ELITE");
    EXPECT_EQ(QStringList({rider.nom, rider.cognom1, rider.llicencia, rider.DNI, rider.codiUCI, rider.club}).join(u'/'),
        "Desconocido/PUIG/llicen-57/DNI-57/ESP-57/NO CLUB");
}

TEST(EntryFields, AChipExpiresOnTheDayOfTheRace)
{
    const QDate race(2025, 6, 15);
    const std::pair<const char*, bool> cases[] = {{"2025-03-01", true}, {"2025-06-15", true}, {"2025-06-16", false},
        {"2017-01-01", true}, {"2117-01-01", false}, {"", false}};
    for (const auto& [date, expired] : cases)
        EXPECT_EQ(isExpired(date, race), expired) << date;
    EXPECT_FALSE(isExpired("2025-03-01", {})) << "a track meeting looks at no date";
}

TEST(EntryFields, ALicenceOrANameIsNoBib)
{
    for (const char* typed : {"99903220104", "Puig", "Núñez", "12345678Z"})
        EXPECT_TRUE(isNoBib(typed)) << typed;
    for (const char* typed : {"", "7", " 9999 ", "x"})
        EXPECT_FALSE(isNoBib(typed)) << typed;
}

}
