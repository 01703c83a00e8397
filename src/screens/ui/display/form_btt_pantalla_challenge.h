#pragma once
#include "common/installation.h"
#include "platform/worker.h"
#include "screens/display/looks.h"
#include "screens/ui/frame/public_screen.h"

class QProgressBar;
class QSlider;

namespace platform {
class ChoiceBox;
class EntryBox;
}

namespace screens {

class ArrivalPanel;
class ScreenList;
class ScreenPicture;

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
    /// Looks at once, and waits for it.
    void lookNow();
    /// Waits for the look in hand.
    void finishLook() { worker_.finish(); }

    void tick() override;

protected:
    void turnPage() override;

private:
    struct Picture {
        ShownRace race;
        RankedLists lists;
    };
    enum class Rows { inTurn, first, last };

    void addStrip();
    platform::Command layoutMenu();
    platform::Command printMenu();

    void watch(const QString& folder, ShownFolder::Kind kind);
    void look(bool anyway = false);
    void take(std::shared_ptr<const Picture> picture);
    void writeLivePage();

    /// After any change; the parts are only put in place anew when it asks for another look.
    void layOut();
    void arrange();
    void fill();
    void fillList(ListId id);
    void fillArrivals();
    void fillRunningTimes();
    void placeRows();
    const Riders& ridersOf(ListId id) const;
    const ShownGroup* group() const;
    QString headingOf(ListId id) const;
    QString headline() const;
    void showGroup(int group);

    void changeSettings(const std::function<void(ScreenSettings&)>& change);
    void chooseRaceOfEvent(int race);
    void chooseFolder();
    void chooseLogo();
    void buscaDorsal();
    void print(ListId id);
    void leaveScreen();

    ScreenList& list(ListId id) const { return *lists_.at(size_t(id)); }
    QString picture(const QString& name) const;

    const common::Installation& installation_;
    QString displayFolder_;
    QString event_;
    std::function<bool()> isPublished_;
    std::shared_ptr<ShownFolder> folder_;
    std::shared_ptr<const Picture> picture_;
    ScreenSettings settings_;
    std::chrono::milliseconds looked_{0};
    bool isLooking_ = false;
    QString trouble_; ///< what the last look said, told once

    Look look_;
    int group_ = 0;
    int found_ = 0; ///< the bib that was searched for
    Rows rows_ = Rows::inTurn;
    bool withLeaders_ = true;
    bool withPhoto_ = false;

    std::array<ScreenList*, 4> lists_;
    ScreenList* leaders_;
    ArrivalPanel* arrived_;
    ArrivalPanel* expected_;
    ScreenPicture* logo_;
    ScreenPicture* photo_;
    platform::ChoiceBox* groupBox_;
    platform::EntryBox* bibBox_;
    QSlider* pageTime_;
    QProgressBar* pageBar_;

    platform::Worker worker_; ///< last: it waits for the look in hand
};

}
