#include "riders/ui/list/view_bar.h"

#include "platform/ui/window.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <QButtonGroup>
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
    button->setToolTip(tip.trimmed());
    button->setCheckable(true);
    button->setFocusPolicy(Qt::TabFocus);
    return button;
}

/// With an unknown number none of them.
void check(QButtonGroup* group, int number)
{
    group->setExclusive(false);
    for (QAbstractButton* button : group->buttons())
        button->setChecked(group->id(button) == number);
    group->setExclusive(true);
}

}

ViewBar::ViewBar()
    : raceRow_(new QHBoxLayout)
    , races_(new QButtonGroup(this))
    , sorted_(named(new QCheckBox, "Check1"))
    , alwaysSorted_(named(new QLabel(text::ordenatPer.caption()), "Label1"))
    , order_(as("quiet", named(new QLabel, "LabelTipusdeMaster")))
    , trackEvents_(named(new QCheckBox(text::seleccionarProvesPistaDisputarDclick.trimmed()), "Check2"))
    , repeatedBibs_(named(new QCheckBox(text::repeatedBibsAllowed), "Check4"))
    , sets_(new QButtonGroup(this))
{
    auto* bar = new QHBoxLayout(this);
    bar->setContentsMargins({});
    bar->setSpacing(8);
    raceRow_->setSpacing(4);
    bar->addLayout(raceRow_);
    bar->addWidget(sorted_);
    bar->addWidget(alwaysSorted_);
    bar->addWidget(order_, 1);
    bar->addWidget(trackEvents_);
    bar->addWidget(repeatedBibs_);
    sorted_->setFocusPolicy(Qt::TabFocus);
    repeatedBibs_->setFocusPolicy(Qt::TabFocus);
    trackEvents_->setEnabled(false); // riders are entered into events where track meetings are timed

    auto* setRow = new QHBoxLayout;
    setRow->setSpacing(4);
    bar->addLayout(setRow);
    for (const auto& [set, caption, tip] : setButtons) {
        QToolButton* button = choice("Command29", int(sets_->buttons().size()), caption, tip);
        sets_->addButton(button, int(set));
        setRow->addWidget(button);
    }

    connect(races_, &QButtonGroup::idClicked, this, &ViewBar::raceChosen);
    connect(sorted_, &QCheckBox::clicked, this, &ViewBar::sortedChosen);
    connect(repeatedBibs_, &QCheckBox::clicked, this, &ViewBar::repeatedBibsChosen);
    connect(sets_, &QButtonGroup::idClicked, this, [this](int set) { Q_EMIT columnsChosen(ColumnSet(set)); });
}

void ViewBar::build(const RiderList& list)
{
    const ListSetting& setting = list.setting();
    sorted_->setVisible(setting.isRace());
    alwaysSorted_->setVisible(!setting.isRace());
    trackEvents_->setVisible(setting.mode == ListSetting::Mode::track);
    repeatedBibs_->setVisible(rules::repeatedBibsOffered.holdsFor(setting.kind));

    // A button stays, since this may be its own work.
    const auto& races = list.races();
    for (int number = int(races_->buttons().size()); number < int(races.size()); ++number) {
        const QString tip = number ? text::raceOfEvent.with(number) : text::totaLaInscripcio;
        races_->addButton(choice("Command1", number, {}, tip), number);
        raceRow_->addWidget(races_->button(number));
        if (number > 0)
            setTabOrder(races_->button(number - 1), races_->button(number));
    }
    for (QAbstractButton* button : races_->buttons()) {
        const auto number = size_t(races_->id(button));
        button->setVisible(races.size() > 1 && number < races.size());
        button->setText(number < races.size() ? races[number].caption : QString());
    }
}

void ViewBar::display(const RiderList& list)
{
    check(races_, list.race().number);
    check(sets_, int(list.view().set));
    sorted_->setChecked(list.isSorted());
    sorted_->setText((list.isSorted() ? text::ordenatPer : text::senseOrdenar).caption());
    order_->setText(list.isSorted() ? list.order().label.caption() : QString());
    repeatedBibs_->setChecked(list.setting().record.dorsalsRepetits == 1);
}

}
