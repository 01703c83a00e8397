#include "track/ui/results/entry_panel.h"

#include "common/ui/typed_ahead.h"
#include "platform/ui/boxes/enter_key.h"
#include "road/texts.h"
#include "setup/texts.h"
#include "track/texts.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>

#include <utility>

namespace track {

using platform::as;
using platform::Command;
using platform::EntryBox;
using platform::EntryKind;
using platform::indexed;
using Precision = common::TimeBox::Precision;

namespace {

/// More than any bib, laps or points: a time that is typed there must be refused, not cut to fit.
constexpr int longestTyped = 12;

}

EntryPanel::EntryPanel(
    platform::Window& window, const Meeting& meeting, ResultEntry& entry, std::function<void()> entered)
    : window_(window)
    , meeting_(meeting)
    , entry_(entry)
    , entered_(std::move(entered))
    , time_(new common::TimeBox("Text1(1)", precision_))
    , precisions_(precisionChoice())
    , rider_(platform::named(as("figure", new QLabel), "rider"))
    , hint_(platform::named(as("caption", new QLabel), "hint"))
    , inserting_(platform::named(as("mode", new QLabel), "inserting"))
{
    as("untitled", this)->setObjectName("Frame1");
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(12, 4, 12, 6);
    grid->setHorizontalSpacing(12);
    grid->setVerticalSpacing(2);
    addField(grid, ResultPart::bib, as("caption", new platform::Label(text::entrarDorsal)),
        new EntryBox("Text1(0)", EntryKind::digits, longestTyped), 110);
    addField(grid, ResultPart::time, tickFor(ResultPart::time, text::entrarTemps), time_, 230);
    addField(grid, ResultPart::laps, tickFor(ResultPart::laps, text::lapsBehindLeader),
        new EntryBox("Text1(2)", EntryKind::signedDigits, longestTyped), 100);
    addField(grid, ResultPart::points, tickFor(ResultPart::points, text::punts),
        new EntryBox("Text1(3)", EntryKind::signedDigits, longestTyped), 100);

    platform::on(fields_.at(ResultPart::bib).box, &QLineEdit::textEdited, &window_, [this] { underWay_.goOn(); });

    // No words may widen the window.
    for (QLabel* label : {rider_, hint_})
        label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    auto* who = new QHBoxLayout;
    who->addWidget(inserting_, 0, Qt::AlignVCenter);
    who->addWidget(rider_, 1);
    auto* above = new QHBoxLayout;
    above->setSpacing(16);
    above->addWidget(precisions_);
    above->addWidget(hint_, 1);
    grid->addLayout(above, 0, 4);
    grid->addLayout(who, 1, 4);
    grid->setColumnStretch(4, 1);
}

void EntryPanel::addField(QGridLayout* grid, ResultPart part, QWidget* caption, EntryBox* box, int width)
{
    as("big", box)->setAlignment(Qt::AlignRight);
    box->setFixedWidth(width);
    grid->addWidget(caption, 0, int(part));
    grid->addWidget(box, 1, int(part));
    fields_[part] = {caption, box};
    box->installEventFilter(this);
    platform::on(box, &EntryBox::entered, &window_, [this] { enter(); });
}

/// A proposed time may be longer than the box shows.
void EntryPanel::enter()
{
    const EntryBox* box = fields_.at(entry_.box()).box;
    const bool isProposed = box == time_ && !box->isModified();
    entry_.enter(isProposed ? entry_.proposal() : box->text(), fraction());
    entered_();
}

void EntryPanel::enterWhatStands()
{
    if (const EntryBox* box = fields_.at(entry_.box()).box; box->isModified() && !box->text().isEmpty())
        enter();
}

void EntryPanel::finishRider()
{
    if (entry_.rider() && (entry_.box() != ResultPart::time || time_->time()))
        enterWhatStands();
}

qsizetype EntryPanel::fraction() const
{
    return time_->form().section(u':', 3).size();
}

bool EntryPanel::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    if (key.key() == Qt::Key_Tab && key.modifiers() == Qt::NoModifier && leadsOn()) {
        platform::pressEnter(awaitedBox());
        return true;
    }
    return watched == time_ && common::isFigure(key) && endsTime(event);
}

/// Tab does what Enter does. Only from an empty bib box does it leave the boxes.
bool EntryPanel::leadsOn() const
{
    return entry_.box() != ResultPart::bib || !fields_.at(ResultPart::bib).box->text().isEmpty();
}

/// The first figure writes over the proposed time. A whole time that was typed needs no Enter: the next figure ends it
/// and begins what is asked for then.
bool EntryPanel::endsTime(QEvent* figure)
{
    if (time_->hasSelectedText())
        return false;
    if (!time_->isModified())
        time_->clear();
    if (time_->text().size() != time_->form().size())
        return false;
    entry_.endTime(time_->text(), fraction());
    entered_();
    QApplication::sendEvent(awaitedBox(), figure);
    return true;
}

