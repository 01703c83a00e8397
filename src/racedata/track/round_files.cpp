#include "racedata/track/round_files.h"

#include "common/values/times.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/texts.h"

namespace racedata {

namespace {

/// One file of a round, as lines that may hold bibs.
class RoundFile {
public:
    RoundFile(const QString& path, const QString& event)
        : lines(platform::linesIn(path))
    {
        const QString round = platform::nameOf(path).mid(roundsOf(event).size()).section(u'.', 0, 0);
        const bool isOfMatches = round.endsWith(u'A') || round.endsWith(u'F');
        const Discipline::Name discipline = disciplineOf(event).name;
        if (round.endsWith(bibsOfMatches)) {
            form_ = Form::bibs;
            ticks_ = platform::linesIn(QString(path).remove(bibsOfMatches));
        } else if (discipline == Discipline::Name::keirin || !isOfMatches) { // a keirin rides heats to the end
            form_ = Form::heats;
        } else {
            form_ = discipline == Discipline::Name::pursuit ? Form::pursuit : Form::ticks;
        }
    }

    /// 0 for nobody, and in a line that holds something else.
    int bibIn(qsizetype line) const
    {
        const bool isBib = form_ == Form::bibs || (form_ == Form::pursuit && line % linesOfPursuer == 0)
            || (form_ == Form::heats && line >= linesOfState && (line - linesOfState) % linesOfHeatRider != 1);
        return isBib ? platform::parseWhole(lines[line]).value_or(0) : 0;
    }

    /// Whether the bib in this line stands for a race that was ridden.
    bool isResult(qsizetype line) const
    {
        if (form_ == Form::bibs)
            return !ticks_.value(line / 2).remove(u'0').trimmed().isEmpty();
        if (form_ == Form::pursuit)
            return common::RaceTime::parse(lines.value(line + 2).trimmed()) || lines.value(line + 3).trimmed() == u'1';
        return (line - linesOfState) % linesOfHeatRider == 2;
    }

    QStringList lines;

private:
    enum class Form { heats, pursuit, ticks, bibs };
    Form form_;
    QStringList ticks_;
};

}

QStringList filesOfRounds(const QString& folder, const QString& event)
{
    return platform::fileNames(folder, roundsOf(event) + "*.txt");
}

std::set<int> bibsInRiddenRounds(const QString& folder, const QString& event)
{
    std::set<int> bibs;
    for (const QString& name : filesOfRounds(folder, event)) {
        const RoundFile file(platform::joined(folder, name), event);
        for (qsizetype line = 0; line < file.lines.size(); ++line)
            if (const int bib = file.bibIn(line); bib > 0 && file.isResult(line))
                bibs.insert(bib);
    }
    return bibs;
}

void removeTournament(platform::Transaction& riders, const QString& event)
{
    const QString folder = platform::folderOf(riders.database().path());
    platform::removeTogether(
        riders, filesOfRounds(folder, event) + platform::fileNames(folder, tournamentStateOf(event)));
}

void moveRounds(platform::Transaction& riders, const QString& event, const BibMoves& moves)
{
    const QString folder = platform::folderOf(riders.database().path());
    for (const QString& name : filesOfRounds(folder, event)) {
        const QString path = platform::joined(folder, name);
        RoundFile file(path, event);
        const QStringList stored = file.lines;
        for (qsizetype line = 0; line < stored.size(); ++line) {
            const int bib = file.bibIn(line);
            const auto now = moves.bibNow(bib);
            if (now == bib)
                continue;
            if (now == 0)
                throw platform::Failure(text::bibStandsInRounds.with(bib));
            if (!now && file.isResult(line))
                throw platform::Failure(text::hasRiddenRounds.with(bib, event));
            file.lines[line] = QString::number(now.value_or(0));
        }
        if (file.lines == stored)
            continue;
        platform::changeTogether(riders, {name});
        platform::writeLines(path, file.lines);
    }
}

}
