#pragma once
#include "common/office/installation.h"
#include "printing/race/web_page.h"

/// The classification while the race is on, as a page that a browser loads again every 15 seconds.
namespace printing {

struct LivePage {
    /// Which of the two pages that the upload program sends.
    enum class File {
        classification, ///< "ClasificacioWEB.htm": lap races
        general, ///< "GeneralWEB.htm": time trials, and the general of a series
    };
    File file = File::classification;
    QString title;
    std::vector<racedata::Rider> riders; ///< ranked, the leader first

    PageTable table = PageTable::times; ///< or points
    bool isOfSeries = false; ///< `tempsGen` in place of the race's time, and no places in the categories
    bool withThousandths = false; ///< beside the time, in an individual time trial
    /// In a race of several laps: the one in work, and all. Without them the page tells no lap.
    std::optional<int> volta = {};
    std::optional<int> voltes = {};
};

QStringList paginaWebClassificacio(const LivePage& page);

/// Where the upload program takes it once the race is `published`, else beside the mails.
void writeLivePage(const common::Folders& folders, const LivePage& page, bool published);

}
