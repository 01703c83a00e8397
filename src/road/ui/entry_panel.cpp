#include "road/ui/entry_panel.h"

#include "capture/texts.h"
#include "common/ui/time_box.h"
#include "platform/ui/windows/window.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/entry_prompts.h"
#include "road/texts.h"
#include "tools/texts.h"

#include <QButtonGroup>
#include <QFocusEvent>
#include <QGridLayout>
#include <QLabel>
#include <QRadioButton>

namespace road {

using platform::as;
using platform::EntryKind;
using platform::named;

namespace {
/// More than any bib, number of laps or hundredths: a time that is keyed there must be refused, not cut to fit.
constexpr int longestKeyed = 12;
}

EntryPanel::EntryPanel(QWidget* message)
    : QGroupBox(text::arribada.trimmed())
    , timesCaption_(as("quiet", new QLabel(text::entradaDeTemps.trimmed())))
    , searchCaption_(as("quiet", new QLabel(text::searchBib.trimmed())))
    , search_(new platform::EntryBox("Text4", EntryKind::digits, longestKeyed))
    , countCaption_(as("quiet", new QLabel(text::arribats.caption())))
    , count_(named(as("figure", new QLabel), "count"))
    , mode_(named(as("mode", new QLabel), "mode"))
    , rider_(named(as("figure", new QLabel), "rider"))
    , notes_(new QHBoxLayout)
    , grid_(new QGridLayout)
{
    setObjectName("Frame3");
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(12, 6, 12, 6);
    rows->setSpacing(4);
    rows->addLayout(grid_);
    rows->addLayout(notes_);
    notes_->setSpacing(12);
    notes_->addWidget(mode_);
    notes_->addWidget(rider_);
    notes_->addWidget(message, 1);
    grid_->setHorizontalSpacing(12);
    grid_->setVerticalSpacing(2);

    auto* dorsal = new platform::EntryBox("Text1(0)", EntryKind::digits, longestKeyed);
    auto* voltes = new platform::EntryBox("Text1(1)", EntryKind::digits, longestKeyed);
    auto* centesimes = new platform::EntryBox("Text22", EntryKind::decimal, longestKeyed);
    addField(FinishBox::dorsal, text::dorsal, dorsal, text::esperaEntradaUnDorsal, "00000");
    addField(FinishBox::voltes, text::voltes1343, voltes, text::enterLapsLost, "000000");
    addField(FinishBox::temps, text::hhMmSs, new common::TimeBox("Text2"), text::entraElTemps, "00:00:000");
    addField(FinishBox::centesimes, text::cent, centesimes, text::entraLesCentessimes, "00000");
    dorsal->installEventFilter(this);

    ties_ = addChoice("Option2",
        {{text::normal, text::entradaNormalPerOrdreArribada},
            {text::exaequo, text::entradaCorredorsExaequoOrdenaDorsal}});
    times_ = addChoice("Option3",
        {{text::activar, text::demanaTempsCadaCorredorEntrat}, {text::desactivar, text::noDemanaTempsIPosaAnterior}});
    connect(ties_, &QButtonGroup::idClicked, this, [this](int choice) { Q_EMIT tiesChosen(choice == 1); });
    connect(times_, &QButtonGroup::idClicked, this, [this](int choice) { Q_EMIT timesChosen(choice == 0); });
    search_->setToolTip(text::entraElDorsalQueVolsLocalitzar.trimmed());
    search_->setFixedWidth(searchCaption_->sizeHint().width());
    searchCaption_->setBuddy(search_);
    connect(search_, &platform::EntryBox::entered, this, [this] {
        const QString wanted = search_->text();
        search_->clear();
        Q_EMIT searched(wanted);
    });
    // The window keeps its width when the list fills.
    constexpr int mostCounted = 999;
    showCount(mostCounted, mostCounted);
    count_->ensurePolished();
    count_->setMinimumWidth(count_->sizeHint().width());
    count_->clear();
    layOut(false);
}

void EntryPanel::addField(FinishBox box, const platform::Text& caption, platform::EntryBox* edit,
    const platform::Text& tip, const QString& widest)
{
    as("big", edit);
    edit->setAlignment(Qt::AlignRight);
    edit->setToolTip(tip.trimmed());
    QFont large = edit->font();
    large.setPointSize(20);
    large.setBold(true);
    edit->setFixedWidth(QFontMetrics(large).horizontalAdvance(widest) + 20);
    connect(edit, &platform::EntryBox::entered, this, [this, box, edit] { Q_EMIT entered(box, edit->text()); });
    auto* label = as("quiet", new QLabel(caption.trimmed()));
    label->setBuddy(edit);
    fields_.push_back({box, label, edit});
}

QButtonGroup* EntryPanel::addChoice(
    const QString& name, const std::vector<std::pair<platform::Text, platform::Text>>& choices)
{
    auto* group = new QButtonGroup(this);
    for (const auto& [caption, tip] : choices) {
        const int id = int(group->buttons().size());
        auto* button = named(new QRadioButton(caption.trimmed()), name, id);
        button->setToolTip(tip.trimmed());
        button->setFocusPolicy(Qt::TabFocus);
        group->addButton(button, id);
    }
    return group;
}

void EntryPanel::layOut(bool narrow)
{
    while (QLayoutItem* item = grid_->takeAt(0))
        delete item;
    notes_->setDirection(narrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    // No name may widen the strip.
    for (QLabel* note : {mode_, rider_})
        note->setSizePolicy(narrow ? QSizePolicy::Ignored : QSizePolicy::Preferred, QSizePolicy::Preferred);
    // Messages stand under the name there, and do not move.
    QSizePolicy ofRider = rider_->sizePolicy();
    ofRider.setRetainSizeWhenHidden(narrow);
    rider_->setSizePolicy(ofRider);
    int place = 0;
    for (const Field& field : fields_) {
        const int row = narrow ? 2 * (place / 2) : 0;
        const int column = narrow ? place % 2 : place;
        grid_->addWidget(field.caption, row, column, Qt::AlignBottom);
        grid_->addWidget(field.edit, row + 1, column, 1, 1);
        ++place;
    }
    auto* options = new QGridLayout;
    options->setVerticalSpacing(2);
    options->setHorizontalSpacing(20);
    options->addWidget(timesCaption_, 0, 1);
    for (const int choice : {0, 1}) {
        options->addWidget(ties_->button(choice), choice + 1, 0);
        options->addWidget(times_->button(choice), choice + 1, 1);
    }
    if (narrow) {
        grid_->addLayout(options, 4, 0, 1, 2);
    } else {
        grid_->addLayout(options, 0, place, 2, 1);
        grid_->addWidget(searchCaption_, 0, place + 2, Qt::AlignBottom);
        grid_->addWidget(search_, 1, place + 2, Qt::AlignVCenter);
        grid_->addWidget(countCaption_, 0, place + 4, Qt::AlignBottom);
        grid_->addWidget(count_, 1, place + 4, Qt::AlignVCenter);
    }
    for (const int gap : {1, 3})
        grid_->setColumnStretch(place + gap, narrow ? 0 : 1);
    for (QWidget* wide : {static_cast<QWidget*>(searchCaption_), static_cast<QWidget*>(search_),
             static_cast<QWidget*>(countCaption_), static_cast<QWidget*>(count_),
             static_cast<QWidget*>(ties_->button(0)), static_cast<QWidget*>(ties_->button(1))})
        wide->setVisible(!narrow);
}

void EntryPanel::setNarrow(bool narrow)
{
    layOut(narrow);
}

platform::EntryBox* EntryPanel::boxOf(FinishBox box) const
{
    for (const Field& field : fields_)
        if (field.box == box)
            return field.edit;
    return nullptr;
}

void EntryPanel::display(const FinishEntry& entry)
{
    const FinishBoxes& boxes = entry.boxes();
    const QString texts[] = {boxes.dorsal, boxes.voltes, boxes.temps, boxes.centesimes};
    for (size_t i = 0; i < fields_.size(); ++i) {
        fields_[i].edit->setText(texts[i]);
        fields_[i].edit->setEnabled(entry.accepts(fields_[i].box));
    }
    setTitle(entry.showsWithdrawn() ? text::shortWithdrawn.trimmed() : text::arribada.trimmed());
    mode_->setText(modeName(entry));
    mode_->setVisible(!mode_->text().isEmpty());
    rider_->setText(riderAtTheBoxes(entry));
    rider_->setVisible(!rider_->text().isEmpty());
    ties_->button(entry.entersTies())->setChecked(true);
    times_->button(!entry.entersTimes())->setChecked(true);
}

void EntryPanel::showCount(int arrived, int registered)
{
    count_->setText(text::countOf.with(arrived, registered));
}

bool EntryPanel::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::FocusIn) {
        const auto reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason == Qt::MouseFocusReason || reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason)
            QMetaObject::invokeMethod(this, &EntryPanel::dorsalTaken, Qt::QueuedConnection);
    }
    return QGroupBox::eventFilter(object, event);
}

}
