#include "track/ui/event_sheet.h"

#include "setup/texts.h"
#include "track/texts.h"

#include <QVBoxLayout>

namespace track {

EventSheet::EventSheet(platform::Window& window, Meeting& meeting, std::function<void(int)> choose)
    : QGroupBox(text::prova.caption())
    , meeting_(meeting)
    , rows_(new QVBoxLayout(this))
    , events_(new platform::ChoiceBox("Combo1", meeting.keys()))
    , caption_(platform::withTip(text::eventCaptionTip, new platform::EntryBox("Text2")))
{
    setFixedWidth(320);
    rows_->setSpacing(8);
    rows_->addWidget(events_);
    rows_->addWidget(caption_);
    events_->setMaxVisibleItems(20);

    platform::on(events_, &QComboBox::activated, &window, [&window, this, choose](int index) {
        window.attempt([&] {
            storeCaption();
            choose(index);
        });
        display();
    });
    platform::on(caption_, &QLineEdit::editingFinished, this, [&window, this] {
        if (caption_->isModified() && !window.attempt([this] { storeCaption(); }))
            display();
    });
    display();
}

void EventSheet::display()
{
    events_->setCurrentIndex(meeting_.provaActual());
    caption_->setText(meeting_.event().titol);
}

void EventSheet::storeCaption()
{
    if (!caption_->isModified())
        return;
    caption_->setModified(false);
    meeting_.rename(caption_->text());
}

}
