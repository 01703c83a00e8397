#include "setup/ties/team_groups.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "setup/texts.h"

namespace setup {

namespace {

constexpr auto ending = ".MBT";
const QStringList pointsWords = {"", "Scr", "Cat"};

/// The lines of a file one after the other; numbers as their readers have always taken them.
class Lines {
public:
    explicit Lines(QStringList lines)
        : lines_(std::move(lines))
    {
    }
    QString text() { return lines_.value(next_++).trimmed(); }
    int number() { return int(platform::leadingNumber(text())); }

private:
    QStringList lines_;
    qsizetype next_ = 0;
};

std::vector<TeamGroups::Group> readGroups(Lines& lines, int count)
{
    std::vector<TeamGroups::Group> groups;
    for (int i = 0; i < count; ++i) {
        TeamGroups::Group group;
        group.points = TeamGroups::Points(std::max(qsizetype(0), pointsWords.indexOf(lines.text())));
        group.divisor = std::max(1, lines.number());
        group.corredors = lines.number();
        group.categories = common::CategorySet::parse(lines.text());
        groups.push_back(group);
    }
    return groups;
}

void addGroups(QStringList& lines, const std::vector<TeamGroups::Group>& groups)
{
    for (const TeamGroups::Group& group : groups)
        lines << pointsWords[int(group.points)] << platform::numberLine(group.divisor)
              << platform::numberLine(group.corredors) << group.categories.fileText();
}

}

std::optional<TeamGroups> TeamGroups::read(const QString& path)
{
    auto content = platform::readLines(path);
    if (!content)
        return {};
    Lines lines(std::move(*content));
    const bool two = lines.number() == 2;
    const int first = lines.number();
    const int second = lines.number();
    if (first < 0 || second < 0 || first > mostGroups || second > mostGroups || first + second > mostGroups)
        throw platform::Failure(text::tooManyTeamGroups.with(path, mostGroups));

    TeamGroups result;
    Classification other;
    result.primera.grups = readGroups(lines, first);
    other.grups = readGroups(lines, second);
    result.primera.minimInscrits = lines.number();
    result.nom = lines.text();
    result.mode = lines.text();
    result.primera.puntuen = lines.number();
    result.perPuntometre = lines.text() == "Punto";
    other.minimInscrits = lines.number();
    other.puntuen = lines.number();
    if (two)
        result.segona = other;
    return result;
}

void TeamGroups::write(const QString& path) const
{
    const Classification other = segona.value_or(Classification{{}, 0, 0});
    QStringList lines = {platform::numberLine(segona ? 2 : 1), platform::numberLine(int(primera.grups.size())),
        platform::numberLine(int(other.grups.size()))};
    addGroups(lines, primera.grups);
    addGroups(lines, other.grups);
    lines << platform::numberLine(primera.minimInscrits) << nom << mode << platform::numberLine(primera.puntuen)
          << (perPuntometre ? "Punto" : "Chall") << platform::numberLine(other.minimInscrits)
          << platform::numberLine(other.puntuen);
    platform::writeLines(path, lines);
}

QString teamGroupsFile(const common::Race& race)
{
    const bool shared = race.record().isChallenge();
    return platform::joined(shared ? race.folderAround() : race.folder(), teamGroupsName);
}

QString teamGroupsMode(const common::RegistreCursa& record, common::TeamRule rule)
{
    if (record.isStageRace())
        return {};
    if (rule == common::TeamRule::groupsByTime)
        return "temps";
    if (rule != common::TeamRule::groupsByPoints)
        return {};
    return record.isChallenge() ? "Chall" : "Cursa";
}

QStringList savedTeamGroups(const common::Installation& installation)
{
    QStringList names;
    for (const QString& file : platform::fileNames(installation.folders().btt, QString("*") + ending))
        names.append(file.chopped(4));
    return names;
}

QString savedTeamGroupsFile(const common::Installation& installation, const QString& name)
{
    return platform::joined(installation.folders().btt, name + ending);
}

}
