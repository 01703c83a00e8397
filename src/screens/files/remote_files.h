#pragma once
#include "common/office/installation.h"
#include "common/values/category_set.h"
#include "platform/files/record_file.h"
#include "racedata/rider.h"

#include <QColor>

/// What the lap console hands to the remote screen: in the data folder of the timing computer, which the screen's
/// computer reaches as its own tree or as a share. All are replaced in one step.
namespace screens {

/// A row of "Pantalla.dat", in the order of the classification.
struct RegistrePantalla {
    int clasificacio = 0;
    int dorsal = 0;
    QString cognomNom; ///< "Vidal,Oriol"
    int clascat = 0;
    QString categoria;
    QString publicitat;
    QString temps; ///< "hh:mm:ss"

    bool operator==(const RegistrePantalla&) const = default;
};
platform::RecordFile<RegistrePantalla> remoteRows(const QString& folder);

/// "datPantalla.dat": what the control panel chose for the screen.
struct DatPantalla {
    enum Mode { fromTheTop = 1, lastRows = 2 };

    QString title;
    bool avisActualitzar = false; ///< the list has begun anew; the screen takes it back
    QString categoriesPantalla; ///< of whom alone it shows the rows, as records hold them; empty: everybody
    QString colorFons; ///< red in the low byte, then green, then blue; empty when never chosen
    QString colorLletres;
    int modePantalla = 0; ///< see Mode; 0 when never chosen

    /// White on navy until others are chosen.
    QColor ground() const;
    QColor letters() const;
    void setColours(const QColor& ground, const QColor& letters);

    /// Nothing when the file is missing or not whole.
    static std::optional<DatPantalla> read(const QString& folder);
    /// Together with the race's record, from which the screen takes its title.
    void write(const common::Installation& installation, const QString& raceFolder) const;
    /// The screen has done what the flag asks for. Only that changes in the file, and only while it says the same.
    void takeFlagBack(const QString& folder) const;

    bool operator==(const DatPantalla&) const = default;
};

/// The screen's list begins anew, with these settings.
void beginRemoteList(const common::Installation& installation, const QString& raceFolder, DatPantalla settings,
    const std::vector<racedata::Rider>& ranked);
/// After each classification of the lap console. Riders who come behind the others are added; where a row that the
/// screen has would change, the list begins anew. The looks that were chosen stay, and the categories unless `title`
/// tells of another event.
void escriurePantalla(const common::Installation& installation, const QString& raceFolder, const QString& title,
    const std::vector<racedata::Rider>& ranked);

/// "configPant.dat": how the remote screen fits this computer's display, and where it reads.
struct ScreenSizes {
    double relacioLletres = 1;
    double relacioMida = 1; ///< up to 0.5 the list is narrow, without club and gap
    QString unitatPantalla = "C:";
    bool isChosen = false; ///< by the operator, on this computer

    static ScreenSizes read(const common::Installation& installation);
    void write(const common::Installation& installation) const;

    /// Drive C is this computer's own tree, any other the timing computer's data folder as a share.
    QString folder(const common::Installation& installation) const;
    /// The same folder where the share is that computer's whole drive. Empty for this computer's own tree.
    QString folderInTree(const common::Installation& installation) const;
};

}
