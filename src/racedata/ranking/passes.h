#pragma once
#include "common/race/registre_cursa.h"
#include "common/values/scales.h"
#include "platform/text/text.h"
#include "racedata/ranking/special.h"

#include <optional>
#include <set>
#include <vector>

/// Passes on the way: which ones a race has, the files with the order in which the first
/// riders crossed, and the points that they bring.
namespace racedata {

/// A pass as the race's settings describe it.
struct RacePass {
    Special kind = Special::muntanya;
    int number = 0; ///< within its kind, from 1
    QString name;
    QString climb; ///< mountain only: "FC", "1ª" ... "4ª"
    common::PointsScale scale;
    bool givesBonus = false; ///< seconds, in a stage race
    QString title; ///< "Pas de muntanya 3ª :  Coll", as its file and the reports begin

    /// "MV2 -  Puigdaura.pas", in the race's folder.
    QString fileName() const;
};

/// The same for a sheet in this language, whoever entered the order there.
QString titleOf(const RacePass& pass, const common::RegistreCursa& record, platform::Language language);

/// What the race's record holds of a classification that is won at passes.
struct PassFields {
    Special kind;
    QString common::RegistreCursa::*held; ///< "S" or blank
    QString common::RegistreCursa::*passes;
    QString common::RegistreCursa::*scale; ///< of the mountain: by the climb
    QString common::RegistreCursa::*bonuses; ///< a letter for each pass; none for kinds that never give seconds
};
inline constexpr std::array<PassFields, 5> passFields = [] {
    using R = common::RegistreCursa;
    return std::array<PassFields, 5>{{
        {Special::muntanya, &R::clasMuntanya, &R::passosMuntanya, nullptr, &R::fitxersMuntanya},
        {Special::metesVolants, &R::clasMetesVolants, &R::metesVolants, &R::puntsMetesVolants, &R::fitxersMetesVolants},
        {Special::esprintsEspecials, &R::clasSprintsEspecials, &R::sprintsEspecials, &R::puntsSprintsEspecials,
            &R::fitxersSprintsEspecials},
        {Special::interVolta, &R::clasInterVolta, &R::passosInterVolta, &R::puntsMetesVolants, nullptr},
        {Special::especial, &R::clasEspecial, &R::passosClasEspecial, &R::puntsMetesVolants, nullptr},
    }};
}();

/// Whether the race holds this classification.
bool isHeld(const common::RegistreCursa& record, Special kind);

/// In the order of the race. Inter-lap and special passes score as intermediate sprints; a
/// climb without a category scores as the climb before it.
std::vector<RacePass> passesOf(const common::RegistreCursa& record, Special kind);

/// The order at one pass, as the officials entered it.
struct PassOrder {
    struct Place {
        QString dorsal; ///< as typed; empty for a place that nobody took
        int points = 0;
        bool operator==(const Place&) const = default;
    };
    QString title; ///< "Meta volant de :  Puigdaura"
    std::vector<Place> places;
    int race = 0; ///< whose pass it is, where several races of the event use the same bibs; else 0

    /// Nothing as long as the pass was not entered, and of a file that is cut short.
    static std::optional<PassOrder> read(const QString& path);
    void write(const QString& path) const;
    /// Somebody who writes such a file by hand may name a rider twice: he counts at his better place, the other one is
    /// nobody's. Who they were.
    std::set<int> takeOutRepeated();
    bool operator==(const PassOrder&) const = default;
};

/// The order at a pass of the race in this folder, without places that its scale no longer has: a climb may have become
/// an easier one. Their riders wait in the file until it has them again.
std::optional<PassOrder> orderAt(const RacePass& pass, const QString& folder);

/// Who wears the bib of this place. Of riders of several races it means those whose pass it is.
std::vector<Rider*> ridersAt(const PassOrder& order, const PassOrder::Place& place, std::vector<Rider>& riders,
    const common::RegistreCursa& event);

/// Before the passes of a classification are added: no points, no places, no last pass.
void esborraPuntsPasos(std::vector<Rider>& riders, const PassColumns& columns);

/// Adds what a pass gave to its riders. `countedPlaces` is how many places the counters
/// know, 0 to 3; in the mountains only first places count, by the category of the climb.
void calculaPuntsPasos(std::vector<Rider>& riders, const RacePass& pass, const PassOrder& order, int countedPlaces,
    const common::RegistreCursa& event = {});

/// The same for all passes of a classification, from the files in the race's folder.
void calculaPuntsPasos(
    std::vector<Rider>& riders, const common::RegistreCursa& record, Special kind, const QString& folder);

}
