#include "capture/ui/form_impinj.h"
#include "capture/ui/reads_panel.h"
#include "house/every_window.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/devices/tag_reads.h"

namespace house {

namespace {

using capture::System;

/// With the reads of its system in their place.
template <System system>
void openPanel(const Desk& desk)
{
    const capture::TimingSystem& timing = capture::timingSystem(system);
    const QString reads = capture::readsPath(timing, {}, desk.installation.folders().programa);
    platform::makeFolder(platform::folderOf(reads));
    if (timing.isExport())
        platform::writeBytes(reads, {});
    else if (system == System::rfid)
        test::makeTagReads(reads);
    else if (!platform::exists(reads))
        platform::Database::create(reads, platform::nameOf(reads).section(u'.', 0, 0));
    Window::open(new capture::ReadsPanel(
        {.system = system, .race = desk.race, .isTimeTrial = system == System::cronotec}, {}, desk.opener));
}

const Listed windows = {
    {"FormAMB", openPanel<System::decoderLink>},
    {"FormAMB", openPanel<System::dataCollector>},
    {"FormRed", openPanel<System::rfid>},
    {"FormCronotec", openPanel<System::cronotec>},
    {"FormImpinj",
        [](const Desk& desk) {
            const std::vector<capture::ListedRead> reads
                = {{1, {"AB-12345", "00:10:00:250", 3, 1}, "VIDAL,Oriol", "ELITE", "Transports Vallverd"},
                    {2, {"ZZ-99999", "00:10:01:000", 0, 1}, "ZZ-99999"}};
            Window::open(new capture::FormImpinj({.title = "Llistats SORTIDA",
                                                     .read = [reads] { return reads; },
                                                     .registered =
                                                         [] {
                                                             return std::vector{3, 14};
                                                         },
                                                     .empty = [] {}},
                desk.opener));
        }},
};

}

}
