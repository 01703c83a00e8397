#pragma once
#include "common/race/race.h"
#include "platform/ui/windows/window.h"
#include "screens/files/remote_files.h"

#include <QColor>
#include <QPointer>

class QColorDialog;

namespace platform {
class ChoiceBox;
}

namespace screens {

/// What the remote screen shows of a lap race, chosen beside the lap console. Nothing reaches the screen before
/// "Actualitzar".
class FormControlPantalla : public platform::Window {
public:
    /// `classify` has the console classify, and gives the riders in their order. Nothing else that it wrote for the
    /// screen may be on its way then.
    FormControlPantalla(
        std::shared_ptr<common::Race> race, std::function<std::vector<racedata::Rider>()> classify, QWidget* opener);

private:
    struct Colour {
        QColor now;
        QPushButton* button = nullptr;
    };

    void layOutCategories();
    void layOutLook();
    platform::Command categories(int index, const QString& caption, const common::CategorySet& shown);
    void chooseColour(Colour& colour);
    void paint(Colour& colour, const QColor& chosen);
    void openScreen();
    void publish();

    std::shared_ptr<common::Race> race_;
    std::function<std::vector<racedata::Rider>()> classify_;
    DatPantalla settings_;
    int pressed_ = 0; ///< Total, a group, or none of them
    platform::ChoiceBox* lists_;
    Colour ground_;
    Colour letters_;
    QPointer<QColorDialog> chooser_; ///< of one of them
};

}
