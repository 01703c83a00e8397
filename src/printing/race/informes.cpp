#include "printing/race/informes.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/file_set.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "printing/kind_rules.h"
#include "printing/race/classification_blocks.h"
#include "printing/race/two_columns.h"
#include "printing/race/web_page.h"

#include <set>

namespace printing {

namespace {

void escriureLlistatDelDia(LotInformes& lot, const ClassifiedRace& race)
{
    lot.add(Report::dosColumnes,
        QStringList{u' ' + race.record.titolCursa, "", u' ' + race.titles[42], ""} + titlesOfTwoColumns(race)
            + llistatDosColumnes(race, race.riders));
}

void escriureCategories(LotInformes& lot, const ClassifiedRace& race)
{
    const int most = rules::wholeCategoriesInTheListOfTheDay.holdsFor(race.kind) ? everybody : 4;
    for (const Classification& group : race.byCategory) {
        escriureClassificacioCategoria(lot, race, group);
        lot.add(Report::dosColumnes,
            QStringList{u' ' + race.titles[163] + " : " + group.title, ""} + titlesOfTwoColumns(race)
                + llistatDosColumnes(race, group.riders, most));
    }
}

/// The second line of the last pair: a file to send, a picture for the page.
QString pictureOfThePage(const common::Folders& folders)
{
    const auto lines = platform::readLines(platform::joined(folders.programa, "correos\\direcciones.txt"));
    return lines && lines->size() >= 2 ? lines->at(lines->size() / 2 * 2 - 1).trimmed() : QString();
}

}

LotInformes informesDe(const ClassifiedRace& race)
{
    LotInformes lot;
    escriureClassificacioGeneral(lot, race);
    if (race.riders.empty() || rules::onlyGeneralClassification.holdsFor(race.kind))
        return lot;

    if (race.record.llistarRetirats)
        escriureNoClassificats(lot, race);
    if (rules::withCup.holdsFor(race.kind))
        lot.add(Report::premis, {"", u' ' + race.titles[91] + money(lot.totalPremis).rightJustified(10), ""});
    escriureLlistatDelDia(lot, race);
    escriureCategories(lot, race);
    escriureClassificacioEquips(lot, race);
    escriurePassos(lot, race);
    for (const PointsClassification& group : race.byPoints)
        escriureClassificacioPunts(lot, race, group);
    for (const Classification& group : race.marked)
        escriureClassificacioCategoria(lot, race, group);

    const QString total = u' ' + race.titles[16] + " : " + figure(lot.totalPremis) + " €";
    lot.add(Report::premis, {"", total});
    lot.add(Report::acta, {total});
    escriureClassificacioCopa(lot, race);
    escriureClassificacioEquipsEtapa(lot, race);
    escriureClassificacioEquips2(lot, race);
    return lot;
}

/// One run: what it writes and what it finds of the runs before.
class ReportRun {
public:
    ReportRun(const common::Folders& folders, PrizeList prizeList)
        : folders_(folders)
        , prizeList_(prizeList)
        , former_(InformesEscrits::read(folders).entries_)
        , picture_(pictureOfThePage(folders))
    {
        for (const QString& folder : {folders.impresio, folders.premis, pages()})
            platform::makeFolder(folder);
    }

    void add(const ClassifiedRace& race)
    {
        // Of an event's races the last one is in the files that they share.
        std::erase_if(files_, [](const auto& file) { return !file.second.entry.numbered; });
        copies_.clear();
        const LotInformes lot = informesDe(race);
        races_.insert({race.folder, race.race});
        for (int i = 0; i <= int(Report::pagina); ++i) {
            const auto report = Report(i);
            const QStringList lines = completed(report, lot, race);
            const ReportFile file = fileOf(report, race, folders_);
            const Entry entry = {race.folder, race.race, file.path, file.numbered, int(lines.size())};
            if (file.gathers)
                gathered_[file.path].push_back({entry, lines});
            else if (lines.isEmpty())
                continue;
            else if (file.mayFail)
                copies_[file.path] = lines;
            else
                files_[file.path] = {entry, lines};
        }
        for (const ReportText& text : race.texts)
            files_[text.path] = {{race.folder, race.race, text.path, false, int(text.lines.size())}, text.lines};
    }

    QStringList putInPlace()
    {
        platform::FileSet set;
        std::vector<Entry> entries;
        for (const auto& [path, part] : files_) {
            set.add(path, part.lines);
            entries.push_back(part.entry);
        }
        for (auto& [path, parts] : gathered_) {
            QStringList lines;
            for (const Part& part : joinedWithFormer(path, std::move(parts))) {
                lines += part.lines;
                entries.push_back(part.entry);
            }
            if (lines.isEmpty())
                set.remove(path);
            else
                set.add(path, lines);
        }
        for (const Entry& entry : former_) {
            if (files_.contains(entry.path) || gathered_.contains(entry.path))
                continue;
            if (staysThere(entry))
                entries.push_back(entry);
            else if (isOfThisRun(entry) || liesWithTheReports(entry.path))
                set.remove(entry.path);
        }
        // An export that is made on demand would still show the former results.
        set.remove(platform::joined(folders_.impresio, "Clasificacion_General_Format_UCI.txt"));
        set.add(listOf(folders_), linesOf(entries));
        set.putInPlace();

        QStringList remarks;
        for (const auto& [path, lines] : copies_)
            try {
                platform::writeLines(path, lines);
            } catch (const platform::Failure& failure) {
                remarks.append(failure.message());
            }
        return remarks;
    }