QWidget* EntryPanel::tickFor(ResultPart part, const QString& caption)
{
    const auto toggle = [this, part] {
        finishRider();
        entry_.ask(part, !entry_.asks(part));
        entered_();
    };
    return window_.commands().checkBox(Command(indexed("Check3", int(part) - 1), caption, toggle)
                                           .ticked([this, part] { return entry_.asks(part); })
                                           .when([this] { return meeting_.discipline().hasOptionalBoxes(); }));
}

QWidget* EntryPanel::precisionChoice()
{
    auto* choice = new QWidget;
    auto* row = new QHBoxLayout(choice);
    row->setContentsMargins({});
    const std::pair<Precision, const char*> all[]
        = {{Precision::seconds, "Seg."}, {Precision::hundredths, "Cen."}, {Precision::thousandths, "Mil."}};
    for (const auto& each : all) {
        const auto choose = [this, wanted = each.first] {
            precision_ = wanted;
            display();
        };
        row->addWidget(window_.commands().radioButton(
            Command(indexed("Option1", row->count()), each.second, choose).ticked([this, wanted = each.first] {
                return precision_ == wanted;
            })));
    }
    return choice;
}

void EntryPanel::takeEvent()
{
    if (std::exchange(event_, meeting_.event().clau) == meeting_.event().clau)
        return; // the operator's precision stays
    precision_ = meeting_.discipline() == Discipline::Name::scratch ? Precision::seconds : Precision::thousandths;
}

void EntryPanel::display()
{
    const Entrant* rider = entry_.rider();
    const Field& awaited = fields_.at(entry_.box());
    time_->setPrecision(precision_);
    // The focus moves first, or Qt would pass it on by itself from a box that is switched off.
    awaited.box->show();
    awaited.box->setEnabled(true);
    awaited.box->setFocus();
    for (const auto& [part, field] : fields_) {
        const bool isAwaited = part == entry_.box();
        const bool isShown = isAwaited || part == ResultPart::bib || isAmong(part, meeting_.discipline().typed);
        field.caption->setVisible(isShown);
        field.box->setVisible(isShown);
        field.box->setEnabled(isAwaited);
        field.box->clear();
    }
    precisions_->setVisible(!time_->isHidden());
    if (rider)
        fields_.at(ResultPart::bib).box->setText(QString::number(rider->dorsal));
    awaited.box->setText(entry_.proposal());
    // The end of a proposed time can be typed anew; a number is written over.
    if (awaited.box != time_)
        awaited.box->selectAll();

    hint_->setText(entry_.hint());
    displayRider();
}

void EntryPanel::displayRider()
{
    const std::optional<int> place = entry_.placeOfNext();
    inserting_->setVisible(place.has_value());
    inserting_->setText(text::insertingAtPlace.with(place.value_or(0)));
    if (const Entrant* rider = entry_.rider())
        rider_->setText(nameOf(*rider));
    else
        rider_->setText(entry_.box() == ResultPart::bib ? QString() : QString(text::nobodyAtTheBoxes));
}

void EntryPanel::choose(int id)
{
    const int before = entry_.chosen();
    if (before == 0)
        return;
    const EntryBox* box = fields_.at(entry_.box()).box;
    if (before != id)
        keepBegunBib([&] {
            entry_.choose(id, box->isModified() ? box->text() : QString());
            entered_();
        });
    awaitedBox()->setFocus();
}

QString EntryPanel::begunBib() const
{
    const EntryBox* box = fields_.at(ResultPart::bib).box;
    return box->isEnabled() && box->isModified() ? box->text() : QString();
}

void EntryPanel::keepBegunBib(const std::function<void()>& work)
{
    const QString begun = begunBib();
    work();
    if (begun.isEmpty())
        return;
    EntryBox* box = fields_.at(ResultPart::bib).box;
    box->setText(begun);
    box->setModified(true);
}

void EntryPanel::enterUnseen(const QString& typed)
{
    finishRider();
    entry_.enterUnseen(begunBib() + typed);
    entered_();
}

void EntryPanel::offerBib(int dorsal)
{
    display();
    fields_.at(ResultPart::bib).box->setText(QString::number(dorsal));
    fields_.at(ResultPart::bib).box->selectAll();
}

bool EntryPanel::isTypingBib() const
{
    return underWay_.isTyped() && !begunBib().isEmpty();
}

void EntryPanel::typeOn(QKeyEvent* key)
{
    EntryBox* box = fields_.at(entry_.box()).box;
    box->setFocus();
    if (box->isModified())
        box->end(false);
    else if (box != time_)
        box->selectAll();
    QCoreApplication::sendEvent(box, key);
}

bool EntryPanel::isBox(const QWidget* control) const
{
    return std::any_of(fields_.begin(), fields_.end(), [&](const auto& each) { return each.second.box == control; });
}

}
