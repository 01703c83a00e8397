#pragma once
#include "common/values/typed_over.h"
#include "setup/race/race_offer.h"

#include <array>
#include <vector>

/// What the operator enters in the set-up window, between the record it comes from and the
/// one it goes to.
namespace setup {

struct RaceEntries {
    /// What is chosen or typed as text, as far as the kind of race lets it count.
    common::RegistreCursa record;
    /// The same whether it counts or not: another kind of race takes it back from here.
    common::RegistreCursa chosen;

    // Typed dates and numbers, as they stand in their boxes
    QString data;
    /// Laps, kilometres of a lap, total kilometres; in a triathlon the legs.
    std::array<QString, 3> distancies;
    std::array<QString, 3> altresDistancies; ///< the legs of a race by laps, the laps of a triathlon
    QString corredorsPerSortida;
    QString foraControl; ///< percent
    QString percentUsual; ///< what stands there until something else is typed
    std::optional<QString> percentTyped; ///< which may be what another kind of race usually has
    int presesUsuals = 0; ///< how often the time is taken behind each leg of a triathlon
    QString llargadaPista; ///< metres
    QString master; ///< in which riders are looked up

    /// As the record and the files beside it have them.
    static RaceEntries of(const common::Race& race);

    Occasion occasion(const common::Race& race) const;
    /// `stored` with all that differs between these entries and those that they began with, so
    /// that what others have stored meanwhile is not lost. What was typed over their entries is refused.
    RaceEntries changesSince(
        const RaceEntries& shown, RaceEntries stored, const common::Race& race, common::TypedOver& refused) const;
    /// Category, course and classifications as they are there, with all that these bring.
    void takeChoicesOf(const RaceEntries& other, const common::Race& race);
    /// Takes over what the chosen kind of race brings with it, and takes back what the one before had switched off.
    void settle(const common::Race& race);
};

enum class Field { data, distancia1, distancia2, distancia3, corredorsPerSortida, foraControl, llargadaPista };

/// An entry that cannot be stored, and why.
struct Finding {
    Field field;
    QString message;
};
std::vector<Finding> findings(const RaceEntries& entries, const Offer& offer);

/// The highest and lowest value that a box takes.
struct Limits {
    double minimum = 0;
    double maximum = 0;
};
Limits limitsOf(Field field);

/// Which classifications the race has, and their names.
void takeClassifications(common::RegistreCursa& record, const RaceEntries& entries);

/// Laps and kilometres, as far as the kind of race counts them.
void storeWay(common::RegistreCursa& record, const common::Grup& typed, const Offer& offer);

/// Puts the entries into the race's record, which may have changed since they were read; only
/// what the set-up window is about. They have to be in order.
void gravaRegistre(common::RegistreCursa& record, const RaceEntries& entries, const Offer& offer);

/// Laps times kilometres, when both are numbers above 0.
std::optional<double> totalOfLaps(const QString& laps, const QString& kilometres);
/// Sum of the legs of a triathlon.
double totalOfLegs(const std::array<QString, 3>& legs, Distances distances);

/// Of a race that was split in two: "25 Kms, 5 voltes". What is asked for is the way of the first one. Empty where
/// there is no second, or it has the same course.
QString wayOfSecondRace(const common::RegistreCursa& record, Distances asked);

/// Whole laps of a track in a kilometre, and the metres left over.
struct LapsOfKilometre {
    int voltes = 0;
    int metres = 0;
};
std::optional<LapsOfKilometre> voltesKilometre(double trackLength);

}
