#pragma once
#include "capture/reads/read_lists.h"
#include "platform/machine/errands.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"

class QListWidget;

namespace platform {
class EntryBox;
}

namespace capture {

/// What the capture check lists, and what can be done with it; whatever is missing is not offered.
struct ReadsView {
    QString title;
    QString detail = {};
    std::function<std::vector<ListedRead>()> read; ///< runs beside the windows
    /// The reads that are selected. Gives the words on what has become of them.
    std::function<QString(const std::vector<StoredRead>&)> transfer = {};
    std::function<std::vector<int>()> registered = {}; ///< bibs, for the report of who has not started
    std::function<void()> empty = {}; ///< after a question
};

/// The reads that came in, against the registrations. It changes nothing of a capture that is running.
class FormImpinj : public platform::Window {
public:
    FormImpinj(ReadsView view, QWidget* opener);

    /// With the reads as they are now.
    void fill();

private:
    void layOutReport();
    void addButtons();
    void display(std::vector<ListedRead> reads);
    void findBib();
    void showReport();
    void emptyTable();

    ReadsView view_;
    platform::Rows<ListedRead> rows_;
    platform::Grid* list_;
    QLabel* count_;
    QLabel* found_;
    platform::EntryBox* bib_ = nullptr; ///< finds all reads of a bib
    QGroupBox* report_;
    QLabel* missingCount_;
    QLabel* notRegisteredCount_;
    QListWidget* missing_;
    QListWidget* notRegistered_;
    platform::Errands reader_; ///< the reads may lie on another computer
};

}
