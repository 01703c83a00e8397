#include "mtb/passes/naming.h"

#include "capture/reads/stored_reads.h"
#include "mtb/passes/pass_times.h"

namespace mtb {

namespace {

void takeName(DadesPas& pass, const Rider& rider)
{
    pass.Nom = nameOnPass(rider);
    // Until the next classification he has no place in a new category.
    if (pass.Categoria != rider.categoria)
        pass.ClasCat = 0;
    pass.Categoria = rider.categoria;
}

/// With a second chip, a moment before or after this one.
bool hasPassOfSameCrossing(const LapBook& book, const DadesPas& pass)
{
    for (int lap = 1; lap <= book.voltaActual(); ++lap)
        if (std::ranges::any_of(book.lap(lap), [&](const DadesPas& other) {
                return other.Dorsal == pass.Dorsal && other.counts() && isSameCrossing(seenAt(pass), other);
            }))
            return true;
    return false;
}

}

int placeOfBib(std::span<const DadesPas> passes, int dorsal)
{
    const auto found = std::ranges::find_if(
        passes, [dorsal](const DadesPas& pass) { return pass.Dorsal == dorsal && pass.counts(); });
    return found == passes.end() ? 0 : int(found - passes.begin()) + 1;
}

const DadesPas* lastPassOf(std::span<const DadesPas> passes, int dorsal)
{
    const auto found = std::find_if(
        passes.rbegin(), passes.rend(), [&](const DadesPas& pass) { return pass.Dorsal == dorsal && pass.counts(); });
    return found == passes.rend() ? nullptr : &*found;
}

QString nameOnPass(const Rider& rider)
{
    return (rider.cognom1.trimmed() + u',' + rider.nom.trimmed()).left(DadesPas::nameWidth).trimmed();
}

void namePass(DadesPas& pass, const Field& field, int lap, int earlierPlace)
{
    const Rider* rider = field.buscaCorredor(pass.Dorsal, lap);
    pass.Voltes = pass.ClasCat = 0;
    if (pass.Dorsal == 0) {
        pass.Nom.clear();
        pass.Categoria.clear();
    } else if (!rider) {
        pass.markUnregistered();
    } else if (earlierPlace > 0) {
        pass.markRepeated(earlierPlace);
    } else {
        takeName(pass, *rider);
        pass.NumCursa = rider->numCursa;
    }
}

void nameAgain(DadesPas& pass, const Field& field, int lap)
{
    using Kind = DadesPas::Kind;
    const Kind kind = pass.kind();
    if (kind == Kind::repeated || kind == Kind::emptyPlace)
        return;
    const int dorsal = kind == Kind::unknownChip ? field.bibOfChip(pass.Nom) : pass.Dorsal;
    const Rider* rider = field.buscaCorredor(dorsal, lap);
    if (!rider) {
        pass.Categoria.clear();
        pass.ClasCat = 0;
        return;
    }
    pass.Dorsal = dorsal;
    takeName(pass, *rider);
    if (kind != Kind::rider)
        pass.NumCursa = rider->numCursa;
}

void actualitzaVoltesInscrits(LapBook& book, const Field& field)
{
    if (field.riders().empty())
        return;
    std::vector<ChangedLap> changed;
    for (int lap = 1; lap <= book.voltaActual(); ++lap) {
        LapPasses passes = book.lap(lap);
        for (DadesPas& pass : passes) {
            const bool wasNobodys = pass.Dorsal == 0;
            nameAgain(pass, field, lap);
            if (wasNobodys && pass.Dorsal > 0 && hasPassOfSameCrossing(book, pass))
                pass.markRepeated();
        }
        if (passes != book.lap(lap))
            changed.push_back({lap, std::move(passes)});
    }
    book.rewrite(std::move(changed));
}

void giveReadsOfNobody(platform::Transaction& transaction, const TimedRace& timed, const Field& field)
{
    capture::giveReadsOfNobody(transaction, capture::tableOfReads(capture::CourseLine::finish, timed.number()),
        [&](const QString& chip) { return field.bibOfChip(chip); });
}

}
