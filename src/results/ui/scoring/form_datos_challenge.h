#pragma once
#include "common/series/registre_challenge.h"
#include "common/ui/settings_window.h"
#include "platform/files/draft.h"
#include "platform/ui/boxes/number_box.h"
#include "results/scoring/manual_points.h"
#include "setup/series/scale_titles.h"

namespace results {

/// Before a race of a challenge by points is classified: its scales, how many races count, the least participation,
/// and points by hand. "Continuar" stores them; any other way out leaves them as they were. Either way `closed`
/// follows.
class FormDatosChallenge : public common::SettingsWindow<RaceScoring, platform::Window> {
public:
    FormDatosChallenge(std::shared_ptr<common::Race> race, platform::Reply<> closed, QWidget* opener);

protected:
    RaceScoring stored() override;
    RaceScoring entered() override;
    bool mayClose() override;
    void closeEvent(QCloseEvent* event) override;

private:
    void mostraDadesChallenge(QBoxLayout* column);
    void addRaces(QBoxLayout* column);
    /// Of the races held. `shown` says how many these are.
    platform::NumberBox* addPercent(QGridLayout* grid, const QString& name, const QString& caption, QLabel* shown);
    void addScales(QBoxLayout* column);
    /// A line in which `title` is chosen; it is off while all their points are given by hand.
    void addScale(QGridLayout* grid, const QString& name, const QString& caption, QString& title, setup::ScalesOf whom);
    void addByHand(QBoxLayout* row, setup::ScalesOf whom);
    ByHand& byHand(setup::ScalesOf whom);
    void display();
    /// Points by hand can be the work of minutes.
    void goOnWithDraft();
    void accept();

    std::shared_ptr<common::Race> race_;
    platform::Reply<> closed_;
    common::RegistreChallenge series_;
    RaceScoring scoring_;
    ManualPoints points_;
    ManualPoints pointsBefore_;
    platform::Draft draft_; ///< of the points that are not stored yet
    platform::NumberBox* racesThatCount_ = nullptr;
    platform::NumberBox* riderPercent_ = nullptr;
    platform::NumberBox* teamPercent_ = nullptr;
    std::vector<std::function<void()>> displays_;
};

}