    static QString listOf(const common::Folders& folders) { return platform::joined(folders.impresio, "informes.dat"); }

private:
    using Entry = InformesEscrits::Entry;
    struct Part {
        Entry entry;
        QStringList lines;
    };

    /// With what stands around the classifications.
    QStringList completed(Report report, const LotInformes& lot, const ClassifiedRace& race) const
    {
        const QStringList& lines = lot.lines(report);
        if (report == Report::generalCursa)
            return lot.lines(Report::general);
        if (report == Report::uciCursa)
            return lot.lines(Report::uci);
        if (report == Report::pagina && !lines.isEmpty())
            return pageHeading(race.record.titolCursa) + pageBody(picture_) + lines + QStringList{"</tr>"};
        if (report == Report::acta && !lines.isEmpty())
            if (const auto remarks = platform::readLines(platform::joined(race.folder, files::officialRemarks)))
                return lines + QStringList{"", ""} + *remarks;
        return lines;
    }

    bool isOfThisRun(const Entry& entry) const { return races_.contains({entry.raceFolder, entry.race}); }

    bool isOfThisEvent(const Entry& entry) const
    {
        return std::any_of(
            races_.begin(), races_.end(), [&](const auto& race) { return race.first == entry.raceFolder; });
    }

    bool staysThere(const Entry& entry) const { return entry.numbered && isOfThisEvent(entry) && !isOfThisRun(entry); }

    /// Others lie with their race, where series read them.
    bool liesWithTheReports(const QString& path) const
    {
        const QString folder = platform::folderOf(path);
        return folder == folders_.impresio || folder == pages();
    }

    QString pages() const { return platform::joined(folders_.programa, "correos"); }

    /// The lines of other races stay, those of this run take the place of their old ones.
    std::vector<Part> joinedWithFormer(const QString& path, std::vector<Part> fresh) const
    {
        std::vector<Part> all;
        const QStringList old = platform::readLines(path).value_or(QStringList());
        int at = 0;
        for (const Entry& entry : former_) {
            if (entry.path != path)
                continue;
            const QStringList lines = old.mid(at, entry.lines);
            at += entry.lines;
            const auto replaced = std::find_if(fresh.begin(), fresh.end(), [&](const Part& part) {
                return part.entry.raceFolder == entry.raceFolder && part.entry.race == entry.race;
            });
            if (replaced != fresh.end()) {
                all.push_back(std::move(*replaced));
                fresh.erase(replaced);
            } else if (isOfThisEvent(entry) ? !isOfThisRun(entry) : goesOn(path)) {
                all.push_back({entry, lines});
            }
        }
        std::stable_sort(
            fresh.begin(), fresh.end(), [](const Part& a, const Part& b) { return a.entry.race < b.entry.race; });
        std::move(fresh.begin(), fresh.end(), std::back_inserter(all));
        return all;
    }

    bool goesOn(const QString& path) const
    {
        return prizeList_ == PrizeList::goesOn && platform::folderOf(path) == folders_.premis;
    }

    static QStringList linesOf(const std::vector<Entry>& entries)
    {
        QStringList lines;
        for (const Entry& entry : entries)
            lines.append(QStringList{platform::quotedItem(entry.raceFolder), QString::number(entry.race),
                platform::quotedItem(entry.path), QString::number(entry.numbered), QString::number(entry.lines)}
                             .join(u','));
        return lines;
    }

    const common::Folders& folders_;
    PrizeList prizeList_;
    std::vector<Entry> former_;
    QString picture_;
    std::set<std::pair<QString, int>> races_;
    std::map<QString, Part> files_;
    std::map<QString, std::vector<Part>> gathered_;
    std::map<QString, QStringList> copies_;
};

QStringList escriureInformes(
    const std::vector<ClassifiedRace>& races, const common::Folders& folders, PrizeList prizeList)
{
    ReportRun run(folders, prizeList);
    for (const ClassifiedRace& race : races)
        run.add(race);
    return run.putInPlace();
}

InformesEscrits InformesEscrits::read(const common::Folders& folders)
{
    InformesEscrits written;
    const platform::Items items(platform::readItems(ReportRun::listOf(folders)).value_or(QStringList()));
    for (int at = 0; at + 4 < items.count(); at += 5)
        written.entries_.push_back({items.text(at), items.number(at + 1), items.text(at + 2), items.number(at + 3) != 0,
            items.number(at + 4)});
    return written;
}

bool InformesEscrits::has(const ClassifiedRace& race, const QString& path) const
{
    return std::any_of(entries_.begin(), entries_.end(), [&](const Entry& entry) {
        return entry.raceFolder == race.folder && entry.race == race.race
            && entry.path.compare(path, Qt::CaseInsensitive) == 0;
    });
}

}
