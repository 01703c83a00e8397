#pragma once
#include "mtb/classification/classification.h"
#include "mtb/reports/classification_report.h"
#include "mtb/reports/lap_times.h"
#include "printing/listing.h"

namespace mtb {

/// The seven reports of the lap console, each with its file and the type that it needs to fit the sheet. In a relay,
/// whatever lists lap times also stores the legs with the teams, for the screens.
class LapListings {
public:
    LapListings(const LapRace& race, const Classification& classification);

    printing::Listing passesOf(int lap) const;
    printing::Listing withdrawn() const;

    // Of the list that the console shows
    printing::Listing lapTimesShown() const;
    printing::Listing classificationShown(const ClassificationRequest& request) const;

    // Of each entry of the race's selection of categories that rides in this race; of a relay its lap times instead.
    // The second selection stands in for the usual one where the race has it.
    enum class Selection { usual, second };
    printing::Listing podiums(Selection selection, int places) const;
    printing::Listing classifications(Selection selection) const;
    printing::Listing lapTimes(Selection selection, LapTimes mode) const;
    /// All riders whom these are about.
    View listed(Selection selection) const;
    /// Who is classified and stands in none of these; empty when they have everybody.
    QString remarkOnUnlisted(Selection selection, platform::Language language) const;

private:
    using Block = std::function<QStringList(const Standings&, const QString& heading)>;
    Standings listShown() const;
    QStringList escriuClassificacionsGrups(Selection selection, const QStringList& subtitle, const Block& block) const;
    QStringList lapTimesOf(const Standings& standings, LapTimes mode) const;
    QStringList relayTimes(LapTimes mode) const;
    /// The names of the lists are in the language of the sheets too.
    QString said(const platform::Text& text) const { return text.in(subject_.language).trimmed(); }
    QString withGroup(const QString& name) const;
    QString withSelection(const QString& name, Selection selection) const;
    QStringList nameOfRace(const QString& before) const;
    QStringList dateOrRace() const;
    printing::Listing listing(
        const QString& name, const QString& file, const QStringList& lines, const printing::ReportLook& look) const;

    const LapRace& race_;
    const Classification& classification_;
    printing::ReportSubject subject_;
    LapPaper paper_;
};

/// "Podi de tres corredors", for three to five places.
const platform::Text& nameOfPodium(int places);

/// Keeps the lap times of a relay in the print folder up to date, where the screens read them.
void publishRelayTimes(const LapRace& race, const Classification& classification);

}
