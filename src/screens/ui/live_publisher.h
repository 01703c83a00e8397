#pragma once
#include "platform/machine/worker.h"
#include "platform/ui/windows/window.h"
#include "printing/race/live_page.h"

namespace common {
class Race;
}

namespace screens {

/// The live web page of a timing window's race, which Zuzaziv uploads. It follows the results until it is turned off or
/// another race has the page, also after the program has ended and when the print folder was emptied meanwhile. Whoever
/// opens the window when nobody has worked in it for a day finds it off, unless the race is today.
class LivePublisher {
public:
    /// Makes the page beside the windows, of values or of a race that it opens itself.
    using Page = std::function<printing::LivePage()>;
    /// `page` gives the classification as it stands.
    LivePublisher(platform::Window& window, const common::Race& race, std::function<Page()> page);

    bool isOn() const;
    /// Starts Zuzaziv too, unless it is open.
    void turnOn();
    void turnOff();

    /// After each result. The next bib does not wait for it.
    void renew();

private:
    platform::Window& window_;
    const common::Race& race_;
    std::function<Page()> page_;
    bool isOver_;
    bool looksForUpload_ = true; ///< as soon as no other message stands: Zuzaziv may have ended as well
    platform::Worker writing_;
};

}
