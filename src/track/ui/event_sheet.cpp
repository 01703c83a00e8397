#include "track/ui/event_sheet.h"

#include "setup/texts.h"
#include "track/texts.h"

#include <QVBoxLayout>

namespace track {

namespace {

class EventBox : public platform::ChoiceBox {
public:
    EventBox(const QStringList& events, std::function<void()> beforeOpening)
        : ChoiceBox("Combo1", events)
        , beforeOpening_(std::move(beforeOpening))
    {
    }
    void showPopup() override
    {
        beforeOpening_();
        ChoiceBox::showPopup();
    }

private:
    const std::function<void()> beforeOpening_;
};

}

EventSheet::EventSheet(platform::Window& window, Meeting& meeting, std::function<void(int)> choose)
    : QGroupBox(text::prova.caption())
    , meeting_(meeting)
    , rows_(new QVBoxLayout(this))
    , events_(new EventBox(meeting.keys(), [this] { readAgain(); }))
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

void EventSheet::readAgain()
{
    if (!meeting_.readAgain())
        return;
    events_->setChoices(meeting_.keys());
    display();
}

void EventSheet::storeCaption()
{
    if (!caption_->isModified())
        return;
    caption_->setModified(false);
    meeting_.rename(caption_->text());
}

}
