#pragma once
#include "common/ui/job_window.h"
#include "setup/ui/series/series_desk.h"

class QTabWidget;

namespace setup {

/// The settings of the series that a race belongs to. "Continuar" stores them; any other way out leaves them as they
/// were, and asks first when something was changed. From the first race of a new series it leads on to that race's own
/// settings.
class Datoschallenges : public common::JobWindow {
public:
    Datoschallenges(
        std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener = nullptr);
    ~Datoschallenges() override;

protected:
    void refresh(common::Changes) override { }
    bool mayClose() override;

private:
    void llegir();
    void layOut();
    /// A tab with two columns of sheets.
    std::array<QBoxLayout*, 2> addPage(const QString& caption);
    /// Turns to what cannot be stored, and says why.
    void refuse(const QString& problem, QWidget* control);
    void accept();

    SeriesDesk desk_;
    QTabWidget* tabs_;
};

}
