#include "racedata/laps/lap_setup.h"

#include "common/stored_names.h"
#include "common/values/times.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/conditions.h"
#include "racedata/entries/registration.h"
#include "racedata/kind_rules.h"
#include "racedata/texts.h"
#include "racedata/timing/start_offsets.h"

#include <QLocale>
#include <QRegularExpression>

namespace racedata {

using common::CategorySet;

namespace {

// The words of the file, the same in both editions.
const QStringList splitWords = {"una cursa", "dos Tascor", "tres Tascor", "cuatre Tascor", "cinc Tascor"};
const QStringList startWords = {"sortida junts", "sortida grups", "sortida categories", "sortida sols"};
const QString noCombination = "No existe Combinacion";

constexpr int listWidth = 300; ///< of a list of categories in the race's record

QString numberLine(double number)
{
    return platform::numberLine(number).replace(u'.', QLocale::system().decimalPoint());
}

/// Takes line after line, and remembers whether one was missing or not what it had to be.
class LineReader {
public:
    explicit LineReader(const QStringList& lines)
        : lines_(lines)
    {
    }

    bool isSound() const { return sound_; }

    QString text()
    {
        demand(next_ < lines_.size());
        const QString line = lines_.value(next_++).trimmed();
        return line.size() >= 2 && line.startsWith(u'"') && line.endsWith(u'"') ? line.mid(1, line.size() - 2) : line;
    }

    double number(double least = 0, double most = 9999)
    {
        const auto number = platform::parseDecimal(text());
        return demand(number && *number >= least && *number <= most) ? *number : least;
    }

    /// The place of the line among the words.
    int oneOf(const QStringList& words)
    {
        const int place = int(words.indexOf(text()));
        return demand(place >= 0) ? place : 0;
    }

