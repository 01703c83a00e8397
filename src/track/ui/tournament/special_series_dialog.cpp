#include "track/ui/tournament/special_series_dialog.h"

#include "common/texts.h"
#include "platform/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "track/texts.h"

#include <QGridLayout>

namespace track {

using platform::Command;
using platform::NumberBox;

SpecialSeriesDialog::SpecialSeriesDialog(platform::Reply<int, int> chosen, QWidget* opener)
    : Window("Frame5", opener)
{
    setTitle(text::specialSeries);
    QGridLayout* grid = sheet(body(), text::heatRiders);
    const auto addBox = [&](int row, const platform::Text& caption, int usual) {
        auto* box = new NumberBox(platform::indexed("Text6", row), NumberBox::Kind::whole, 34, 1);
        box->setNumber(usual);
        grid->addWidget(new platform::Label(caption), row, 0);
        grid->addWidget(box, row, 1);
        return box;
    };
    NumberBox* first = addBox(0, text::specialFirst, 5);
    NumberBox* riders = addBox(1, text::specialRiders, 4);
    const auto accept = [this, first, riders, chosen] {
        for (NumberBox* box : {first, riders})
            if (!box->fault().isEmpty() || box->whole() < 1)
                return say(box->fault(), box);
        close();
        chosen(first->whole(), riders->whole());
    };
    addButton(Command("Command8", text::cancelar, [this] { close(); }));
    addButton(Command("Command7", text::continuar, accept), Role::main);
}

}
