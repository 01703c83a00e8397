#include "shell/race_picture.h"

#include <optional>
#include <vector>

namespace shell {

namespace {

using common::RaceKind;
using T = common::RaceType;
using C = common::RaceCategory;

/// What is left out fits every race.
struct Line {
    const char* picture;
    std::vector<C> categories = {};
    std::vector<T> types = {};
    std::optional<bool> circuit = {};

    bool fits(const RaceKind& kind) const
    {
        return holds(categories, kind.category) && holds(types, kind.type)
            && circuit.value_or(kind.circuit) == kind.circuit;
    }

private:
    template <class Word>
    static bool holds(const std::vector<Word>& words, Word word)
    {
        return words.empty() || std::find(words.begin(), words.end(), word) != words.end();
    }
};

/// The first line that fits decides.
const std::vector<Line>& lines()
{
    static const std::vector<Line> all = {
        {"btt cri.jpg", {C::mountainBike}, {T::contrarrellotgeIndividual}},
        {"team relay.jpg", {C::mountainBike}, {T::teamRelay}},
        {"BTT.jpg", {C::mountainBike}},
        {"pista.jpg", {C::pista}},
        {"atletisme cri.jpg", {C::atletisme}, {T::contrarrellotgeIndividual, T::contrarrellotgeGrups, T::skySpeed}},
        {"atletisme.jpg", {C::atletisme}},
        {"triatlon.jpg", {C::triatlo}},
        {"Duatlon.jpg", {C::duatlo}},
        {"BTT kidscup.jpg", {C::kidsCup}},
        {"ciclo cros.jpg", {C::cicloCross}},
        {"descenso.jpg", {C::descens}, {T::contrarrellotgeIndividual}},
        {"carretera cri.jpg", {}, {T::contrarrellotgeIndividual}},
        {"cre.jpg", {}, {T::contrarrellotgeEquips}},
        {"eliminacio.jpg", {}, {T::eliminacio}},
        {"ciclo cros.jpg", {}, {T::cicloCross}},
        {"team relay.jpg", {}, {T::teamRelay}},
        {"descenso.jpg", {C::descens}, {}, false},
        {"carretera.jpg", {}, {}, false},
        {"escuelas.jpg", {C::infantils, C::escoles}},
        {"circuito.jpg"},
    };
    return all;
}

}

QString racePicture(const RaceKind& kind)
{
    const auto line = std::find_if(lines().begin(), lines().end(), [&](const Line& l) { return l.fits(kind); });
    return line->picture;
}

}
