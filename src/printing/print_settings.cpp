#include "printing/print_settings.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/texts.h"

namespace printing {

namespace {

constexpr int linesOfFooter = 2;

QString settingsFile(const common::Folders& folders)
{
    return platform::joined(folders.dades, "nLineas.dat");
}

/// Numbers in files have a blank before and one after.
QString item(int number)
{
    return QString(" %1 ").arg(number);
}

}

QString pagePictureFolder(const common::Folders& folders)
{
    return platform::joined(folders.dades, "cabezales");
}

QString pagePicture(const common::Folders& folders, PagePlace place, int kind)
{
    if (kind < 1 || kind > pagePictures)
        return {};
    const QString number = kind > 1 ? QString::number(kind) : QString();
    return platform::joined(
        pagePictureFolder(folders), "cabezal" + number + (place == PagePlace::footer ? " bajo.jpg" : ".jpg"));
}

QString pdfNamed(const common::Folders& folders, const QString& title)
{
    constexpr int longestName = 200;
    const QString name = platform::asFileName(title.left(longestName).trimmed());
    return platform::joined(folders.impresio, (name.isEmpty() ? QString(text::page) : name) + ".pdf");
}

PrintOptions::PrintOptions(const common::Folders& folders, const Preset& preset)
    : folders_(folders)
    , official_(preset.official)
{
    const platform::Items items(platform::readItems(settingsFile(folders)).value_or(QStringList()));
    const auto kind = [&](int place, int otherwise) {
        const int stored = items.number(place);
        return stored >= 1 && stored <= noPicture ? stored : otherwise;
    };
    const int lines = items.number(0);
    settings.fontSize = preset.fontSize;
    settings.linesPerPage = lines > 0 ? lines : settings.linesPerPage;
    settings.header = official_ ? 3 : kind(3, settings.header);
    settings.footer = official_ ? 3 : kind(4, settings.footer);

    // The stored lines already make room for the footer; proposed ones do not, except that
    // they are meant for the third one.
    const bool footerTakesLines = settings.footer < 3;
    if (preset.linesPerPage > 0)
        settings.linesPerPage = preset.linesPerPage - (footerTakesLines ? linesOfFooter : 0);
    linesWithoutFooter_ = settings.linesPerPage + (footerTakesLines ? linesOfFooter : 0);
}

void PrintOptions::chooseFooter(int kind)
{
    settings.footer = kind;
    settings.linesPerPage = linesWithoutFooter_ - (kind == noPicture ? 0 : linesOfFooter);
}

void PrintOptions::remember() const
{
    if (official_)
        return;
    platform::writeLines(settingsFile(folders_),
        {QString::number(settings.linesPerPage), item(settings.landscape ? 2 : 1), item(settings.header),
            item(settings.header), item(settings.footer), item(settings.bold ? 1 : 2)});
}

}
