#pragma once
#include "common/ui/side_window.h"
#include "platform/ui/grids/grid.h"
#include "track/tournament/round_sheets.h"
#include "track/tournament/tournament.h"

class QComboBox;
class QScrollArea;

namespace platform {
class Figure;
}

namespace track {

class KeirinPanel;
class RoundPanel;

/// The tournament of a sprint, keirin or pursuit: the round in work on the left, the classification on the right.
class FormVelocidad : public common::SideWindow {
public:
    /// `event` is the key of the event, and `caption` what the meeting calls it.
    FormVelocidad(std::shared_ptr<common::Race> race, const QString& event, const QString& caption,
        platform::Reply<> done, QWidget* opener);
    ~FormVelocidad() override;

protected:
    bool mayClose() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    std::vector<platform::Column<racedata::Entrant>> columns() const;
    void layOut();
    void addTournamentSheet(QBoxLayout* into);
    void addPhases(QBoxLayout* into);
    void addButtons();
    QWidget* formatList();
    QString captionOfFormat(int format) const;

    /// Lets the tournament go on, and shows the round that it has come to, also after a failure.
    void goOn(const std::function<void()>& step);
    /// The same for a step back to a first round. Where there are rounds the question says what becomes of them.
    void beginAnew(const platform::Text& question, const std::function<void()>& step);
    /// The same for a step to the next round, which is false when that was ridden by others. Asks before it goes.
    void goToNext(const std::function<bool()>& step, const platform::Text& question, const QString& words = {});
    void restart();
    void chooseFormat(int format);
    void dropPanel();
    void showRound();
    void offerFormats();
    /// What the official must know of it.
    void tellStage(Tournament::Stage stage);
    /// What another computer has stored, and riders' new bibs, under whatever is being done here.
    void followChanges();
    void closeRound();
    void print(RoundSheet sheet);

    Tournament tournament_;
    const QString event_;
    const QString heading_;
    platform::Rows<racedata::Entrant> rows_;
    QScrollArea* area_;
    RoundPanel* panel_ = nullptr; ///< none while there is no round
    platform::Figure* title_;
    platform::Figure* entered_;
    QComboBox* formats_ = nullptr;
    KeirinPanel* keirin_ = nullptr;
};

}
