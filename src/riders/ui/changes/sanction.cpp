#include "riders/ui/changes/sanction.h"

#include "common/texts.h"
#include "common/ui/date_box.h"
#include "common/values/dates.h"
#include "common/values/names.h"
#include "platform/text/dotted.h"
#include "platform/ui/windows/window.h"
#include "racedata/entries/sanctions.h"
#include "riders/texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace riders {

namespace {

class FormSancio : public platform::Window {
public:
    FormSancio(QWidget* opener, const racedata::Rider& rider, platform::Reply<std::optional<QDate>> chosen)
        : Window("Frame1", opener)
        , date_(new common::DateBox("Text2"))
        , chosen_(std::move(chosen))
    {
        setTitle(common::fullName(rider), platform::dotted({rider.categoria, rider.club, rider.publicitat}));
        auto* grid = sheet(body(), text::sanctionTitle);
        auto* help = platform::as("quiet", new platform::Label(text::entraDataAcabaSancioPulsaContinuar));
        help->setWordWrap(true);
        grid->addWidget(help, 0, 0, 1, 2);
        grid->addWidget(new platform::Label(text::sanctionEnd), 1, 0);
        grid->addWidget(date_, 1, 1);
        constexpr int roomForTheCalendar = 210;
        grid->setRowMinimumHeight(2, roomForTheCalendar);
        if (const auto end = racedata::fiSancio(rider.hora))
            date_->setText(end->toString("dd/MM/yyyy"));
        addButton("Command4(1)", text::sanctionLift, Role::aside, [this] { answer({}); });
        auto* accept = addButton("Command4(0)", text::continuar.caption(), Role::main, [this] {
            const auto end = common::parseDate(date_->text());
            if (end)
                answer(end);
            else
                say(text::dataEstaMalEntradaEntralaFormat, date_);
        });
        setTabOrder(date_, accept);
        resize(560, sizeHint().height());
    }

private:
    void answer(const std::optional<QDate>& end)
    {
        close();
        chosen_(end);
    }

    common::DateBox* date_;
    platform::Reply<std::optional<QDate>> chosen_;
};

}

void editSanction(QWidget* opener, const racedata::Rider& rider, platform::Reply<std::optional<QDate>> chosen)
{
    platform::Window::open(new FormSancio(opener, rider, std::move(chosen)));
}

}
