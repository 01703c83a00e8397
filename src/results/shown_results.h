#pragma once
#include "results/event_results.h"
#include "results/reports/result_reports.h"

namespace results {

/// What the classification window shows of a classified event: one race, and of it one list or
/// some categories ranked among themselves. It also makes the reports of what is shown.
class ShownResults {
public:
    /// Begins with the given list, or with the first one that the race holds.
    ShownResults(
        const common::Race& event, std::shared_ptr<const EventResults> results, int number, const ResultList& list);

    const EventResults& results() const { return *results_; }
    const printing::ClassifiedRace& race() const { return race_; }
    const ResultList& list() const { return *list_; }
    bool isOfTeams() const { return list_->kind == ResultKind::teams || list_->kind == ResultKind::secondTeams; }
    /// Empty while all categories are shown.
    const setup::CategoryEntry& selection() const { return selection_; }
    /// 1 or 2 while only the riders marked for that classification are shown, else 0.
    int marks() const { return marks_; }
    bool isWhole() const { return selection_.categories.isEmpty() && marks_ == 0; }
    QString title(platform::Language language = platform::language()) const;

    const std::vector<racedata::Rider>& riders() const { return riders_; }
    const std::vector<racedata::Team>& teams() const;

    /// That of the withdrawn goes on with the categories that are shown.
    void show(const ResultList& list);
    /// Some categories of the general; the marks still hold. Gives those that ride in another race of the event:
    /// "SUB21 (Cursa 2)".
    QStringList show(const setup::CategoryEntry& selection);
    /// Of the categories that are shown, or of all, the riders with these `marks()`; 0 for everybody.
    void showMarked(int marks);

    /// Categories that ride in several races of the event, once for each of them.
    setup::CategorySelection dividedByRaces(const setup::CategorySelection& selection) const;
    /// The race in which these categories ride, or somebody with this bib: the one that is shown, if it has any.
    int raceOf(const common::CategorySet& categories) const;
    int raceOf(int dorsal) const;

    /// Entered, classified, withdrawn, outside the limit, distance, average speed.
    QStringList figures() const;
    double km() const;

    /// Whether the report prints an average speed over a distance that the operator gives.
    bool asksForDistance(const ReportEntry& entry) const;
    /// Throws a Failure for a report that the classification has not written for this race.
    printing::Listing listing(const ReportEntry& entry, double km) const;

private:
    int raceWith(const std::function<bool(const printing::ClassifiedRace&)>& has) const;
    void rank(const common::CategorySet& categories, int marks);
    QString selectionName() const;
    QStringList linesOf(const ReportEntry& entry, double km) const;
    QStringList linesOnScreen(double km, bool withLicences) const;

    const common::Race& event_;
    std::shared_ptr<const EventResults> results_;
    const printing::ClassifiedRace& race_;
    const ResultList* list_;
    setup::CategoryEntry selection_;
    int marks_ = 0;
    std::vector<racedata::Rider> riders_;
};

}
