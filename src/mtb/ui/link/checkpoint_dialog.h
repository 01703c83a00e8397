#pragma once
#include "mtb/link/checkpoint_list.h"
#include "mtb/ui/console/desk.h"
#include "mtb/ui/panels/bib_box.h"

class QListWidget;

namespace platform {
class Options;
}

namespace mtb {

/// The bibs noted at a checkpoint are typed on the left; on the right stands who is missing on either side.
class CheckpointDialog : public platform::Window {
public:
    CheckpointDialog(Desk& desk, int number);

    bool eventFilter(QObject* watched, QEvent* event) override;

protected:
    bool mayClose() override;

private:
    struct Result {
        QListWidget* list;
        QLabel* count;
    };

    void layOutBibs(QBoxLayout* columns);
    void layOutResults(QBoxLayout* columns);
    void addButtons();

    void enter();
    void showNoted();
    void load();
    void display();
    void showComparison();
    void compare();
    int numCursa() const;

    Desk& desk_;
    CheckpointList bibs_;
    CheckpointReport report_;
    BibBox* box_;
    QListWidget* list_;
    platform::Options* races_;
    QCheckBox* withdraws_;
    std::vector<Result> results_;
};

}
