#pragma once
#include "printing/classification/classified_race.h"
#include "printing/columns.h"

#include <functional>

/// What listings of riders show.
namespace printing {

/// One rider of a classification.
struct RiderRow {
    const ClassifiedRace& race;
    const racedata::Rider& rider;
    const racedata::Rider& first; ///< of the same classification
    int number = 1; ///< from the top
    QString names; ///< where bibs are shared: of everybody who has this one

    const common::RegistreCursa& record() const { return race.record; }
};

using RiderColumns = Columns<RiderRow>;
using RiderText = std::function<QString(const RiderRow&)>;

std::vector<RiderRow> rowsOf(const ClassifiedRace& race, const std::vector<racedata::Rider>& riders);

/// Where a team has one row: each of its riders, with the team's result. Elsewhere the same riders.
std::vector<racedata::Rider> everyRiderOf(const ClassifiedRace& race, const std::vector<racedata::Rider>& rows);

/// Those outside the time limit are listed, not counted.
int classifiedIn(const std::vector<racedata::Rider>& riders);

/// A race by points in which nobody has a time, such as a track meeting. Its points stand where others have their
/// times.
bool isUntimed(const ClassifiedRace& race);
/// Over the column of times.
Title resultTitle(const ClassifiedRace& race);
/// What stands behind a time of whole seconds: "-91" where hundredths decide, "-913" in a downhill, elsewhere nothing.
QString fractionOf(common::RaceKind kind, int thousandths);
/// Characters of a time with its fraction.
int timeWidth(const ClassifiedRace& race);

namespace show {
QString place(const RiderRow& row);
QString tie(const RiderRow& row);
/// "FC" for a rider outside the time limit.
QString limitMark(const RiderRow& row);
QString bib(const RiderRow& row);
QString licence(const RiderRow& row);
QString identity(const RiderRow& row);
/// "VIDAL,Oriol"
QString name(const RiderRow& row);
/// SUB21 as SUB23 in races that count them together.
QString category(const RiderRow& row);
QString nation(const RiderRow& row);
QString sponsor(const RiderRow& row);
/// From the UCI code; "****" for one that gives no likely year.
QString birthYear(const RiderRow& row);
QString competition(const RiderRow& row);
QString names(const RiderRow& row);

/// "--:--:--" without a time.
QString timeOf(const QString& stored);
/// Or the points of an untimed race.
QString time(const RiderRow& row);
/// Behind the whole seconds of a time, in races that it decides: "-99" hundredths, in downhill races "-995"
/// thousandths.
QString fraction(const RiderRow& row);
/// "01:04:09-99"
QString timeWithFraction(const RiderRow& row);
/// "1 Vt." of who has lost more laps than the first, in place of a time that would beat those before him.
QString timeOrLaps(const RiderRow& row);
/// "25 (1 Vt.)", so that he is seen to stand behind those with fewer points.
QString pointsAndLaps(const RiderRow& row);
QString timeWithThousandths(const RiderRow& row);
/// Times of the legs of a triathlon or duathlon, a dash behind each. The last one ends with the result, which may have
/// been corrected since.
QString legs(const RiderRow& row);
QString laps(const RiderRow& row);
QString points(const RiderRow& row);
QString gap(const RiderRow& row);
QString gapUnit(const RiderRow& row);
/// In time or laps, or none because he has the first one's time. Where there is no gap at all, as for riders without a
/// time or with a better one, their own time stands in its place.
bool hasGap(const RiderRow& row);
bool isInTimeOfFirst(const RiderRow& row);
}

/// Club and sponsor as the race wants them: the sponsor alone, club and sponsor, or the club's
/// abbreviation and the sponsor. `joint` stands between them.
enum class Joint { slash, dash };
Column<RiderRow> clubColumn(const ClassifiedRace& race, int blanks, Joint joint, bool wide = false);

/// "1500,0 €"
QString money(double euros);
/// A number of points or places, whole or with its half: "12", "7,5".
QString figure(double number);
/// With a blank for the sign, as headings print distances and speeds: " 142.5".
QString signedNumber(double number);

bool inBasque(const ClassifiedRace& race);
/// A printed title; Basque reports print some in both languages.
QString printed(const ClassifiedRace& race, Title title);

}
