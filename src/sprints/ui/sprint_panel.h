#pragma once
#include "sprints/sprint_entry.h"
#include "sprints/ui/sprint_desk.h"

#include <QGroupBox>

namespace sprints {

/// The number of sprints, and the boxes for the first four of one of them. `SprintEntry` says what is typed there
/// means.
class SprintPanel : public QWidget {
public:
    explicit SprintPanel(const SprintDesk& desk);

    /// What is being typed stays.
    void display();
    /// The number of sprints is as it is stored, unless it is being typed.
    void lockCount();
    /// To the box with which work goes on.
    void takeFocus();
    /// Asks first when bibs were typed that no sprint has.
    bool mayLeave();
    /// To the refused bib that keeps the sprint from being stored; false when there is none.
    bool leadsBack();
    /// Takes back what is said of the sprint.
    void forget();
    bool isBegun() const { return entry_.hasUnstoredBibs() || entry_.hasBibsForNext(); }
    void storeWhole();
    /// The keys come back to the sprint that is to be typed now.
    void goOn();
    /// As the arrows do.
    void choose(int number);
    /// In a box of the sprint, behind the last one, or beside a sprint that is stored.
    bool takesBibs(const QWidget* control) const;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    class SprintBar;
    struct Place {
        platform::EntryBox* bib;
        QLabel* points;
        QLabel* unit;
    };

    bool takesSprints() const { return sheet_->isEnabledTo(this); }
    QLayout* countRow();
    void layOutSprint();
    void setCount();
    void changeCount();
    void showSprint();
    /// Typing goes on there, unless the official works elsewhere in the window.
    void showAnother();
    /// In place of whatever the window says.
    void say(const SprintEntry::Remark& remark);
    void keep(const SprintEntry::Remark& remark);
    void goBehind(size_t place, const SprintEntry::Remark& remark);
    void goBehindLastTyped();
    void turnTo(int number);
    /// `begun` is what has been typed of a bib of the next sprint. Under a question that goes on.
    void storeAndGoOn(QString begun);
    void storeShown(QString& begun);
    bool mayStore(QString& begun);
    void typeBehind(const QString& figures);

    const SprintDesk& desk_;
    SprintEntry entry_;
    platform::EntryBox* count_;
    QGroupBox* sheet_;
    SprintBar* arrows_;
    QPushButton* store_ = nullptr;
    std::array<Place, scoringPlaces> places_{};
    SprintEntry::Remark remark_; ///< stays in sight whatever is done elsewhere in the window
};

}
