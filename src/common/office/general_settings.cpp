#include "common/office/general_settings.h"

#include "platform/files/drives.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

namespace common {

namespace {

QString fileIn(const Folders& folders)
{
    return platform::joined(folders.dades, "datos_Generales.dat");
}

/// The texts in the order of the file; the number follows as the last item.
template <class Settings, class Take>
void eachText(Settings& settings, Take take)
{
    take(settings.federacioNacional);
    take(settings.abrNacional);
    take(settings.federacioAutonomica);
    take(settings.abrAutonomica);
    take(settings.delegacio);
    take(settings.abrDelegacio);
    take(settings.collegiNacional);
    take(settings.collegiAutonomic);
    for (auto& letter : settings.lletresLlicencia)
        take(letter);
    take(settings.idiomaImpresio);
    take(settings.carpetaIdioma);
    take(settings.camiWord);
    take(settings.camiPdf);
}

}

GeneralSettings GeneralSettings::read(const Folders& folders)
{
    const platform::Items items(platform::readItems(fileIn(folders)).value_or(QStringList()));
    GeneralSettings settings;
    int place = 0;
    eachText(settings, [&](QString& text) { text = items.text(place++, text); });
    settings.modeImpresioEquip = items.number(place);
    settings.carpetaIdioma = platform::onDrive(folders.unitat, settings.carpetaIdioma);
    // Nobody has chosen a language yet, so that reports speak that of the edition.
    if (settings.idiomaImpresio.isEmpty()) {
        const bool isCatalan = platform::language() == platform::Language::catalan;
        settings.idiomaImpresio = isCatalan ? "catala" : "castella";
        settings.carpetaIdioma = (isCatalan ? folders.catala : folders.castella) + u'\\';
    }
    return settings;
}

bool GeneralSettings::areWhole(const Folders& folders)
{
    constexpr qsizetype items = 20;
    return platform::readItems(fileIn(folders)).value_or(QStringList()).size() >= items;
}

void GeneralSettings::write(const Folders& folders) const
{
    QStringList lines;
    eachText(*this, [&](const QString& text) { lines.append(platform::quotedItem(text)); });
    lines.append(platform::numberLine(modeImpresioEquip));
    platform::writeLines(fileIn(folders), lines);
}

}
