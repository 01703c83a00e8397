#include "capture/reads/timing_systems.h"

#include "capture/decoder/decoder_records.h"
#include "capture/texts.h"
#include "platform/text/numbers.h"

namespace capture {

using common::RaceTime;

namespace {

enum class Hours { given, maybeLeftOut };

/// The systems part the seconds from their fraction with ":", "." or ",". It may be tenths, hundredths or more. Some
/// leave the hours out while there are none, as in "5:10.25".
std::optional<RaceTime> timeIn(QString text, Hours hours = Hours::given)
{
    if (text.count(u':') == 1) {
        if (hours == Hours::given)
            return {};
        text = "0:" + text.trimmed();
    }
    QStringList parts = text.trimmed().replace(u'.', u':').replace(u',', u':').split(u':');
    if (parts.size() == 4)
        parts[3] = parts[3].leftJustified(3, u'0', true);
    return RaceTime::parse(parts.join(u':'));
}

int bibIn(const QString& text)
{
    constexpr double highest = 99'999;
    const double number = platform::leadingNumber(text);
    return number > 0 && number <= highest ? int(number) : 0;
}

/// Names the bib, or leaves the code to be looked up.
ChipRead codedRead(const QString& xip, const QString& code, int width, ChipCoding coding)
{
    switch (coding) {
    case ChipCoding::bibAtStart:
        return {xip, {}, bibIn(code.left(width))};
    case ChipCoding::bibAtEnd:
        return {xip, {}, bibIn(code.right(width))};
    case ChipCoding::none:
        break;
    }
    return {xip, code.trimmed()};
}

ChipRead ofRfid(const QStringList& row, const ReadingRules& rules)
{
    constexpr int bibWidth = 4;
    ChipRead read = codedRead(row[0], row[0], bibWidth, rules.coding);
    read.time = timeIn(row[1].right(8));
    return read;
}

/// The program may write its hours in other forms, too.
QDate dayOfRfid(const QStringList& row)
{
    return QDate::fromString(row[1].left(10), Qt::ISODate);
}

ChipRead ofDecoderLink(const QStringList& row, const ReadingRules&)
{
    return {row[0], row[0].trimmed(), 0, timeIn(row[1])};
}

ChipRead ofDataCollector(const QStringList& row, const ReadingRules&)
{
    const double microseconds = row[1].toDouble();
    return {row[0], row[0].trimmed(), 0,
        microseconds > 0 ? std::optional(timeOfDay(quint64(microseconds), 0)) : std::nullopt};
}

QDate dayOfDataCollector(const QStringList& row)
{
    constexpr double day = 86'400e6;
    return QDate(1970, 1, 1).addDays(qint64(row[1].toDouble() / day));
}

/// Fixed columns: the code in the 10th to 27th character, the time from the 31st on, with or without a fraction.
ChipRead ofCronotec(const QStringList& row, const ReadingRules& rules)
{
    const QString& line = row[0];
    const bool isCoded = rules.coding != ChipCoding::none;
    const int width = rules.coding == ChipCoding::bibAtEnd ? 5 : 18;
    ChipRead read
        = codedRead(line, isCoded ? line.mid(9, 18).leftJustified(18) : line.mid(10, 16), width, rules.coding);
    for (const int length : {12, 11, 8}) // thousandths, hundredths, seconds
        if (!read.time)
            read.time = timeIn(line.mid(30, length));
    read.isTimeOfDay = !rules.isRaceTime;
    return read;
}

/// A line of separated fields, counted from 1.
template <char16_t separator, int bibField, int timeField, bool isTimeOfDay = false>
ChipRead ofFields(const QStringList& row, const ReadingRules&)
{
    const QStringList fields = row[0].split(QChar(separator));
    const auto time = timeIn(fields.value(timeField - 1), isTimeOfDay ? Hours::given : Hours::maybeLeftOut);
    return {{}, {}, bibIn(fields.value(bibField - 1)), time, isTimeOfDay};
}

const QStringList rfidFolders
    = {"C:\\program files\\Saident\\ProcesaLecturasRFID", "C:\\archivos de programa\\Saident\\ProcesaLecturasRFID"};

}

const std::vector<TimingSystem>& timingSystems()
{
    using S = System;
    // The default export of DSports really lies in the folder of bullTiming.
    static const std::vector<TimingSystem> systems = {
        {S::rfid, text::capturaDorsalsAmbXipsOcisportVudadides, text::xipSCapturatsVudadideS,
            text::tensTenirFuncionanProgramaAdquisicioTag, rfidFolders, rfidFolders[0] + "\\lecturasRFID.mdb",
            "lecturas", {"epc", "horalectura"}, ofRfid, "config.txt", dayOfRfid},
        {S::decoderLink, text::captureDorsalsTranspondersMylapsPrograma, text::xipsSCapturatsMdb,
            text::tensTenirFuncionanProgramaExe, {}, "xipsAMB\\lecturasTRANS.mdb", "lecturas", {"trans", "tiempo"},
            ofDecoderLink},
        {S::dataCollector, text::captureDorsalsTranspondersMylapsDesde, text::xipsSCapturatsMdb,
            text::tensTenirFuncionanProgramaDataCollector, {"C:\\Brunvel\\xipsAMB"}, "xipsAMB\\lecturasAMB.mdb",
            "Passings", {"transponder", "TimeOfDay"}, ofDataCollector, "DataCollector.txt", dayOfDataCollector},
        {S::cronotec, text::capturaDorsalsAmbXipSCronotec, text::xipSCapturatsCronotec,
            text::hasTenirFuncionanProgramaAdquisicioTag, {"C:\\BRUNVEL\\DavorizarI"},
            "C:\\BRUNVEL\\DavorizarI\\RESULT_BACKUP.txt", {}, {}, ofCronotec},
        {S::raceResult, text::capturaDorsalsAmbXipSRaceresult, text::xipSCapturatsRaceResult,
            text::hasTenirFuncionanProgramaRaceresult, {"C:\\Brunvel\\xipsAMB"}, "C:\\Brunvel\\xipsAMB\\RaceResult.txt",
            {}, {}, ofFields<u';', 2, 4>},
        {S::bullTiming, text::capturaDorsalsAmbXipSBulltiming, text::xipSCapturatsBulltiming,
            text::hasTenirFuncionanProgramaBulltiming, {"C:\\Brunvel\\bullTiming"},
            "C:\\Brunvel\\bullTiming\\SALIDAS.txt", {}, {}, ofFields<u',', 4, 5>},
        {S::dSports, text::capturaDorsalsAmbXipSDesports, text::xipSCapturatsDsports,
            text::hasTenirFuncionanProgramaDsports, {"C:\\Brunvel\\DSports"}, "C:\\Brunvel\\bullTiming\\Captures.txt",
            {}, {}, ofFields<u',', 3, 4>},
        {S::bibtag, text::capturaDorsalesConXipSBibtag, text::xipSCapturatsBibtag,
            text::hasTenirFuncionanProgramaBibtagMylaps, {"C:\\Brunvel\\bibtag"},
            "C:\\Brunvel\\bibtag\\Test_exporter.txt", {}, {}, ofFields<u'\t', 1, 2, true>},
    };
    return systems;
}

const TimingSystem& timingSystem(System system)
{
    return timingSystems().at(size_t(system) - 1);
}

QString chipIn(const QString& xip)
{
    const ChipRead line = ofCronotec({xip}, {ChipCoding::none});
    return line.time ? line.transponder : xip.trimmed();
}

}
