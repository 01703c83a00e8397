// The files of the MS-DOS program.
#include "platform/files/files.h"
#include "platform/text/codepage.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/entry_fields.h"
#include "riders/exchange/rider_files.h"
#include "riders/exchange/rider_lines.h"
#include "riders/texts.h"

#include <QtEndian>

namespace riders::imports {

using racedata::fillIn;
using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

const QStringList oldFields = {"", "copa", "", "dorsal", "nom", "cognom1", "cognom2", "categoria", "nacio", "llicencia",
    "DNI", "codiUCI", "club", "abrClub", "publicitat", "clas1", "clas2", "clas3", "clas4", "federacio"};

/// Each record as a line of `oldFields` without the last of them, which only the text file has.
ImportLines oldRecords(const QByteArray& bytes)
{
    constexpr int length = 347, bibAt = 3;
    static constexpr std::pair<int, int> texts[] = {{5, 12}, {17, 11}, {28, 11}, {39, 5}, {137, 3}, {44, 12}, {56, 12},
        {68, 12}, {83, 25}, {80, 3}, {108, 25}, {133, 1}, {134, 1}, {135, 1}, {136, 1}};
    ImportLines lines;
    for (qsizetype at = 0; at < bytes.size(); at += length) {
        ImportLine line{int(lines.size()) + 1, {}, {}, at + length > bytes.size()};
        if (!line.isCut) {
            line.fields = {{}, {}, {}, QString::number(qFromLittleEndian<qint16>(bytes.constData() + at + bibAt))};
            for (const auto& [offset, width] : texts)
                line.fields.append(platform::fromMsDos(bytes.mid(at + offset, width).replace('\0', ' ')).trimmed());
            line.text = line.fields.join(u' ').trimmed();
        }
        lines.push_back(line);
    }
    return lines;
}

ImportLines readOldFile(const QString& path)
{
    if (!path.endsWith(".txt", Qt::CaseInsensitive))
        return oldRecords(platform::readBytes(path).value_or(QByteArray()));
    ImportLines lines = linesOf(foreignText(path, platform::fromForeignOrMsDos), u',');
    for (ImportLine& line : lines)
        line.isCut = line.fields.size() != oldFields.size();
    return lines;
}

/// "AL-14" is a child born in 2014.
void takeYouthCategory(Rider& rider, int year)
{
    static constexpr struct {
        const char* begins;
        const char* code;
        int age; ///< in its first year
    } youth[] = {{"AL", "ALE-", 11}, {"IN", "INF-", 13}, {"FA", "FAL-", 11}, {"FI", "FIN-", 13}};
    rider.sexe = "M";
    for (const auto& [begins, code, age] : youth) {
        if (!rider.categoria.startsWith(begins))
            continue;
        rider.sexe = begins[0] == 'F' ? "F" : "M";
        const QString born = rider.categoria.mid(3, 2);
        for (const int season : {1, 2})
            if (born == QString::number(year - age - season + 1).right(2))
                rider.categoria = code + QString::number(season);
        return;
    }
}

void storeOldFile(Import& intake)
{
    static const Form form = formOf(oldFields);
    static const QHash<QString, QString> renamed = {{"CS-A", "CSPOR"}, {"CT", "CLTUR"}};
    intake.each([&](const ImportLine& line) -> Refusal {
        if (line.isCut || !isBibField(line.field(4)))
            return text::lineHasOtherForm;
        Rider rider = riderOf(line, form);
        for (const auto name :
            {&Rider::nom, &Rider::cognom1, &Rider::cognom2, &Rider::club, &Rider::abrClub, &Rider::publicitat})
            (rider.*name).replace(u',', u'.');
        if (const bool isRecord = line.fields.size() < oldFields.size(); isRecord) {
            for (const auto mark : {&Rider::clas1, &Rider::clas2, &Rider::clas3, &Rider::clas4})
                if (rider.*mark != u'*')
                    (rider.*mark).clear();
            rider.categoria = renamed.value(rider.categoria, rider.categoria);
        } else {
            takeYouthCategory(rider, intake.target.day.year());
            completeSponsor(rider);
            fillIn(rider.nacio, rider.codiUCI.left(3));
            rider.federado = "F";
            rider.competicion = "C";
        }
        return intake.add(rider);
    });
}

}

// clang-format off
const ImportFormat oldFile{.store = storeOldFile, .filter = "MS-DOS (*.dat *.DAT *.ins *.INS *.txt *.TXT)", .folder = &common::Folders::unitat, .within = "Gorven33", .fileName = "general.dat", .reader = readOldFile, .replaces = true};
// clang-format on
}
