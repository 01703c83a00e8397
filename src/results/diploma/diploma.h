#pragma once
#include "common/office/installation.h"
#include "common/race/race_kind.h"
#include "printing/race/rider_columns.h"

#include <QMap>
#include <QStringList>

#include <array>

/// Diplomas: one sheet for a rider, with his name, his team and his time, over a picture if there is one.
namespace results {

/// What a diploma can say of a rider.
struct DiplomaTexts {
    QString name;
    int place = 0;
    QString club;
    QString sponsor;
    QString time;
    QStringList raceTimes = {}; ///< of a challenge or stage race, in the order of its races

    /// `Rider` is any struct that names its members as the columns of the registration list.
    template <class Rider>
    static DiplomaTexts of(const Rider& rider, const QString& time)
    {
        return of({rider.nom, rider.cognom1, rider.cognom2}, rider.clasificacio, rider.club, rider.publicitat, time);
    }

private:
    static DiplomaTexts of(
        const QStringList& names, int place, const QString& club, const QString& sponsor, const QString& time);
};

/// With the time as the lists have it. Where a team has one row, its diploma names all its riders; `field` holds them.
template <class Rider, class Riders>
DiplomaTexts diplomaOf(common::RaceKind kind, const Riders& field, const Rider& rider)
{
    DiplomaTexts texts = DiplomaTexts::of(rider, rider.tempsTotal);
    if (!texts.time.isEmpty())
        texts.time += printing::fractionOf(kind, rider.centesimesTotals);
    if (common::rules::oneRowForATeam.holdsFor(kind)) {
        QMap<QString, QStringList> surnames; // by leg
        for (const Rider& member : field)
            if (member.dorsal == rider.dorsal)
                surnames[member.copa].append(member.cognom1.trimmed());
        QStringList team;
        for (const QStringList& ofLeg : surnames)
            team += ofLeg;
        texts.name = team.join(", ");
    }
    return texts;
}

/// One of the three texts: name, team, time.
struct DiplomaField {
    QString font = "Arial";
    double size = 20; ///< points
    bool bold = true;
    bool italic = false;
    bool underlined = false;
    bool struckOut = false;
    int colour = 255; ///< red + 256 × green + 65536 × blue
    QString x = {}; ///< millimetres, as typed
    QString y = {};

    bool operator==(const DiplomaField&) const = default;
};

/// How the diplomas of a race look: "dades_Diploma.txt" in its folder keeps it from one print to the next.
struct DiplomaLayout {
    enum Field { name, team, time };

    std::array<DiplomaField, 3> fields;
    bool withPlace = true;
    bool withClub = true;
    bool withSponsor = true;
    bool withTime = true;
    bool landscape = true;
    bool withPicture = false;
    QString picture = {}; ///< a path
    int copies = 1; ///< of the last print
    bool withRaceTimes = false;

    DiplomaLayout();
    /// That of a race without diplomas when the file is missing or cut short.
    static DiplomaLayout read(const QString& raceFolder, const common::Folders& folders);
    void write(const QString& raceFolder, const DiplomaTexts& texts) const;

    QString textOf(Field field, const DiplomaTexts& texts) const;

    bool operator==(const DiplomaLayout&) const = default;
};

/// A text at its place on the sheet.
struct DiplomaLine {
    QString text;
    double x = 0; ///< millimetres from where printers begin
    double y = 0;
    const DiplomaField* look = nullptr;
    double size = 0;
};
/// The race times stand above the final time. Positions must be numbers.
std::vector<DiplomaLine> linesOf(const DiplomaLayout& layout, const DiplomaTexts& texts);

}
