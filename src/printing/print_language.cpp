#include "printing/print_language.h"

#include "common/office/general_settings.h"
#include "common/stored_names.h"
#include "platform/files/drives.h"
#include "platform/files/paths.h"

namespace printing {

namespace {

bool hasTitles(const QString& folder)
{
    return !folder.isEmpty() && platform::exists(platform::joined(folder, files::printTitles));
}

}

QString carpetaIdioma(const PrintLanguage& language, const common::Folders& folders)
{
    return folders.*language.folder + u'\\';
}

QString directoriIdioma(const common::RegistreCursa& record, const common::Folders& folders)
{
    const QString own = platform::onDrive(folders.unitat, record.carpetaIdiomaImpresio);
    // A field filled to its end was cut, or never written.
    constexpr int width = 33;
    if (own.isEmpty() || own.size() >= width)
        return common::GeneralSettings::read(folders).carpetaIdioma;
    if (!hasTitles(own))
        // The race comes from a computer with other folders.
        for (const PrintLanguage& language : printLanguages)
            if (record.idiomaImpresio == language.word)
                return carpetaIdioma(language, folders);
    return own;
}

QString directoriIdioma(const common::Race& race)
{
    return directoriIdioma(race.record(), race.installation().folders());
}

platform::Language languageOfSheets(const common::RegistreCursa& record, const common::Folders& folders)
{
    const QString folder = directoriIdioma(record, folders);
    const auto isIn = [&](const QString& own) { return folder.compare(own + u'\\', Qt::CaseInsensitive) == 0; };
    return isIn(folders.castella) ? platform::Language::spanish
        : isIn(folders.catala)    ? platform::Language::catalan
                                  : platform::language();
}

platform::Language languageOfSheets(const common::Race& race)
{
    return languageOfSheets(race.record(), race.installation().folders());
}

common::PrintTitles carregaIdiomaImpresio(const common::Race& race)
{
    return common::PrintTitles::read(directoriIdioma(race));
}

}
