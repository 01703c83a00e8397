#pragma once
#include "common/series/registre_challenge.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/windows/window.h"
#include "results/scoring/manual_points.h"
#include "setup/series/scale_titles.h"

namespace results {

/// Before a race of a challenge by points is classified: its scales, how many races count, the least participation,
/// and points by hand. "Continuar" stores them; any other way out leaves them as they were. Either way `closed`
/// follows.
class FormDatosChallenge : public platform::Window {
public:
    FormDatosChallenge(std::shared_ptr<common::Race> race, platform::Reply<> closed, QWidget* opener);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void mostraDadesChallenge(QBoxLayout* column);
    void addRaces(QBoxLayout* column);
    void addPercent(QGridLayout* grid, const QString& name, const QString& caption, int percent);
    void addScales(QBoxLayout* column);
    /// A line in which `title` is chosen; it is off while `mode` says that all points are given by hand.
    void addScale(QGridLayout* grid, const QString& name, const QString& caption, QString& title, const ByHand& mode);
    void addByHand(QBoxLayout* row, setup::ScalesOf whom);
    void display();
    void accept();

    std::shared_ptr<common::Race> race_;
    platform::Reply<> closed_;
    common::RegistreChallenge series_;
    RaceScoring scoring_;
    RaceScoring shown_; ///< as the window has opened
    ManualPoints points_;
    std::vector<platform::NumberBox*> numbers_; ///< races that count, percent of the riders, of the teams
    std::vector<std::function<void()>> displays_;
};

}
