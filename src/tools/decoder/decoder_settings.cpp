#include "tools/decoder/decoder_settings.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/machine/serial_line.h"
#include "platform/text/numbers.h"

namespace tools {

namespace {

constexpr auto linkFile = "xipsAMB\\direccion_IP.txt";
constexpr auto raceFile = "xipsAMB\\dadesCursa.txt";
constexpr auto correctionFile = "xipsAMB\\microsegons.txt";

QStringList linesOf(const QString& programFolder, const char* file)
{
    return platform::linesIn(platform::joined(programFolder, file));
}

void store(const QString& programFolder, const char* file, const QStringList& lines)
{
    const QString path = platform::joined(programFolder, file);
    platform::makeFolder(platform::folderOf(path));
    platform::writeLines(path, lines);
}

}

LinkSettings LinkSettings::read(const QString& programFolder)
{
    const QStringList lines = linesOf(programFolder, linkFile);
    QString serialPort = lines.value(2).trimmed();
    if (const auto number = platform::parseWhole(serialPort))
        serialPort = *number > 0 ? platform::comPort(*number) : QString();
    return {lines.value(0), lines.value(1).trimmed(), serialPort};
}

void LinkSettings::write(const QString& programFolder) const
{
    const bool isNumbered = serialPort.isEmpty() || (serialPort.size() == 4 && serialPort.startsWith("COM"));
    store(programFolder, linkFile,
        {address, port, isNumbered ? platform::numberLine(serialPort.right(1).toInt()) : serialPort});
}

ChosenRace ChosenRace::read(const QString& programFolder)
{
    const QStringList lines = linesOf(programFolder, raceFile);
    return {lines.value(0).trimmed(), lines.value(1).trimmed()};
}

double carregaCorreccio(const QString& programFolder)
{
    if (!platform::exists(platform::joined(programFolder, correctionFile)))
        store(programFolder, correctionFile, {QString()});
    return platform::parseDecimal(linesOf(programFolder, correctionFile).value(0).trimmed()).value_or(0);
}

void storeCorrection(const QString& programFolder, double microseconds)
{
    store(programFolder, correctionFile, {(microseconds < 0 ? "" : " ") + QString::number(microseconds, 'f', 0) + ' '});
}

}
