#pragma once
#include "common/office/installation.h"
#include "platform/machine/worker.h"
#include "screens/ui/display/race_display.h"
#include "screens/ui/frame/public_screen.h"

class QProgressBar;
class QSlider;

namespace platform {
class ChoiceBox;
class EntryBox;
}

namespace screens {

/// The display screen of races and series: the race beside the general, categories page by page, who leads, who has
/// come in and who comes next. It looks into its folder by itself, turns its pages, and changes nothing in a race.
class FormBTTPantallaChallenge : public PublicScreen {
public:
    /// `folder` is a display folder, here or on a shared drive. `event` stands over an event of a track meeting.
    FormBTTPantallaChallenge(const common::Installation& installation, const QString& folder, const QString& event = {},
        QWidget* opener = nullptr, const platform::Clock& clock = platform::computerClock());
    ~FormBTTPantallaChallenge() override;

    void showEventTitle(const QString& event);
    /// While this holds the general of the series is also the live page that goes to the web.
    void publishGeneralWhile(std::function<bool()> isPublished) { isPublished_ = std::move(isPublished); }
    /// Waits for the look in hand.
    void finishLook() { worker_.finish(); }

    void tick() override;

protected:
    void turnPage() override;
    void leave() override;

private:
    using Rows = RaceDisplay::Rows;

    void addStrip();
    platform::Command layoutMenu();
    platform::Command printMenu();

    void watch(const QString& folder, ShownFolder::Kind kind);
    void look(bool anyway = false);
    void take(std::shared_ptr<const RankedRace> picture);
    void writeLivePage();

    /// After any change of the race or of the operator's choices.
    void display();
    void nameGroup();
    QString headline() const;

    void changeSettings(const std::function<void(ScreenSettings&)>& change);
    void chooseRaceOfEvent(int race);
    void chooseFolder();
    void chooseLogo();
    void buscaDorsal();
    void takeBackRefusal();
    void print(ListId id);
    void leaveScreen();

    const common::Installation& installation_;
    QString displayFolder_;
    std::function<bool()> isPublished_;
    std::shared_ptr<ShownFolder> folder_;
    std::shared_ptr<const RankedRace> picture_;
    ScreenSettings settings_;
    std::chrono::milliseconds looked_{0};
    bool isLooking_ = false;
    QString trouble_; ///< what the last look said, told once
    bool isRefused_ = false; ///< the line says that a bib was not found
    QStringList shown_; ///< tells one race, event or run from the next, which begins anew

    QStringList groups_;

    RaceDisplay::Choices choices_;
    RaceDisplay display_;
    platform::ChoiceBox* groupBox_;
    platform::EntryBox* bibBox_;
    QSlider* pageTime_;
    QProgressBar* pageBar_;

    platform::Worker worker_; ///< last: it waits for the look in hand
};

}