    bool demand(bool condition)
    {
        sound_ = sound_ && condition;
        return condition;
    }

private:
    const QStringList& lines_;
    qsizetype next_ = 0;
    bool sound_ = true;
};

LapGroup readGroup(LineReader& reader)
{
    LapGroup group;
    reader.number(1, LapSetup::mostGroups);
    group.voltes = reader.number();
    group.km = reader.number();
    group.interval = reader.number();
    reader.text(); // the list of the categories, which follow one by one
    for (int left = int(reader.number()); left > 0 && reader.isSound(); --left)
        group.categories.push_back({reader.text(), reader.number()});
    return group;
}

/// Their laps and starts would be those of an earlier set-up.
void clearRidersOfNoGroup(platform::Transaction& transaction, const LapSetup& setup)
{
    CategorySet grouped;
    for (const LapGroup& group : setup.groups)
        grouped = grouped.with(group.categorySet());
    if (grouped.isEmpty())
        return;
    Condition others = Condition::categories(grouped);
    others.text = "NOT " + others.text;
    posaCamp(transaction, tables::riders, "nVoltes", 0, others);
    posaCamp(transaction, tables::riders, "ncursa", QString("0"), others);
    if (setup.start != StartType::individual)
        posaCamp(transaction, tables::riders, "difTemps", QString("0:00:00"), others);
}

/// `'ELITE','SUB23',)`
QString recordList(const CategorySet& categories, const platform::Text& refusal, int number)
{
    const QString list = categories.fileText().mid(1);
    if (list.size() > listWidth)
        throw platform::Failure(refusal.with(number));
    return list;
}

void putGroups(const LapSetup& setup, common::RegistreCursa& record)
{
    record.numGrups = int(setup.groups.size());
    record.particioProves = setup.races == 1 ? 0 : setup.races;
    for (int number = 1; number <= LapSetup::mostGroups; ++number) {
        const bool used = number <= record.numGrups;
        const LapGroup group = used ? setup.group(number) : LapGroup();
        common::Grup& stored = record.grup(number);
        stored.km = group.km;
        stored.voltes = group.voltes;
        stored.categories = used ? recordList(group.categorySet(), text::tooManyCategoriesInGroup, number) : QString();
    }
    for (int race = 1; race <= LapSetup::mostRaces; ++race)
        record.categoriesParticio[size_t(race - 1)]
            = recordList(categoriesCursa(record, setup.codiCombinacio(), race), text::tooManyCategoriesInRace, race);
    if (setup.races == 2) {
        record.categoriesGrups12 = record.categoriesParticio[0];
        record.categoriesSegonaCursa = record.categoriesParticio[1];
    }
}

}

CategorySet LapGroup::categorySet() const
{
    QStringList codes;
    for (const GroupCategory& category : categories)
        codes.append(category.code);
    return CategorySet(codes);
}

bool LapGroup::has(const QString& category) const
{
    return std::ranges::any_of(
        categories, [&](const GroupCategory& each) { return each.code.compare(category, Qt::CaseInsensitive) == 0; });
}

QString LapSetup::codiCombinacio() const
{
    QString code;
    for (const LapGroup& each : groups)
        code += QString::number(each.race);
    return code.count(u'0') == code.size() ? noCombination : code.leftJustified(mostGroups, u'0');
}

QStringList LapSetup::lines() const
{
    QStringList lines
        = {tipusSeleccio, numberLine(double(groups.size())), splitWords.at(races - 1), startWords.at(int(start))};
    int number = 0;
    for (const LapGroup& each : groups) {
        lines << numberLine(++number) << numberLine(each.voltes) << numberLine(each.km) << numberLine(each.interval)
              << each.categorySet().fileText() << numberLine(double(each.categories.size()));
        for (const GroupCategory& category : each.categories)
            lines << category.code << numberLine(category.minutes);
    }
    return lines << codiCombinacio();
}

std::optional<LapSetup> LapSetup::parse(const QStringList& lines)
{
    LineReader reader(lines);
    LapSetup setup;
    setup.tipusSeleccio = reader.text();
    setup.groups.resize(size_t(reader.number(1, mostGroups)));
    setup.races = reader.oneOf(splitWords) + 1;
    setup.start = StartType(reader.oneOf(startWords));
    for (LapGroup& each : setup.groups)
        each = readGroup(reader);

    static const QRegularExpression nineRaces("^[0-5]{9}$");
    const QString code = reader.text();
    if (!reader.demand(code == noCombination || nineRaces.match(code).hasMatch()) || !reader.isSound())
        return {};
    for (size_t i = 0; i < setup.groups.size(); ++i)
        setup.groups[i].race = code == noCombination ? 0 : code[qsizetype(i)].digitValue();
    return setup;
}

LapSetup LapSetup::ofWholeRace(const common::Race& race)
{
    LapGroup group{race.record().grup(1).voltes, race.record().grup(1).km};
    const CategorySet categories = categoriesProva(race);
    for (const QString& code : categories.codes())
        group.categories.push_back({code});
    LapSetup setup;
    setup.groups = {group};
    return setup;
}

LapSetup LapSetup::ofKidsEvent(const common::RegistreCursa& record, common::RaceKind kind)
{
    LapSetup setup;
    const bool isSplit = record.particioProves >= 2 && record.particioProves <= mostRaces;
    if (!rules::racesHaveOwnTypes.holdsFor(kind.category) || !isSplit)
        return setup;
    setup.races = record.particioProves;
    for (int number = 1; number <= setup.races; ++number) {
        LapGroup group{std::max(record.grup(number).voltes, 1.0), record.grup(number).km};
        group.race = number;
        const CategorySet categories = CategorySet::parse(record.grup(number).categories);
        for (const QString& code : categories.codes())
            group.categories.push_back({code});
        setup.groups.push_back(group);
    }
    return setup;
}

CategorySet categoriesCursa(const common::RegistreCursa& record, const QString& combination, int race)
{
    CategorySet categories;
    for (int group = 1; group <= int(record.grups.size()); ++group)
        if (combination.mid(group - 1, 1) == QString::number(race))
            categories = categories.with(CategorySet::parse(record.grup(group).categories));
    return categories;
}

QString ownLapSetup(const common::Race& race)
{
    return ownLapSetup(race.folder());
}

QString ownLapSetup(const QString& raceFolder)
{
    return platform::joined(raceFolder, "seleccion Categorias BTT.txt");
}

QString standardLapSetup(const common::Folders& folders)
{
    return platform::joined(folders.btt, "BTT Estandard.txt");
}

bool usesLapSetup(const common::Race& race)
{
    return rules::withLapGroups.holdsFor(race.kind()) || platform::exists(ownLapSetup(race));
}

bool isDividedBySetup(const common::Race& race)
{
    return race.record().particioProves > 0 || platform::exists(ownLapSetup(race));
}

bool haveOwnStarts(const common::Race& race)
{
    return !usesLapSetup(race) || readLapSetup(ownLapSetup(race)).value_or(LapSetup()).start == StartType::individual;
}

namespace {

/// That of the race's type.
QString presetLapSetup(const common::Race& race)
{
    const common::Folders& folders = race.installation().folders();
    switch (race.kind().type) {
    case common::RaceType::teamRelay:
        return platform::joined(folders.btt, "Team Relay.txt");
    case common::RaceType::skySpeed:
        return platform::joined(folders.btt, "Sky Speed.txt");
    default:
        return standardLapSetup(folders);
    }
}

}

std::optional<LapSetup> readLapSetup(const QString& path)
{
    return LapSetup::parse(platform::linesIn(path));
}

int chosenJointRace(const common::Race& event)
{
    const auto setup = readLapSetup(ownLapSetup(event));
    const bool joinsGroups = setup && setup->races > 1;
    return joinsGroups && event.cursaTriada >= 1 && event.cursaTriada <= int(setup->groups.size())
        ? setup->group(event.cursaTriada).race
        : event.cursaTriada;
}

void chooseJointRace(common::Race& event, int number)
{
    if (chosenJointRace(event) == number)
        return;
    const auto groups = readLapSetup(ownLapSetup(event)).value_or(LapSetup()).groups;
    const auto first = std::ranges::find(groups, number, &LapGroup::race);
    event.cursaTriada = first == groups.end() ? number : int(first - groups.begin()) + 1;
}

LapSetupRead lleguirFitxer(const common::Race& race, const QString& path)
{
    if (const auto setup = readLapSetup(path))
        return {*setup};
    const QString presetPath = presetLapSetup(race);
    const auto preset = readLapSetup(presetPath);
    if (!preset)
        throw platform::Failure(text::lapSetupUnreadable.with(presetPath));
    if (!platform::exists(path))
        return {*preset};
    return {*preset, text::lapSetupDamaged.with(platform::nameOf(path), platform::nameOf(presetPath))};
}

void posaVoltesCategoria(
    platform::Transaction& transaction, const QString& table, const QString& categoria, const GroupStart& start)
{
    QString sql = "UPDATE " + platform::quotedName(table) + " SET nVoltes=?, ncursa=?";
    platform::Values values = {start.voltes, QString::number(start.grup)};
    if (start.offset) {
        // Stored with a single digit of hours.
        const QString offset = start.offset->text();
        sql += ", difTemps=?";
        values.push_back(offset.mid(offset.startsWith(u'0') ? 1 : 0));
    }
    sql += " WHERE categoria=?";
    values.push_back(categoria);
    if (start.numCursa) {
        sql += " AND numCursa=?";
        values.push_back(*start.numCursa);
    }
    transaction.run(sql, values);
}

void applyLapSetup(platform::Transaction& transaction, const common::Race& race, const LapSetup& setup, int firstNumber)
{
    const bool haveCommonStarts = setup.start != StartType::individual;
    clearRidersOfNoGroup(transaction, setup);
    int number = firstNumber;
    for (const LapGroup& group : setup.groups) {
        for (const GroupCategory& category : group.categories) {
            GroupStart start;
            start.voltes = qRound(group.voltes);
            start.grup = number;
            if (haveCommonStarts)
                start.offset = category.offset();
            if (race.record().repeatsCategories())
                start.numCursa = number - firstNumber + 1;
            posaVoltesCategoria(transaction, tables::riders, category.code, start);
        }
        ++number;
    }
    const auto before = readRows<Rider>(transaction, tables::riders,
        columnsNamed<Rider>({"dorsal", "copa", "categoria", "numCursa", "nVoltes", "difTemps"}));
    auto after = before;
    takeFromFirstLeg(after, EntryRules::of(race),
        columnsNamed<Rider>(haveCommonStarts ? QStringList{"nVoltes", "difTemps"} : QStringList{"nVoltes"}));
    changeRows(transaction, tables::riders, before, after);
}

QString gravasortida(
    platform::Transaction& transaction, common::Race& race, const LapSetup& setup, bool repeatedCategories)
{
    const QString path = ownLapSetup(race);
    platform::changeTogether(transaction, {platform::nameOf(path)});
    return changeRaces(transaction, race, [&](common::RegistreCursa& record) {
        putGroups(setup, record);
        record.categoriesRepetides = repeatedCategories ? "S" : "";
        platform::writeLines(path, setup.lines());
    });
}

}
