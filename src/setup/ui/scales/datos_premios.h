#pragma once
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "setup/ui/scales/edit_prizes.h"

#include <memory>

namespace platform {
class ChoiceBox;
}

namespace setup {

/// The saved prize sets: looked after for all races, or copied into one of them.
class Datos_Premios : public platform::Window {
public:
    Datos_Premios(const common::Installation& installation, platform::Reply<> done, QWidget* opener);
    Datos_Premios(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener);
    ~Datos_Premios() override;

private:
    Datos_Premios(const common::Installation& installation, std::shared_ptr<common::Race> race, platform::Reply<> done,
        QWidget* opener);

    void addMaintenance();
    void showSets(const QString& current = {});
    QString current() const;
    /// On the current set; off without one.
    platform::Command forSet(const QString& name, const QString& caption, std::function<void()> work);
    void copyToRace();
    void edit(const QString& set);
    void rename();
    void remove();
    void create(const QString& category);
    std::optional<QString> askForName(const platform::Text& question, const QString& proposed);

    const common::Installation& installation_;
    std::shared_ptr<common::Race> race_;
    platform::Reply<> done_;
    platform::Rows<QString> sets_;
    platform::Grid* grid_;
    platform::ChoiceBox* newSet_ = nullptr;
};

}
