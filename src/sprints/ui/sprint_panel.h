#pragma once
#include "sprints/ui/sprint_desk.h"

#include <QGroupBox>

namespace sprints {

/// The number of sprints, and the first four of one of them.
class SprintPanel : public QWidget {
public:
    explicit SprintPanel(const SprintDesk& desk);

    /// What is being typed stays.
    void display();
    /// To the box with which work goes on.
    void takeFocus();
    /// Asks first when bibs were typed that no sprint has.
    bool mayLeave();
    /// To the refused bib that keeps the sprint from being stored; false when there is none.
    bool leadsBack();
    /// In a box of the sprint, or behind the last one.
    bool takesBibs(const QWidget* control) const;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    class SprintBar;
    struct Place {
        platform::EntryBox* bib;
        QLabel* points;
        QLabel* unit;
    };

    QLayout* countRow();
    void layOutSprint();
    void setCount();
    void changeCount();
    void showSprint();
    /// The number of sprints has been set, or the one that is shown was stored at another computer.
    void follow(bool hasOpened);
    Sprint typed() const;
    /// The boxes hold something else than the sprint that is stored or was proposed.
    bool hasUnstoredBibs() const { return typed() != shown_; }
    void enter(size_t place);
    void confirm(size_t place);
    /// No later one scores.
    bool isLast(size_t place) const;
    /// Behind a refused bib the next sprint is typed on, and waits until this one is stored. Behind the last sprint
    /// bibs are only named.
    void typeForNext(const QString& figure);
    QString saidOfNext() const;
    /// What the race holds of the sprint that is shown.
    const std::optional<Sprint>& stored() const;
    bool isStored() const { return stored().has_value(); }
    /// Another computer has stored this sprint while it was typed here.
    bool isTaken() const;
    QStringList takenBibs() const;
    QStringList bibs() const;
    QStringList bibsForNext() const;
    /// For the one that `number_` now names.
    void leaveSprint();
    /// With the sprint that is shown, behind its last bib.
    void stay();
    void showNext(QStringList waiting);
    /// The box of a bib that cannot be stored, where it says why; none when the sprint is in order.
    QLineEdit* sayFaults();
    /// `begun` is what has been typed of a bib of the next sprint. Under a question that goes on.
    void storeAndGoOn(QString begun);
    void confirmScoring(QString& begun);
    void store(QString& begun);

    const SprintDesk& desk_;
    platform::EntryBox* count_;
    QGroupBox* sheet_;
    SprintBar* number_;
    QPushButton* store_ = nullptr;
    std::array<Place, scoringPlaces> places_{};
    int shownNumber_ = 1;
    Sprint shown_{};
    std::optional<Sprint> storedWhenShown_;
    /// The Enter that should have stored the sprint fell on this empty place: those typed from here on may belong to
    /// the next one.
    std::optional<size_t> missed_;
    QStringList next_; ///< bibs behind this sprint
    QStringList bibsBeforeNext_; ///< in the boxes when the first of them was typed
    bool isTypingNext_ = false; ///< the last of them still lacks its Enter
    QString notStored_; ///< why this sprint was not, when the next one was begun
};

}
