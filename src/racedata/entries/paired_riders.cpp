#include "racedata/entries/paired_riders.h"

#include "common/stored_names.h"

namespace racedata {

namespace {

QString idOf(const KnownRider& rider)
{
    return QString::number(rider.id);
}

QString nameOf(const KnownRider& rider)
{
    return rider.name;
}

QString licenceOf(const KnownRider& rider)
{
    return rider.llicencia;
}

QString makeshiftOf(const KnownRider& rider)
{
    return rider.makeshift;
}

QString bibOf(const KnownRider& rider)
{
    return rider.dorsal > 0 ? QString("%1/%2").arg(rider.numCursa).arg(rider.dorsal) : QString();
}

QString firstNameOf(const KnownRider& rider)
{
    return rider.firstName;
}

QString codeOf(const KnownRider& rider)
{
    return rider.code;
}

/// One of the races of a day.
QString raceOf(const KnownRider& rider)
{
    return rider.numCursa > 0 ? QString::number(rider.numCursa) : QString();
}

/// The letter at the end of an identity number may be missing here or there.
QString figuresOf(const KnownRider& rider)
{
    return withoutLastLetters(rider.DNI);
}

QString figuresAndNameOf(const KnownRider& rider)
{
    const QString figures = figuresOf(rider);
    return figures.isEmpty() || rider.name.isEmpty() ? QString() : figures + u'\t' + rider.name;
}

bool areOther(const QString& one, const QString& other)
{
    return !one.isEmpty() && !other.isEmpty() && one != other;
}

bool haveOneIdentity(const KnownRider& one, const KnownRider& other)
{
    return !areOther(one.DNI, other.DNI) || one.DNI == figuresOf(other) || other.DNI == figuresOf(one);
}

bool haveOneBirth(const KnownRider& one, const KnownRider& other)
{
    return !one.born.isEmpty() && one.born == other.born;
}

/// What both lists know and tell otherwise. A licence that repeats the identity number was none.
int differences(const KnownRider& one, const KnownRider& other)
{
    const auto ownLicence = [](const KnownRider& rider) {
        return withoutLastLetters(rider.llicencia) == figuresOf(rider) ? QString() : rider.llicencia;
    };
    return !haveOneIdentity(one, other) + areOther(ownLicence(one), ownLicence(other)) + areOfOtherAges(one, other);
}

bool agree(const KnownRider& one, const KnownRider& other)
{
    return differences(one, other) == 0;
}

bool agreeButForACorrection(const KnownRider& one, const KnownRider& other)
{
    return differences(one, other) <= 1;
}

bool always(const KnownRider& /*one*/, const KnownRider& /*other*/)
{
    return true;
}

/// A row may have been typed over with somebody else.
bool haveOneNameOrNumber(const KnownRider& one, const KnownRider& other)
{
    const auto numberOf = [](const KnownRider& rider) { return rider.DNI + rider.makeshift; };
    return one.name == other.name || (!numberOf(one).isEmpty() && numberOf(one) == numberOf(other));
}

/// How many of the words of the shorter name the other one has: all of "Pau Mas" are in "Pau Mas Roca".
double likeness(const QString& one, const QString& other)
{
    const QStringList words = one.split(u' ');
    QStringList others = other.split(u' ');
    const qsizetype shorter = std::min(words.size(), others.size());
    const auto shared = std::ranges::count_if(words, [&](const QString& word) { return others.removeOne(word); });
    return double(shared) / double(shorter);
}

bool areAlike(const KnownRider& one, const KnownRider& other)
{
    return one.name.isEmpty() || other.name.isEmpty() || likeness(one.name, other.name) >= 0.5;
}

/// What stands between their equal beginnings and ends.
std::pair<QStringView, QStringView> whatDiffers(const QString& one, const QString& other)
{
    const auto same = std::ranges::mismatch(one, other).in1 - one.begin();
    QStringView some = QStringView(one).sliced(same), others = QStringView(other).sliced(same);
    while (!some.isEmpty() && !others.isEmpty() && some.back() == others.back()) {
        some.chop(1);
        others.chop(1);
    }
    return {some, others};
}

/// "Mass" can be a misspelt "Mas", "Vidal" is somebody else.
bool differByOneLetter(const QString& one, const QString& other)
{
    const auto [some, others] = whatDiffers(one, other);
    return some.size() <= 1 && others.size() <= 1;
}

/// Two neighbouring letters may be exchanged as well.
bool areSpeltAlike(const QString& one, const QString& other)
{
    const auto [some, others] = whatDiffers(one, other);
    const bool areExchanged
        = some.size() == 2 && others.size() == 2 && some.front() == others.back() && some.back() == others.front();
    return areExchanged || differByOneLetter(one, other);
}

QSet<QString> sharedNumbers(const std::vector<KnownRider>& riders, QString KnownRider::*number)
{
    QHash<QString, const KnownRider*> seen;
    QSet<QString> shared;
    for (const KnownRider& rider : riders) {
        const KnownRider*& first = seen[rider.*number];
        if (!first)
            first = &rider;
        else if (!(rider.*number).isEmpty() && !areAlike(*first, rider))
            shared.insert(rider.*number);
    }
    return shared;
}

}

bool areLikeFirstNames(const QString& one, const QString& other)
{
    return one.contains(other) || other.contains(one) || differByOneLetter(one, other);
}

bool areLikeSurnames(const QString& one, const QString& other)
{
    return one.contains(other) || other.contains(one) || areSpeltAlike(one, other);
}

bool canBeOneName(const QString& one, const QString& other)
{
    return one.isEmpty() || other.isEmpty() || likeness(one, other) == 1 || areSpeltAlike(one, other);
}

bool areOfOtherAges(const KnownRider& one, const KnownRider& other)
{
    return one.born.isEmpty() || other.born.isEmpty() ? areOther(one.ageGroup, other.ageGroup) : one.born != other.born;
}

QString yearOfBirth(const QString& codiUCI)
{
    constexpr int nation = 3, year = 4;
    const bool hasBirth = isMakeshift(codiUCI) && codiUCI.front().isLetter();
    return hasBirth ? codiUCI.mid(nation, year) : QString();
}

QString dateOfBirth(const QString& codiUCI)
{
    constexpr int nation = 3, date = 8;
    const QString born = yearOfBirth(codiUCI).isEmpty() ? QString() : codiUCI.mid(nation, date);
    return born.endsWith("0000") || born.endsWith("0101") ? QString() : born;
}

QString birthDateOrNumber(const QString& codiUCI)
{
    const QString born = dateOfBirth(codiUCI);
    return born.isEmpty() ? withoutLastLetters(ownNumber(codiUCI)) : born;
}

bool hasEndedAnotherRace(const Rider& row, const Rider& entry)
{
    const bool areRaces = row.numCursa > 0 && entry.numCursa > 0;
    return areRaces && row.numCursa != entry.numCursa && row.retirat != Status::notArrived;
}

const Columns<Rider>& KnownRider::columns()
{
    static const auto columns = columnsNamed<Rider>(
        {"numCursa", "dorsal", "DNI", "llicencia", "nom", "cognom1", "cognom2", "codiUCI", "categoria"});
    return columns;
}

std::vector<KnownRider> KnownRider::allOf(const platform::Database& database, const QString& table)
{
    // A master has a hundred thousand: no more of each is kept.
    std::vector<KnownRider> riders;
    Rider rider;
    database.each(selectStatement(table, columns()) + "ORDER BY id", {}, [&](const platform::Row& row) {
        takeRow(row, columns(), rider);
        riders.emplace_back(rider);
    });
    return riders;
}

/// Pairs those who have all of these marks in common, unless they cannot be one person.
struct PairedRiders::Round {
    std::vector<QString (*)(const KnownRider& rider)> marks;
    bool (*canBeOne)(const KnownRider& one, const KnownRider& other);
    enum class For { all, listsWithBibs, newcomers } lists = For::all;

