#include "screens/files/remote_files.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

namespace screens {

using platform::joined;
using platform::numberLine;

namespace {

constexpr auto settingsName = "datPantalla.dat";
constexpr auto sizesName = "configPant.dat";

enum SettingsLine { titleLine, flagLine = 4, categoriesLine, groundLine, lettersLine, modeLine, settingsLines };

std::optional<QStringList> settingsIn(const QString& folder)
{
    auto lines = platform::readLines(joined(folder, settingsName));
    if (!lines || lines->size() < settingsLines)
        return {};
    return lines;
}

QString stored(const QColor& colour)
{
    return QString::number(colour.red() | colour.green() << 8 | colour.blue() << 16);
}

std::vector<RegistrePantalla> rowsOf(const std::vector<racedata::Rider>& ranked)
{
    std::vector<RegistrePantalla> rows;
    for (const racedata::Rider& rider : ranked)
        rows.push_back({rider.clasificacio, rider.dorsal, common::printedName(rider), rider.ClasCat, rider.categoria,
            rider.publicitat, rider.temps});
    return rows;
}

QColor colourOf(const QString& stored, const QColor& otherwise)
{
    const auto value = platform::parseWhole(stored);
    return value ? QColor(*value & 0xFF, *value >> 8 & 0xFF, *value >> 16 & 0xFF) : otherwise;
}

}

platform::RecordFile<RegistrePantalla> remoteRows(const QString& folder)
{
    using R = RegistrePantalla;
    static const std::vector<platform::Field<R>> fields = {
        {"clasificacio", 0, 2, &R::clasificacio},
        {"dorsal", 2, 2, &R::dorsal},
        {"cognomNom", 4, 33, &R::cognomNom},
        {"clascat", 37, 2, &R::clascat},
        {"categoria", 39, 5, &R::categoria},
        {"publicitat", 44, 25, &R::publicitat},
        {"temps", 69, 8, &R::temps},
    };
    return {joined(folder, "Pantalla.dat"), 77, fields};
}

QColor DatPantalla::ground() const
{
    return colourOf(colorFons, QColor(0, 0, 128));
}

QColor DatPantalla::letters() const
{
    return colourOf(colorLletres, Qt::white);
}

void DatPantalla::setColours(const QColor& ground, const QColor& letters)
{
    colorFons = stored(ground);
    colorLletres = stored(letters);
}

std::optional<DatPantalla> DatPantalla::read(const QString& folder)
{
    const auto lines = settingsIn(folder);
    if (!lines)
        return {};
    const auto number = [&](SettingsLine line) { return int(platform::leadingNumber(lines->at(line))); };
    return DatPantalla{lines->at(titleLine).trimmed(), number(flagLine) == 1, lines->at(categoriesLine),
        lines->at(groundLine).trimmed(), lines->at(lettersLine).trimmed(), number(modeLine)};
}

void DatPantalla::write(const common::Installation& installation, const QString& raceFolder) const
{
    constexpr int titleWidth = 66;
    const QString& folder = installation.folders().dades;
    platform::copyFile(joined(raceFolder, files::raceRecord), joined(folder, files::raceRecord));
    platform::writeLines(joined(folder, settingsName),
        {title.leftJustified(titleWidth, u' ', true), numberLine(0), numberLine(0), numberLine(333),
            numberLine(avisActualitzar), categoriesPantalla, colorFons, colorLletres,
            modePantalla ? numberLine(modePantalla) : QString()});
}

void DatPantalla::takeFlagBack(const QString& folder) const
{
    auto lines = settingsIn(folder);
    if (!lines || read(folder) != *this)
        return;
    (*lines)[flagLine] = numberLine(0);
    try {
        platform::writeLines(joined(folder, settingsName), *lines);
    } catch (const platform::Failure&) {
        // It stays up on a share that may only be read.
    }
}

/// The rows come first: whoever sees the flag finds them.
void beginRemoteList(const common::Installation& installation, const QString& raceFolder, DatPantalla settings,
    const std::vector<racedata::Rider>& ranked)
{
    const auto file = remoteRows(installation.folders().dades);
    platform::writeRenewable(file.path(), file.encoded(rowsOf(ranked)));
    settings.avisActualitzar = true;
    settings.write(installation, raceFolder);
}

void escriurePantalla(const common::Installation& installation, const QString& raceFolder, const QString& title,
    const std::vector<racedata::Rider>& ranked)
{
    const QString& folder = installation.folders().dades;
    const auto file = remoteRows(folder);
    const QByteArray rows = file.encoded(rowsOf(ranked));
    DatPantalla settings = DatPantalla::read(folder).value_or(DatPantalla{.modePantalla = DatPantalla::lastRows});
    if (std::exchange(settings.title, title) != title)
        settings.categoriesPantalla.clear();
    else if (rows.startsWith(platform::readBytes(file.path()).value_or(QByteArray())))
        return platform::writeRenewable(file.path(), rows);
    beginRemoteList(installation, raceFolder, settings, ranked);
}

ScreenSizes ScreenSizes::read(const common::Installation& installation)
{
    const auto stored = platform::readLines(joined(installation.folders().dades, sizesName));
    const QStringList lines = stored.value_or(QStringList());
    const auto ratio = [&](qsizetype line) {
        const double number = platform::parseDecimal(lines.value(line)).value_or(1);
        return number > 0 ? number : 1;
    };
    ScreenSizes sizes{ratio(0), ratio(1)};
    sizes.isChosen = stored.has_value();
    if (const QString drive = lines.value(2).trimmed(); !drive.isEmpty())
        sizes.unitatPantalla = drive;
    return sizes;
}

void ScreenSizes::write(const common::Installation& installation) const
{
    platform::writeLines(joined(installation.folders().dades, sizesName),
        {platform::decimalText(relacioLletres), platform::decimalText(relacioMida), unitatPantalla});
}

QString ScreenSizes::folder(const common::Installation& installation) const
{
    const QString letter = unitatPantalla.left(1).toUpper();
    return letter == u"C" ? installation.folders().dades : letter + ":\\";
}

QString ScreenSizes::folderInTree(const common::Installation& installation) const
{
    const QString letter = unitatPantalla.left(1).toUpper();
    return letter == u"C" ? QString() : QString(installation.folders().dades).replace(0, 1, letter);
}

}
