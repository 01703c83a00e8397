#pragma once
#include "riders/entry/rider_entry.h"
#include "riders/ui/entry/entry_boxes.h"

class QLabel;

namespace riders {

class ClubPanel;
class EntryPanel;
class IdentityPanel;

/// All panels of the registration form: they show an entry, take back what was typed, and lead the focus
/// from box to box. Checking and storing are the form's.
class EntrySheets : public QWidget {
public:
    explicit EntrySheets(RiderEntry& entry);

    /// By the column that it holds.
    platform::EntryBox* box(const QString& column) const { return boxes_[column]; }
    /// The same, and what is chosen in a list.
    QWidget* controlOf(const QString& column) const;
    IdentityPanel& identity() const { return *identity_; }
    ClubPanel& club() const { return *club_; }

    void display();
    void collect();
    /// The same, and what follows from the box in use: a button that is clicked does not take the focus from it.
    void leave() { leaveBox(window()->focusWidget()); }
    /// Changes the entry by a rule, after all that is typed was taken back.
    void edit(const std::function<void(Rider&)>& rule);
    /// With a category of the race in view.
    void fillForNow(const common::CategorySet& inView);
    /// That of his birth year.
    void proposeCategory();

    /// Where Enter leads from the last box.
    void endRouteAt(QWidget* button);
    /// False for a control that is not on the route of Enter.
    bool leadOn(const QWidget* from);
    /// Enter leads from there to what is still missing, and then to the end: the other boxes are filled, and whoever
    /// types on would write into them.
    void leadBackFrom(const QString& column) { refused_ = controlOf(column); }
    /// The box to which such a refusal has led.
    bool isStillMissing(const QWidget* box) const { return box && box == refused_ && isMissing(box); }

    std::function<void()> displayed;
    /// From the box of "club" or "publicitat": by Shift or Ctrl alone, or by a double click, which also enters it.
    std::function<void(const QString& column, bool thenEnter)> clubWanted;

    bool eventFilter(QObject* control, QEvent* event) override;

private:
    void layOut();
    void layRoute();
    QWidget* nextOnRoute(const QObject* from) const;
    bool isMissing(const QWidget* box) const;
    QWidget* nextMissing(const QObject* from) const;
    void followArrows();
    void showChanges();
    /// For a new rider who has no nation or category yet.
    void propose(const QObject* control);
    /// It follows the birth year and the sex until somebody chooses another.
    void followBirth();
    void leaveBox(QObject* control);

    RiderEntry& entry_;
    EntryBoxes boxes_;
    IdentityPanel* identity_;
    ClubPanel* club_;
    std::vector<EntryPanel*> panels_;
    std::vector<QWidget*> route_; ///< in the order in which Enter leads on
    QWidget* end_ = nullptr;
    QWidget* refused_ = nullptr; ///< or what was missing behind it
    QString proposed_; ///< the category, which follows birth and sex until another one is chosen
    QLabel* sanction_ = nullptr;
    bool alone_ = false; ///< Shift or Ctrl is down and no other key was pressed with it
};

}
