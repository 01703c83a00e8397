#pragma once
#include "common/office/installation.h"

#include <array>

namespace common {

/// What every race on this computer begins with, as `datos_Generales.dat` holds it: who
/// organises, how results are printed, which programs open documents.
struct GeneralSettings {
    QString federacioNacional;
    QString abrNacional;
    QString federacioAutonomica;
    QString abrAutonomica; ///< the federation of new races
    QString delegacio; ///< territorial delegation
    QString abrDelegacio;
    QString collegiNacional; ///< referees
    QString collegiAutonomic;
    std::array<QString, 7> lletresLlicencia;
    QString idiomaImpresio = "castella"; ///< a word of printing::printLanguages
    QString carpetaIdioma; ///< ends with a backslash
    QString camiWord;
    QString camiPdf;
    int modeImpresioEquip = 0; ///< of new races

    /// A missing or short file leaves the defaults.
    static GeneralSettings read(const Folders& folders);
    /// Whether the file is there with all its items.
    static bool areWhole(const Folders& folders);
    void write(const Folders& folders) const;

    bool operator==(const GeneralSettings&) const = default;
};

}
