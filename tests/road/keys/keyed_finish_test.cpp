#include "road/keys/keyed_finish.h"

#include <gtest/gtest.h>

#include <set>

namespace road {

/// A race of 12 laps. Bibs 1 to 60 are on the road, and "-" is Enter alone.
class KeyedFinishTest : public testing::Test {
protected:
    static FinishForm form()
    {
        using Laps = FinishForm::Laps;
        return {.hasLaps = true,
            .isOnTheRoad = [](int dorsal) { return dorsal > 0 && dorsal <= 60; },
            .lapsLost =
                [](int laps, int) {
                    return laps <= 3 ? Laps::usual
                        : laps < 12  ? Laps::doubtful
                        : laps == 12 ? Laps::ridden
                                     : Laps::impossible;
                }};
    }
    static Keys keys(const QString& words)
    {
        Keys keys;
        for (const QString& word : words.split(u' '))
            keys.push_back(Key::read(word == "-" ? "" : word));
        return keys;
    }
    /// "16 -2" for a finish that is certain, "16 time" for one that awaits its time; nothing when it is nobody's.
    static QString finishIn(const Reading& reading, const Keys& keys)
    {
        const QString bib = keys[reading.last.bib].text;
        if (reading.isCertain)
            return bib + " -" + QString::number(reading.last.laps ? keys[*reading.last.laps].number() : 0);
        if (reading.isOpen)
            return bib + (reading.last.next == KeyedFinish::Next::laps ? " laps" : " time");
        return {};
    }
};

TEST_F(KeyedFinishTest, IsCertainWhereTheKeysCanMeanOneRiderAloneAndNamesEverybodyElse)
{
    const struct {
        const char* what;
        const char* keys;
        const char* finish;
        std::set<int> leftOut = {};
    } cases[] = {
        {"as it should be", "16 0 031017", "16 -0"},
        {"no lap lost", "16 031017", "16 -0"},
        {"all as proposed", "16 - -", "16 -0"},
        {"lapped, though that is a bib too", "16 2 031017", "16 -2"},
        {"a bib, and he is awaited", "16", "16 laps"},
        {"laps, and he is awaited", "16 2", "16 time"},

        {"a wrong bib, and the right one", "16 14 0 031017", "14 -0", {16}},
        {"the same, and it ends in 0", "16 60 0 031017", "60 -0", {16}},
        {"a bib that nobody has", "77 14 0 031017", "14 -0", {77}},
        {"that one with everything", "77 0 031017", "", {77}},
        {"a time forgotten", "16 0 14 2 031017", "14 -2", {16}},
        {"a time that nobody can read, unseen", "16 0 031070 14 0 031017", "14 -0", {16}},
        {"the same, and put right", "16 0 031070 031017", "16 -0"},
        {"all laps typed, and put right", "16 12 0 031017", "16 -0", {12}},
        {"a bib typed twice", "16 16 0 031017", "16 -0"},
        {"whoever was missing typed again", "7 20 7 031017", "7 -0", {20}},

        {"laps that hardly anybody loses", "16 7 031017", "", {7, 16}},
        {"a nought with the key beside it", "16 20 031017", "", {16, 20}},
        {"the laps of one, or the next one", "16 1 3 031017", "", {1, 3, 16}},
        {"one Enter more tells", "16 1 3 - -", "3 -0", {1, 16}},
        {"Enter in the middle of a bib", "1 7 0 031017", "", {1, 7}},
        {"no bib at all", "031017", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Keys keys = this->keys(c.keys);
        const Reading reading = read(keys, form());
        EXPECT_EQ(finishIn(reading, keys), c.finish);
        std::set<int> leftOut;
        for (const LeftOut& each : reading.leftOut)
            if (keys[each.bib].kind == Key::Kind::number)
                leftOut.insert(keys[each.bib].number());
        EXPECT_EQ(leftOut, c.leftOut);
    }
}

TEST_F(KeyedFinishTest, WhateverIsKeyedWithoutATimeIsReadAtOnce)
{
    QStringList bibs;
    for (int i = 0; i < 300; ++i)
        bibs.append(QString::number(1 + i * 7 % 60));
    const Keys keys = this->keys(bibs.join(u' ') + " 0 031017");
    EXPECT_EQ(finishIn(read(keys, form()), keys), bibs.last() + " -0");
}

}
