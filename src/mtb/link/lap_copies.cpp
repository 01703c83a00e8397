#include "mtb/link/lap_copies.h"

#include "common/race/linked_race.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"

namespace mtb {

LapPasses wholeLap(const racedata::LapFiles& files, int lap, const QString& folder)
{
    const auto file = files.lap(lap);
    const QByteArray bytes = common::bytesThere(folder, platform::nameOf(files.calculaFitxerVolta(lap)));
    LapPasses passes = file.decoded(bytes);
    if (passes.empty() || file.encoded(passes).size() != bytes.size())
        throw platform::Failure(text::lapThereIsNotWhole.with(lap, folder));
    return passes;
}

void writeForMsdos(const QString& folder, int lap, const LapPasses& passes)
{
    using P = DadesPas;
    constexpr int length = 41;
    static const std::vector<platform::Field<P>> fields = {
        {"Posicio", 0, 2, &P::Posicio},
        {"Dorsal", 2, 2, &P::Dorsal},
        {"Nom", 16, 11, &P::Nom},
        {"Categoria", 27, 5, &P::Categoria},
        {"Temps", 32, 8, &P::Temps},
    };
    common::demandReachable(folder);
    const QString name = QString("ARRCRO%1.ARC").arg(lap % 100, 2, 10, QChar(u'0'));
    platform::RecordFile<P>(platform::joined(folder, name), length, fields).rewrite(passes);
}

}
