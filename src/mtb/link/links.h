#pragma once
#include "common/race/race.h"

#include <array>

namespace mtb {

/// The other computers that time a lap race: a second one at the line and, where the "laps" are points of the course,
/// one at each point. A full path for each race folder there; empty for no link.
struct Links {
    static constexpr int mostPoints = 4;

    /// Which link; 1 to 4 are the points.
    enum Target { secondComputer = 0, msdos = mostPoints + 1 };

    QString carpetaRemota;
    std::array<QString, mostPoints> carpetaPasIntermig;
    QString carpetaMSDOS; ///< of the old program, which takes the laps in files of its own

    /// As the race's folder keeps them. Links to points that the race has not are cut for good.
    static Links carregaConnexions(const common::Race& race);

    /// Stores it first.
    void set(const common::Race& race, int target, const QString& folder);
    /// Empty for a lap that is no point.
    QString ofPoint(int lap) const
    {
        return lap >= 1 && lap <= mostPoints ? carpetaPasIntermig[size_t(lap - 1)] : QString();
    }

    /// The files that hold them, which a race that is copied must not bring along.
    static QStringList files();

private:
    QString& folder(int target);
};

}
