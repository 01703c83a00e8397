#include "road/ui/side_panels.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "setup/texts.h"

#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QMouseEvent>

namespace road {

using platform::as;
using platform::named;

LimitPanel::LimitPanel()
    : QGroupBox(text::foraDeControl.trimmed())
    , winner_(named(new QLabel, "Text3(0)"))
    , percent_(new platform::EntryBox("Text3(1)", platform::EntryKind::decimal, 5))
    , minutes_(named(new QLabel, "Text3(2)"))
    , limit_(named(as("figure", new QLabel), "Text3(3)"))
{
    setObjectName("Frame2");
    winner_->setToolTip(text::winnersTimeThatCounts);
    percent_->setLimits(0, 199);
    percent_->setToolTip(text::entraElDeTancamentDeControl.trimmed());
    percent_->setAlignment(Qt::AlignRight);
    percent_->setFixedWidth(fontMetrics().horizontalAdvance("00000") + 20);
    connect(percent_, &platform::EntryBox::entered, this, &LimitPanel::takePercent);
    connect(percent_, &QLineEdit::editingFinished, this, &LimitPanel::takePercent);

    // Wide enough from the beginning, so that nothing moves when the winner arrives.
    limit_->setText("00:00:00");
    limit_->ensurePolished();
    limit_->setMinimumWidth(limit_->sizeHint().width() + 4);
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(12, 8, 12, 10);
    grid->setHorizontalSpacing(12);
    grid->setVerticalSpacing(2);
    int column = 0;
    const auto add = [&](const QString& caption, QWidget* value) {
        grid->addWidget(as("quiet", new QLabel(caption)), 0, column);
        grid->addWidget(value, 1, column++, Qt::AlignVCenter);
    };
    add(text::temps1Text1573.trimmed(), winner_);
    add("%", percent_);
    add(text::minuts.trimmed(), minutes_);
    add(text::fc.trimmed(), limit_);
}

void LimitPanel::takePercent()
{
    const bool isNew = percent_->isModified() && percent_->fault().isEmpty();
    percent_->setModified(false);
    Q_EMIT percentEntered(isNew ? platform::parseDecimal(percent_->text()) : std::nullopt);
}

void LimitPanel::display(const FinishEntry& entry)
{
    const auto percent = entry.book().percent();
    const auto winner = entry.book().winner();
    const auto limit = entry.book().limit();
    setEnabled(percent.has_value());
    winner_->setText(winner ? winner->text() : QString());
    if (!percent_->hasFocus())
        percent_->setText(
            percent && !entry.book().haveRacesDifferentLimits() ? platform::decimalText(*percent, u',') : QString());
    minutes_->setText(limit && winner ? QString::number((*limit - *winner).seconds() / 60) : QString());
    limit_->setText(limit ? limit->text() : QString("--:--:--"));
}

WaitingList::WaitingList()
    : Grid("List1")
    , rows_({
          {text::dorsal, 4, Qt::AlignRight, [](const FinishEntry::Row& r) { return QString::number(r->dorsal); }},
          {text::cognomsNom, 0, Qt::AlignLeft, [](const FinishEntry::Row& r) { return common::shownName(*r); }},
      })
{
    setRows(&rows_);
    setToolTip(text::clicEntrarTempsDobleClicAgafar.trimmed());
    horizontalHeader()->hide();
}

void WaitingList::display(const FinishEntry& entry)
{
    auto waiting = entry.book().onTheRoad();
    if (waiting != rows_.entries())
        rows_.show(std::move(waiting));
    // Once the picked rider has left the list, his mark would pass to the next one.
    if (!entry.atTheBoxes() && !hasFocus())
        clearSelection();
    setEnabled(entry.accepts(FinishBox::dorsal) && !entry.givesSeconds());
}

void WaitingList::pick(int row)
{
    if (const auto* rider = rows_.at(row))
        Q_EMIT picked((*rider)->dorsal);
}

void WaitingList::keyPressEvent(QKeyEvent* event)
{
    if (platform::isEnter(*event))
        pick(currentRow());
    else
        Grid::keyPressEvent(event);
}

void WaitingList::mouseReleaseEvent(QMouseEvent* event)
{
    Grid::mouseReleaseEvent(event);
    // By the second click another rider may have moved up under the pointer.
    if (!std::exchange(secondClick_, false) && event->button() == Qt::LeftButton)
        pick(indexAt(event->pos()).row());
}

void WaitingList::mouseDoubleClickEvent(QMouseEvent*)
{
    secondClick_ = true;
    Q_EMIT pickedTwice();
}

}
