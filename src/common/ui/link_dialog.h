#pragma once
#include "common/race/race.h"
#include "platform/machine/errands.h"
#include "platform/ui/windows/window.h"

class QListWidget;

namespace platform {
class ChoiceBox;
}

namespace common {

/// Object names, which the timing windows give differently.
struct LinkControls {
    QString window;
    QString drives;
    QString drive; ///< of the buttons for often used drives, with an index
    QStringList letters;
    QString choose;
    QString disconnect; ///< empty where there is nothing to disconnect
    QString leave;
};

/// What the operator links to.
struct LinkRequest {
    QString title;
    QString linked = {}; ///< the folder so far
    QString start; ///< where the choice begins
    bool isRace = true; ///< Enter on a race chooses it
    /// Gets the folder, or nothing to cut the link. False keeps the dialog open.
    std::function<bool(QWidget* dialog, const QString& folder)> choose;
    const Race* race = nullptr; ///< the one here, which cannot be linked to itself
};

/// Chooses a folder on another computer's drive. Drives are looked at beside the window, so one that hangs holds
/// nothing up.
class LinkDialog : public platform::Window {
public:
    LinkDialog(const Folders& folders, const LinkControls& controls, LinkRequest request, QWidget* opener);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct Place {
        QString folder;
        QStringList names = {};
        QStringList races = {}; ///< those of the names that hold one
    };
    static Place look(const QString& folder);

    void chooseDrive(const QString& drive);
    void go(const QString& folder);
    void lookThere(const QString& shown, std::function<Place()> look);
    void display(const Place& place);
    void enter();
    QString chosen() const;
    void finish(const QString& folder);

    QString programFolder_;
    LinkRequest request_;
    QString folder_;
    QStringList races_; ///< in it
    platform::ChoiceBox* drives_;
    QLabel* path_;
    QListWidget* folders_;
    platform::Errands listing_; ///< of the drives
    std::unique_ptr<platform::Errands> looking_; ///< into a folder; a new one for each, as the drive before may hang
};

/// Says what became of the choice.
void reportLink(platform::Window& window, const QString& folder);

}
