#include "timetrial/ui/timing/arrival_panel.h"

#include "capture/texts.h"
#include "platform/ui/windows/window.h"
#include "racedata/rider.h"
#include "results/texts.h"
#include "timetrial/texts.h"
#include "timetrial/ui/trial_dialog.h"

#include <QEvent>
#include <QGridLayout>
#include <QListWidget>

namespace timetrial {

using platform::as;
using platform::Figure;
using platform::named;
using platform::on;
using platform::withTip;

namespace {

/// A long name is cut, and never widens the window.
QLabel* yielding(const char* role, const QString& name)
{
    QLabel* label = as(role, named(new QLabel, name));
    label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    return label;
}

}

ArrivalPanel::ArrivalPanel(const Trial& trial, const Timekeeper& timekeeper)
    : trial_(trial)
    , timekeeper_(timekeeper)
    , bib_(withTip(text::entradaDelDorsalQueArriba,
          as("big", new platform::NumberBox("Text3", platform::NumberBox::Kind::whole, racedata::highestBib))))
    , time_(withTip(text::entradaTempsDorsalArriba, as("big", new common::TimeBox("Text4", precisionOf(trial)))))
    , waiting_(yielding("caption", "Label7(0)"))
    , name_(yielding("figure", "Label5(0)"))
    , details_(yielding("", "Label9"))
    , running_(new Figure("Label20(0)", text::tempsCorredor.caption(), Figure::Size::watched, Figure::Caption::above))
    , lowest_(new QHBoxLayout)
    , suggestions_(named(new QListWidget(this), "List2"))
{
    // A time that is typed here by mistake must not be cut to somebody's bib.
    bib_->setMaxLength(9);
    bib_->setAlignment(Qt::AlignRight);
    bib_->setFixedWidth(104);
    time_->setFixedWidth(trial.keepsThousandths() ? 190 : 176);
    running_->setMinimumWidth(trial.keepsThousandths() ? 170 : 158);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);

    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(12, 4, 12, 6);
    grid->setHorizontalSpacing(8);
    grid->setVerticalSpacing(0);
    grid->addWidget(as("caption", new platform::Label(text::dorsal)), 0, 0);
    grid->addWidget(as("caption", new platform::Label(text::tempsArribada)), 0, 1);
    grid->addWidget(bib_, 1, 0, 2, 1);
    grid->addWidget(time_, 1, 1, 2, 1);
    grid->setColumnMinimumWidth(2, 4);
    grid->addWidget(waiting_, 0, 3);
    grid->addWidget(name_, 1, 3);
    grid->addWidget(details_, 2, 3, 2, 1, Qt::AlignTop);
    grid->addWidget(running_, 0, 4, 3, 1, Qt::AlignRight | Qt::AlignTop);
    grid->setColumnStretch(3, 1);
    grid->setRowMinimumHeight(3, 8);
    lowest_->setSpacing(8);
    grid->addLayout(lowest_, 4, 0, 1, 5);

    suggestions_->setFocusPolicy(Qt::NoFocus);
    suggestions_->hide();
    bib_->installEventFilter(this);
    on(bib_, &QLineEdit::textEdited, this, [this] {
        closeSuggestions();
        underWay_.goOn();
        // What stands there was typed for another bib. On the track it is a ride that still needs one.
        if (!trial_.track())
            time_->clear();
        Q_EMIT dorsalTyped(bib_->whole());
    });
    on(suggestions_, &QListWidget::itemClicked, this, [this](const QListWidgetItem* item) {
        closeSuggestions();
        Q_EMIT dorsalTyped(item->text().toInt());
        bib_->setModified(true);
    });
}

ArrivalPanel::~ArrivalPanel()
{
    bib_->removeEventFilter(this);
}

bool ArrivalPanel::isTyping() const
{
    return underWay_.isTyped() && !bib_->text().isEmpty();
}

void ArrivalPanel::display()
{
    const int dorsal = timekeeper_.dorsal();
    if (bib_->whole() != dorsal) {
        bib_->setNumber(dorsal);
        if (!trial_.track())
            time_->clear();
        if (bib_->hasFocus())
            bib_->selectAll();
    }
    setTitle(nameOfPoint(trial_.puntControl()));

    // A time would be nobody's.
    if (dorsal == 0 && time_->text().isEmpty() && window()->focusWidget() == time_)
        bib_->setFocus();

    const Row starter = timekeeper_.awaited();
    if (dorsal == 0)
        waiting_->setText(text::enEsperaTempsSenseDorsal);
    else if (starter && trial_.isOfTeams())
        waiting_->setText(text::waitingForTeam.with(starter->club));
    else
        waiting_->setText(text::waitingForBib.with(dorsal));

    showRunningTime();

    QStringList details;
    if (starter && !trial_.track())
        details << text::tempSortida.trimmed() + u' ' + trial_.shown(starter->start(trial_.serieActual()));
    if (starter && !trial_.isOfTeams())
        details << details_->fontMetrics().elidedText(starter->publicitat, Qt::ElideRight, details_->width());
    details.resize(2); // so that the lists below stay where they are
    name_->setText(starter ? starter->name() : QString());
    details_->setText(details.join(u'\n'));
}

void ArrivalPanel::showRunningTime()
{
    const Row starter = timekeeper_.awaited();
    const TrialClock& clock = timekeeper_.clock();
    const bool rides = starter && clock.runs();
    showTime(*running_, trial_,
        rides ? racedata::elapsed(starter->start(trial_.serieActual()), clock.shown()) : std::nullopt);
}

void ArrivalPanel::suggest()
{
    bib_->clear();
    Q_EMIT dorsalTyped(0);
    suggestions_->clear();
    for (const int dorsal : proposaDorsals(trial_))
        suggestions_->addItem(QString::number(dorsal));
    if (suggestions_->count() == 0)
        return;
    // It hangs out of the sheet, so it belongs to the window.
    suggestions_->setParent(window());
    suggestions_->setGeometry({bib_->mapTo(window(), bib_->rect().bottomLeft()),
        QSize(bib_->width(), suggestions_->count() * suggestions_->sizeHintForRow(0) + 6)});
    suggestions_->show();
    suggestions_->raise();
}

bool ArrivalPanel::closeSuggestions()
{
    const bool wasOpen = suggestions_->isVisible();
    suggestions_->hide();
    return wasOpen;
}

bool ArrivalPanel::eventFilter(QObject*, QEvent* event)
{
    const bool isMouse = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseMove
        || event->type() == QEvent::MouseButtonDblClick;
    if (isMouse && isTyping())
        return true;
    // On the track the rider whose clock runs must stay in the box.
    if (event->type() == QEvent::MouseButtonPress && !(trial_.track() && timekeeper_.clock().runs()))
        platform::guarded(this, [this] { suggest(); });
    else if (event->type() == QEvent::FocusOut)
        closeSuggestions();
    else if (event->type() == QEvent::FocusIn)
        isTyping() ? bib_->end(false) : bib_->selectAll(); // the next bib never joins the figures of another
    return false;
}

void showTime(Figure& figure, const Trial& trial, std::optional<RaceTime> time)
{
    const QString seconds = time ? time->text() : QString();
    figure.setValue(seconds, trial.shown(time).mid(seconds.size()));
}

QString nameOfPoint(int point)
{
    static constexpr platform::Text names[] = {text::arribada, text::inter1, text::inter2, text::inter3, text::inter4};
    return names[point].trimmed();
}

}
