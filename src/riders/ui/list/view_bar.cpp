#include "riders/ui/list/view_bar.h"

#include "platform/ui/controls/cut_label.h"
#include "platform/ui/windows/window.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QToolButton>

namespace riders {

using platform::as;
using platform::named;

namespace {

const struct {
    ColumnSet set;
    const char* caption;
    platform::Text tip;
} setButtons[] = {
    {ColumnSet::format, "FO", text::columnsFormat},
    {ColumnSet::transponders, "TR", text::columnsTransponders},
    {ColumnSet::all, "TO", text::columnsAll},
    {ColumnSet::punts, "UCI", text::columnsRankings},
};

QToolButton* choice(const char* name, int index, const QString& caption, const QString& tip)
{
    auto* button = as("choice", named(new QToolButton, name, index));
    button->setText(caption);
    button->setToolTip(tip);
    button->setCheckable(true);
    button->setFocusPolicy(Qt::TabFocus);
    return button;
}

}

ViewBar::ViewBar()
    : races_(new common::RaceButtons("Command1"))
    , sorted_(named(new QCheckBox, "Check1"))
    , alwaysSorted_(named(new platform::Label(text::ordenatPer.caption()), "Label1"))
    , order_(as("quiet", named(new platform::CutLabel, "LabelTipusdeMaster")))
    , trackEvents_(named(new platform::CheckBox(text::seleccionarProvesPistaDisputarDclick), "Check2"))
    , repeatedBibs_(named(new platform::CheckBox(text::repeatedBibsAllowed), "Check4"))
{
    auto* bar = new QHBoxLayout(this);
    bar->setContentsMargins({});
    bar->setSpacing(8);
    bar->addWidget(sorted_);
    bar->addWidget(alwaysSorted_);
    bar->addWidget(order_, 1);
    order_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    bar->addWidget(trackEvents_);
    bar->addWidget(repeatedBibs_);
    sorted_->setFocusPolicy(Qt::TabFocus);
    repeatedBibs_->setFocusPolicy(Qt::TabFocus);
    trackEvents_->setFocusPolicy(Qt::TabFocus);
    trackEvents_->setToolTip(text::dolbleclickSobreCorredorPermet);
    connect(trackEvents_, &QCheckBox::clicked, this, &ViewBar::trackEventsChosen);

    auto* setRow = new QHBoxLayout;
    setRow->setSpacing(4);
    bar->addLayout(setRow);
    for (const auto& [set, caption, tip] : setButtons) {
        QToolButton* button = choice("Command29", int(sets_.size()), caption, tip);
        connect(button, &QToolButton::clicked, this, [this, set = set] { Q_EMIT columnsChosen(set); });
        sets_.emplace(set, button);
        setRow->addWidget(button);
    }

    connect(races_, &common::RaceButtons::chosen, this, &ViewBar::raceChosen);
    connect(sorted_, &QCheckBox::clicked, this, &ViewBar::sortedChosen);
    connect(repeatedBibs_, &QCheckBox::clicked, this, &ViewBar::repeatedBibsChosen);
}

void ViewBar::build(const RiderList& list)
{
    const ListSetting& setting = list.setting();
    sorted_->setVisible(setting.isRace());
    alwaysSorted_->setVisible(!setting.isRace());
    trackEvents_->setVisible(setting.mode == ListSetting::Mode::track);
    repeatedBibs_->setVisible(rules::mayRepeatBibs.holdsFor(setting.kind));

    std::vector<common::RaceButtons::Choice> races;
    for (const ListRace& race : list.races())
        races.push_back({race.number, race.caption, race.number ? race.name() : text::totaLaInscripcio});
    races_->offer(races);
}

void ViewBar::display(const RiderList& list)
{
    races_->setCurrent(list.race().number);
    // A filter may show columns that have no button.
    for (const auto& [set, button] : sets_)
        button->setChecked(set == list.view().set);
    sorted_->setChecked(list.isSorted());
    sorted_->setText((list.isSorted() ? text::ordenatPer : text::senseOrdenar).caption());
    order_->setText(list.isSorted() ? list.order().label.caption() : QString());
    order_->setToolTip(order_->text());
    constexpr int mostRoom = 130; // the box of the club gives way to the usual orders
    order_->setMinimumWidth(std::min(order_->sizeHint().width(), mostRoom));
    repeatedBibs_->setChecked(list.setting().record.dorsalsRepetits == 1);
}

void ViewBar::showTrackEvents(bool chosen)
{
    trackEvents_->setChecked(chosen);
}

}
