#include "setup/ui/panels/prizes_panel.h"

#include "platform/text/numbers.h"
#include "platform/ui/windows/window.h"
#include "setup/scales/prize_list.h"
#include "setup/texts.h"

#include <QLabel>
#include <QPushButton>

namespace setup {

using platform::named;

PrizesPanel::PrizesPanel(const common::Race& race)
    : Panel(text::premisCursa)
    , race_(race)
    , prizes_(named(new platform::Button(text::premisActuals), "prizes"))
    , total_(platform::as("figure", named(new QLabel, "Label3")))
{
    addLine(withHint(prizes_, 5, text::entraPremisRepartirHaCadaCursa));
    addLine(total_);
}

void PrizesPanel::display(const RaceEntries&, const Offer& offer)
{
    setVisible(offer.premis);
    showTotal();
}

void PrizesPanel::showTotal()
{
    total_->setText(platform::decimalText(calculaTotalPremis(race_.folder()), u',') + u' ' + text::euro);
}

}
