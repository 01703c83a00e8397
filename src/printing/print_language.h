#pragma once
#include "common/office/print_titles.h"
#include "common/race/race.h"
#include "platform/text/text.h"

#include <array>

/// Races are printed in six languages, whatever the edition speaks. Each race has its own.
namespace printing {

struct PrintLanguage {
    const char* word; ///< "catala", as race records and the general settings hold it
    QString common::Folders::*folder;
};

/// In the order in which windows offer them; the last one is stored and used, but never offered.
inline constexpr std::array<PrintLanguage, 6> printLanguages{{
    {"castella", &common::Folders::castella},
    {"catala", &common::Folders::catala},
    {"ingles", &common::Folders::angles},
    {"frances", &common::Folders::frances},
    {"euskera", &common::Folders::euskera},
    {"galego", &common::Folders::galego},
}};

/// As records hold it: "C:\Brunvel\datos\catala\".
QString carpetaIdioma(const PrintLanguage& language, const common::Folders& folders);

/// The race's folder of titles; without one of its own that of the general settings.
QString directoriIdioma(const common::RegistreCursa& record, const common::Folders& folders);
QString directoriIdioma(const common::Race& race);

/// For words that are no titles: Catalan and Spanish sheets have theirs, others those of the program.
platform::Language languageOfSheets(const common::RegistreCursa& record, const common::Folders& folders);
platform::Language languageOfSheets(const common::Race& race);

/// The printed words of the race's language. Throws a Failure when they are not there; the
/// titles in force then stay: `titles_ = carregaIdiomaImpresio(race)`.
common::PrintTitles carregaIdiomaImpresio(const common::Race& race);

}
