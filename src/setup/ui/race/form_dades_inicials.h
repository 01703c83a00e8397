#pragma once
#include "common/series/registre_challenge.h"
#include "common/ui/job_window.h"
#include "setup/race/race_entries.h"

class QPushButton;

namespace setup {

class ClassificationsPanel;
class CoursePanel;
class KindPanel;
class Panel;

/// The settings of a race. Whoever leaves the window stores them; "Restaurar" brings back what
/// the window opened with.
class FormDadesInicials : public common::JobWindow {
public:
    FormDadesInicials(
        std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr);

protected:
    void refresh(common::Changes what) override;
    bool mayClose() override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void layOut();
    void readSeries(const std::function<void(const QString&)>& add);

    void display();
    void collect();
    common::TypedOver takeEntries();
    /// Stores the kind of race and its classifications ahead of the rest.
    void storeKind();
    void restore();
    bool agreesToNewTieBreaks();
    /// Another type of race brings its tie-break rules, and a race by lap groups asks for them.
    void changeKind();
    void openRuleBook();
    /// Other windows go by the kind of race and its classifications as they stand here.
    void opens(QPushButton* button, std::function<Window*()> make);
    void openSideWindow(const std::function<Window*()>& make);
    /// The rules by which ties are broken; those of a new race have to be seen before the window closes.
    Window* tieBreaks();
    bool lacksTieBreaks() const;
    bool hasLapGroups() const;
    /// The groups of a lap race, or the races of a schools meeting.
    Window* circuitData();
    Window* categories();

    /// Stores everything; false when something is refused, which then stands at its box, or when rules or laps are to
    /// be seen.
    bool accept();
    bool refuse(const QString& reason, QWidget* box);

    RaceEntries entries_;
    RaceEntries stored_; ///< as last read from the race; what differs on screen is the operator's
    RaceEntries opened_; ///< as they were when the window opened, or as it was confirmed here
    common::RegistreChallenge series_; ///< blank for a race by itself
    std::vector<Panel*> panels_;
    KindPanel* kind_ = nullptr;
    CoursePanel* course_ = nullptr;
    ClassificationsPanel* classifications_ = nullptr;
    QPushButton* continue_ = nullptr;
    bool isNew_ = false;
    bool wasDivided_ = false; ///< since the window opened; its lap groups or races may be stored
    bool sawTieBreaks_ = false;
    bool toldOfLaps_ = false; ///< that there is only one; it may be meant
    bool accepted_ = false;
};

}
