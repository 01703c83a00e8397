#pragma once
#include "common/office/installation.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "setup/office/race_classes.h"

namespace setup {

/// Maintains the classes of races, and says which regional regulation is in force.
class FormClase : public platform::Window {
public:
    FormClase(const common::Installation& installation, platform::Reply<> done, QWidget* opener);
    ~FormClase() override;

protected:
    bool mayClose() override;

private:
    void layOut();
    void display(const QString& table);
    void edit();
    void store();

    platform::Database masters_;
    platform::Reply<> done_;
    QString table_;
    platform::ChoiceBox* regional_;
    platform::Rows<RaceClass> rows_;
    platform::Grid* grid_;
    RaceClass edited_; ///< as it is stored
    platform::EntryBox* code_;
    platform::EntryBox* title_;
};

}