    /// Empty when one of the marks is not known.
    QString keyOf(const KnownRider& rider) const
    {
        QString key;
        for (const auto mark : marks) {
            const QString text = mark(rider);
            if (text.isEmpty())
                return {};
            key += text + u'\t';
        }
        return key;
    }
};

const std::vector<PairedRiders::Round>& PairedRiders::rounds()
{
    using R = const KnownRider&;
    using For = Round::For;
    constexpr auto agreeButForTheName
        = [](R one, R other) { return agree(one, other) && canBeOneName(one.name, other.name); };
    static const std::vector<Round> rounds = {
        // In the first ones a number, a licence or a year of birth may have been put right.
        {{figuresAndNameOf, bibOf}, always},
        {{figuresAndNameOf}, always},
        {{licenceOf, nameOf, bibOf}, agreeButForACorrection},
        {{licenceOf, nameOf}, agreeButForACorrection},
        {{bibOf, nameOf}, agreeButForACorrection, For::listsWithBibs},
        {{bibOf, nameOf},
            [](R one, R other) { return agreeButForACorrection(one, other) && haveOneBirth(one, other); }},
        {{nameOf, codeOf}, agreeButForACorrection, For::newcomers},
        {{firstNameOf, codeOf}, agreeButForTheName, For::newcomers}, // twins have other first names
        {{raceOf, nameOf}, agree},
        {{makeshiftOf}, [](R one, R other) { return agree(one, other) && one.name == other.name; }},
        {{figuresOf},
            [](R one, R other) { return haveOneIdentity(one, other) && likeness(one.name, other.name) == 1; }},
        {{figuresOf},
            [](R one, R other) { // children may have a parent's number
                return agree(one, other)
                    || (haveOneIdentity(one, other) && areAlike(one, other) && !areOfOtherAges(one, other));
            }},
        {{licenceOf},
            [](R one, R other) { // a licence for the day names nobody
                return agree(one, other) && areAlike(one, other)
                    && (areLikeFirstNames(one.firstName, other.firstName) || haveOneBirth(one, other));
            }},
        {{nameOf, bibOf}, agree},
        {{nameOf}, agree},
        // His name was put right, or became known.
        {{bibOf}, agreeButForTheName, For::listsWithBibs},
    };
    return rounds;
}

/// At least half of those who have a name in the shorter list stand in both with their bibs.
bool PairedRiders::areInTheListAlready() const
{
    const Round entry{{bibOf, nameOf}, agree};
    QSet<QString> there;
    for (const KnownRider& row : rows_)
        there.insert(entry.keyOf(row));
    there.remove(QString());
    const auto named = [](const std::vector<KnownRider>& list) {
        return std::ranges::count_if(list, [](const KnownRider& rider) { return !rider.name.isEmpty(); });
    };
    const auto found
        = std::ranges::count_if(riders_, [&](const KnownRider& rider) { return there.contains(entry.keyOf(rider)); });
    return 2 * found >= std::min(named(riders_), named(rows_));
}

PairedRiders PairedRiders::withCopy(const platform::Database& race, const QString& copy)
{
    const auto rows = race.hasTable(copy) ? KnownRider::allOf(race, copy) : std::vector<KnownRider>();
    PairedRiders pairs(KnownRider::allOf(race, tables::riders), rows, Lists::ofOneTable);
    pairs.pair(Round{{idOf}, always}); // whatever was put right in it, the row is the same
    return pairs;
}

PairedRiders::PairedRiders(std::vector<KnownRider> riders, std::vector<KnownRider> rows, Lists lists)
    : riders_(std::move(riders))
    , rows_(std::move(rows))
{
    if (lists == Lists::ofOneTable)
        pair(Round{{idOf}, haveOneNameOrNumber});
    if (lists == Lists::ofTwoRaces && !areInTheListAlready())
        for (KnownRider& rider : riders_)
            if (rider.name.isEmpty())
                rider.makeshift.clear();
    forgetSharedNumbers();
    const QHash<QString, QList<int>> people = samePeople();
    const bool haveBibs = lists == Lists::ofOneTable || lists == Lists::ofOneRace;
    for (const Round& round : rounds())
        if (round.lists == Round::For::all || (round.lists == Round::For::listsWithBibs && haveBibs)
            || (round.lists == Round::For::newcomers && lists == Lists::ofNewcomers))
            pair(round);
    join(people);
}

void PairedRiders::forgetSharedNumbers()
{
    for (const auto number : {&KnownRider::DNI, &KnownRider::llicencia}) {
        const QSet<QString> shared = sharedNumbers(riders_, number) + sharedNumbers(rows_, number);
        for (auto* list : {&riders_, &rows_})
            for (KnownRider& rider : *list)
                if (shared.contains(rider.*number))
                    (rider.*number).clear();
    }
}

QHash<QString, QList<int>> PairedRiders::samePeople() const
{
    QHash<QString, QList<int>> ids;
    for (const KnownRider& rider : riders_)
        if (const QString key = figuresAndNameOf(rider); !key.isEmpty())
            ids[key].append(rider.id);
    return ids;
}

void PairedRiders::join(QHash<QString, QList<int>> samePeople)
{
    const auto hasRow = [this](int rider) { return rowsOf_.contains(rider); };
    for (QList<int>& ids : samePeople) {
        std::ranges::stable_partition(ids, hasRow);
        for (const int id : ids)
            if (!hasRow(id))
                sameRiders_.insert(id, ids.front());
    }
    for (const KnownRider& row : rows_)
        if (const auto ids = samePeople.constFind(figuresAndNameOf(row)); ids != samePeople.cend()) {
            rowsOf_[ids->front()].append(row.id);
            paired_.insert(row.id);
        }
}

void PairedRiders::pair(const Round& round)
{
    if (riders_.empty() || rows_.empty())
        return;
    QHash<QString, std::vector<const KnownRider*>> free;
    for (const KnownRider& rider : riders_)
        free[round.keyOf(rider)];
    free.remove(QString());
    for (const KnownRider& row : rows_)
        if (const auto rows = free.find(round.keyOf(row)); rows != free.end())
            rows->push_back(&row);
    const auto pairThose = [&](auto canBeOne) {
        std::erase_if(riders_, [&](const KnownRider& rider) {
            const auto rows = free.find(round.keyOf(rider));
            if (rows == free.end())
                return false;
            const auto his = std::ranges::find_if(*rows, [&](const auto* row) { return canBeOne(rider, *row); });
            if (his == rows->end())
                return false;
            rowsOf_[rider.id].append((*his)->id);
            paired_.insert((*his)->id);
            if (!rider.DNI.isEmpty() && (*his)->DNI.isEmpty())
                bringNumber_.insert(rider.id);
            if (!haveOneIdentity(rider, **his) && !rider.llicencia.isEmpty() && rider.llicencia == (*his)->llicencia)
                changeNumber_.insert(rider.id);
            rows->erase(his);
            return true;
        });
    };
    // Who rides two races of a day has a row for each.
    pairThose([&](const KnownRider& rider, const KnownRider& row) {
        return rider.numCursa == row.numCursa && round.canBeOne(rider, row);
    });
    pairThose(round.canBeOne);
    std::erase_if(rows_, [&](const KnownRider& row) { return paired_.contains(row.id); });
}

std::optional<int> PairedRiders::rowOf(int rider) const
{
    const auto rows = rowsOf_.constFind(rider);
    return rows == rowsOf_.cend() ? std::nullopt : std::optional(rows->front());
}

QList<int> PairedRiders::allRowsOf(int rider) const
{
    return rowsOf_.value(rider);
}

}
