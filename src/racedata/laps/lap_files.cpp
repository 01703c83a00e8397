#include "racedata/laps/lap_files.h"

#include "platform/files/paths.h"
#include "platform/text/numbers.h"

namespace racedata {

namespace {

using P = DadesPas;
constexpr int passLength = 60;
const std::vector<platform::Field<P>> passFields = {
    {"Posicio", 0, 2, &P::Posicio},
    {"Dorsal", 2, 2, &P::Dorsal},
    {"Nom", 4, P::nameWidth, &P::Nom},
    {"Categoria", 29, 5, &P::Categoria},
    {"Temps", 34, 8, &P::Temps},
    {"Centesimes", 42, 2, &P::Centesimes},
    {"DifPrimer", 44, 5, &P::DifPrimer},
    {"Reserva", 49, 5, &P::Reserva},
    {"Voltes", 54, 2, &P::Voltes},
    {"ClasCat", 56, 2, &P::ClasCat},
    {"NumCursa", 58, 2, &P::NumCursa},
};

constexpr QStringView unregisteredMark = u"NO INSCRITO";
constexpr QStringView repeatedMark = u"ENTRADO";

QString threeDigits(int lap)
{
    return QString::number(lap).rightJustified(3, u'0').right(3);
}

}

bool DadesPas::isRepeated() const
{
    return Nom.startsWith(repeatedMark);
}

DadesPas::Kind DadesPas::kind() const
{
    if (isRepeated())
        return Kind::repeated;
    if (Nom.startsWith(unregisteredMark))
        return Kind::unregistered;
    if (Dorsal > 0)
        return Kind::rider;
    return Nom.isEmpty() ? Kind::emptyPlace : Kind::unknownChip;
}

std::optional<common::RaceTime> DadesPas::time() const
{
    return Temps.isEmpty() ? std::nullopt : common::RaceTime::stored(Temps, Centesimes);
}

void DadesPas::setTime(std::optional<common::RaceTime> time, bool withThousandths)
{
    Temps = time ? time->text() : QString();
    Centesimes = time && withThousandths ? time->fraction() : 0;
}

void DadesPas::markUnregistered()
{
    Nom = unregisteredMark.toString();
    Categoria.clear();
}

void DadesPas::markRepeated(int firstPlace)
{
    Nom = repeatedMark.toString();
    if (firstPlace > 0)
        Nom += " lugar " + QString::number(firstPlace);
    Categoria.clear();
}

PassedInLaps PassedInLaps::of(const QString& folder)
{
    PassedInLaps passed;
    for (const QString& file : platform::fileNames(folder, "???volta*.vts"))
        for (const P& pass : platform::RecordFile<P>(platform::joined(folder, file), passLength, passFields).read())
            if (pass.counts())
                passed.bibs.insert(pass.Dorsal);
            else if (pass.kind() == P::Kind::unknownChip)
                passed.chips.insert(pass.Nom);
    return passed;
}

std::set<int> bibsWithLaps(const QString& folder)
{
    return PassedInLaps::of(folder).bibs;
}

LapFiles::LapFiles(QString folder, int races, int race)
    : folder_(std::move(folder))
    , race_(race <= races  ? std::max(race, 1)
              : races == 2 ? 2
                           : 1)
{
}

QString LapFiles::file(const QString& stem, const QString& ending) const
{
    return platform::joined(folder_, stem + (race_ > 1 ? QString::number(race_) : QString()) + ending);
}

QString LapFiles::calculaFitxerVolta(int lap) const
{
    return file(threeDigits(lap) + "volta", ".vts");
}

platform::RecordFile<DadesPas> LapFiles::lap(int lap) const
{
    return {calculaFitxerVolta(lap), passLength, passFields};
}

std::map<int, common::RaceTime> LapFiles::lastPasses() const
{
    std::map<int, common::RaceTime> last;
    for (int number = 1; number <= lapInWork(); ++number)
        for (const DadesPas& pass : read(number))
            if (const auto time = pass.time(); time && pass.counts())
                last[pass.Dorsal] = std::max(last[pass.Dorsal], *time);
    return last;
}

int LapFiles::lapInWork() const
{
    return std::max(1, platform::Items(platform::readItems(numberOfLap()).value_or(QStringList())).number(0));
}

void LapFiles::storeLapInWork(int lap) const
{
    platform::writeBytes(numberOfLap(), bytesOfLapInWork(lap));
}

QByteArray LapFiles::bytesOfLapInWork(int lap)
{
    return platform::bytesOf({platform::numberLine(lap)});
}

QString LapFiles::numberOfLap() const
{
    return file("nVoltes", ".vts");
}

QStringList LapFiles::whole() const
{
    QStringList files = {clock(), formerStarts(), numberOfLap(), corrected().path()};
    for (int lap = 1; lap <= lapInWork() + 1; ++lap)
        files.append(calculaFitxerVolta(lap));
    return files;
}

QString LapFiles::clock() const
{
    return file("RAVOD", ".dat");
}

QString LapFiles::formerStarts() const
{
    return file("iniciRavod", ".txt");
}

platform::RecordFile<DadesPas> LapFiles::corrected() const
{
    return {file("corregits", ".vts"), passLength, passFields};
}

platform::RecordFile<DadesPas> LapFiles::seenAtPoint(int lap) const
{
    return {file(threeDigits(lap) + "punt", ".vts"), passLength, passFields};
}

QString LapFiles::startsAtPoint(int lap) const
{
    return file(threeDigits(lap) + "punt", ".dat");
}

QString LapFiles::changeUnderWay() const
{
    return file("canvi", ".vts");
}

QString LapFiles::safetyCopy(int lap, const QString& tag) const
{
    return file(threeDigits(lap) + "Seguro " + tag + " volta", ".vts");
}

QString LapFiles::replacedLap(int lap) const
{
    return file(threeDigits(lap) + "volta", ".BAK");
}

QString LapFiles::textList(int lap) const
{
    return file(threeDigits(lap) + "volta", ".txt");
}

}
