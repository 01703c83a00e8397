#include "setup/laps/race_choices.h"

namespace setup {

namespace {

/// A digit for each group.
struct Split {
    int races;
    std::string_view first;
    std::string_view last;
    std::string_view usual;
};

// clang-format off
constexpr Split splits[] = {
    // races, first race open to the group, last one, usual one
    {2, "12",        "12",        "12"},
    {2, "111",       "122",       "122"},
    {2, "1112",      "1222",      "1222"},
    {2, "11112",     "12222",     "12222"},
    {2, "111222",    "122222",    "112222"},
    {2, "1112222",   "1222222",   "1122222"},
    {2, "11112222",  "12222222",  "11222222"},
    {2, "111122222", "122222222", "112222222"},
    {3, "123",       "123",       "123"},
    {3, "1113",      "1233",      "1233"},
    {3, "11123",     "12333",     "12333"},
    {3, "111223",    "123333",    "122333"},
    {3, "1112223",   "1233333",   "1223333"},
    {3, "11122233",  "12333333",  "12233333"},
    {3, "111222333", "123333333", "122333333"},
    {4, "1234",      "1234",      "1234"},
    {4, "11134",     "12344",     "12344"},
    {4, "111233",    "123444",    "123344"},
    {4, "1112233",   "1234444",   "1233444"},
    {4, "11122333",  "12344444",  "12334444"},
    {4, "111223334", "123444444", "123344444"},
    {5, "12345",     "12345",     "12345"},
    {5, "111333",    "123555",    "123455"},
    {5, "1113333",   "1235555",   "1234455"},
    {5, "11133333",  "12355555",  "12344555"},
    {5, "111333335", "123555555", "123445555"},
};
// clang-format on

}

RaceChoice raceChoiceOf(const racedata::LapSetup& setup, int group)
{
    if (setup.races == 1)
        return {1, 1, 1};
    const auto digit = [group](std::string_view digits) { return digits.at(size_t(group - 1)) - '0'; };
    for (const Split& split : splits)
        if (split.races == setup.races && split.usual.size() == setup.groups.size())
            return {digit(split.first), digit(split.last), digit(split.usual)};
    return {};
}

QString groupsOpenToRaces(const racedata::LapSetup& setup)
{
    QStringList races;
    for (int race = 1; race <= setup.races; ++race) {
        QStringList groups;
        for (int group = 1; group <= int(setup.groups.size()); ++group)
            if (raceChoiceOf(setup, group).offers(race))
                groups.append(QString::number(group));
        if (groups.size() > 1) // there is no gap among them
            groups = {groups.first(), groups.last()};
        races.append(QString("%1ª (%2)").arg(race).arg(groups.join(u'-')));
    }
    return races.join(", ");
}

void activaOpcionsCursa(racedata::LapSetup& setup, int races)
{
    setup.races = races;
    int number = 0;
    for (racedata::LapGroup& group : setup.groups)
        group.race = raceChoiceOf(setup, ++number).usual;
}

}
