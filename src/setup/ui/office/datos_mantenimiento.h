#pragma once
#include "common/office/general_settings.h"
#include "common/ui/settings_window.h"
#include "platform/ui/controls/options.h"

class QTabWidget;

namespace platform {
class EntryBox;
}

namespace setup {

class PageHeaders;

struct OfficeSettings {
    common::GeneralSettings general;
    int tipusDNI = 0;

    bool operator==(const OfficeSettings&) const = default;
};

/// What every race on this computer begins with, and the way to the lists that all races share.
/// "Sortida" stores; any other way out leaves what is stored as it is.
class Datos_Mantenimiento : public common::SettingsWindow<OfficeSettings, platform::Window> {
public:
    /// `shieldStored` lets the main window show another shield.
    Datos_Mantenimiento(const common::Installation& installation, platform::Reply<> done, QWidget* opener,
        platform::Reply<> shieldStored = {});
    ~Datos_Mantenimiento() override;

protected:
    OfficeSettings stored() override;
    OfficeSettings entered() override;

private:
    QWidget* defaultsPage();
    void addOrganisation(QBoxLayout* into);
    void addPrinting(QBoxLayout* into);
    void addMaintenance(QBoxLayout* into);

    void display();
    void store();

    const common::Installation& installation_;
    platform::Reply<> done_;
    std::vector<std::pair<platform::EntryBox*, QString common::GeneralSettings::*>> boxes_;
    platform::Options* language_ = nullptr;
    platform::Options* teams_ = nullptr;
    platform::Options* identity_ = nullptr;
    PageHeaders* headers_ = nullptr;
};

}
