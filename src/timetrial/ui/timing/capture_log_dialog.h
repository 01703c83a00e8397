#pragma once
#include "capture/chronometer/alge_line.h"
#include "platform/ui/grids/grid.h"
#include "timetrial/ui/trial_dialog.h"

namespace timetrial {

/// The lines of the chronometers as they came. A double click gives one to a bib.
class CaptureLogDialog : public TrialDialog {
public:
    using Reuse = platform::Reply<capture::AlgeLine, int>;
    CaptureLogDialog(Trial& trial, Reuse reuse, QWidget* opener);

private:
    struct Logged {
        int number;
        capture::AlgeLine line;

        QString listed() const { return QString::number(number).rightJustified(4) + " -  " + line.text; }
    };
    static constexpr int allChannels = -1;

    std::vector<Logged> read(int channel) const;
    void list(int channel);
    void print();
    void reuse(const capture::AlgeLine& line);

    Reuse reuse_;
    int channel_ = allChannels;
    platform::Rows<Logged> rows_;
    platform::Grid* grid_;
};

}
