#include "setup/ui/laps/group_panel.h"

#include "capture/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "platform/ui/windows/window.h"
#include "setup/laps/race_choices.h"
#include "setup/texts.h"

#include <QGridLayout>

namespace setup {

using platform::Label;
using platform::NumberBox;
using racedata::LapSetup;
using racedata::StartType;

namespace {

constexpr int categoriesInARow = 4;

/// "Text2(1)" in the first group, "Text23(1)" in the third.
QString nameIn(int group, const QString& stem, int index = 1)
{
    return platform::indexed(group == 1 ? stem : stem + QString::number(group), index);
}

NumberBox* numberBox(const QString& name, NumberBox::Kind kind = NumberBox::Kind::whole)
{
    auto* box = new NumberBox(name, kind, 9999);
    box->setPlaceholderText("0");
    box->setFixedWidth(72);
    return box;
}

platform::Options* raceButtons(int group)
{
    auto* buttons = new platform::Options(QString("Option%1").arg(group + 2), 0,
        std::vector<platform::Text>(LapSetup::mostRaces, text::cursa), LapSetup::mostRaces);
    for (int race = 1; race <= LapSetup::mostRaces; ++race)
        buttons->setCaption(race - 1, QString("%1ª %2").arg(race).arg(text::cursa.trimmed()));
    return buttons;
}

}

GroupPanel::GroupPanel(const LapSetup& setup, int number)
    : number_(number)
    , races_(raceButtons(number))
    , openRaces_(platform::as("quiet", new Label))
    , laps_(numberBox(nameIn(number, "Text2")))
    , km_(numberBox(nameIn(number, "Text3"), NumberBox::Kind::decimal))
    , interval_(numberBox(nameIn(number, "Text4"), NumberBox::Kind::minutes))
{
    static constexpr std::array names = {text::grup1, text::grup2, text::grup3, text::grup4, text::grup5, text::grup6,
        text::grup7, text::grup8, text::grup9};
    platform::named(this, "Frame3", number);
    const racedata::LapGroup& group = setup.group(number);
    boxes_ = {laps_, km_, interval_};

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 8, 0, 0);
    QGridLayout* own = platform::Window::sheet(column, names.at(size_t(number - 1)));
    own->addWidget(races_, 0, 0);
    own->addWidget(openRaces_, 1, 0);
    own->addLayout(figures(), 2, 0);
    platform::Window::sheet(column, text::categories, 1)->addLayout(categories(group), 0, 0, Qt::AlignTop);

    laps_->setNumber(group.voltes);
    km_->setNumber(group.km);
    interval_->setNumber(group.interval);
    if (setup.start == StartType::byCategories)
        showStarts(group);
    showRaces(setup);
    offerStarts(setup.start);
}

QGridLayout* GroupPanel::figures()
{
    auto* grid = new QGridLayout;
    grid->addWidget(new Label(text::nDeVoltes.caption()), 0, 0);
    grid->addWidget(laps_, 0, 1);
    grid->addWidget(new Label(text::kmsTotals2667), 0, 3);
    grid->addWidget(km_, 0, 4);
    grid->addWidget(new Label(text::intervalDeSortida.caption()), 0, 6);
    grid->addWidget(interval_, 0, 7);
    grid->addWidget(new Label(text::minuts), 0, 8);
    grid->addWidget(platform::as("quiet", new Label(text::sinceStartOfRace)), 0, 9);
    for (const int gap : {2, 5})
        grid->setColumnMinimumWidth(gap, 16);
    grid->setColumnStretch(10, 1);
    return grid;
}

QGridLayout* GroupPanel::categories(const racedata::LapGroup& group)
{
    auto* grid = new QGridLayout;
    grid->setVerticalSpacing(4);
    for (const racedata::GroupCategory& category : group.categories) {
        const int place = int(offsets_.size());
        const int row = place / categoriesInARow;
        const int column = place % categoriesInARow * 3;
        auto* code = platform::named(new Label(category.code), nameIn(number_, "Label5", place + 1));
        NumberBox* offset = platform::withTip(
            text::offsetOfCategory, numberBox(nameIn(number_, "Text1", place + 1), NumberBox::Kind::minutes));
        offsets_[category.code] = offset;
        boxes_.push_back(offset);
        code->setMinimumWidth(52);
        grid->addWidget(code, row, column);
        grid->addWidget(offset, row, column + 1);
    }
    if (offsets_.isEmpty())
        grid->addWidget(platform::as("quiet", new Label(text::groupHasNoCategories)), 0, 0);
    for (int place = 0; place < categoriesInARow; ++place)
        grid->setColumnStretch(place * 3 + 2, 1);
    return grid;
}

void GroupPanel::showRaces(const LapSetup& setup)
{
    const RaceChoice choice = raceChoiceOf(setup, number_);
    races_->choose(setup.group(number_).race - 1);
    enableOptions(*races_, [&](int place) { return choice.offers(place + 1); });
    openRaces_->setText(text::groupsOfRaces.with(groupsOpenToRaces(setup)));
    openRaces_->setVisible(setup.races > 1);
}

void GroupPanel::offerStarts(StartType start)
{
    interval_->setEnabled(start == StartType::byGroups);
    for (NumberBox* offset : offsets_)
        offset->setEnabled(start == StartType::byCategories);
}

void GroupPanel::collect(LapSetup& setup) const
{
    racedata::LapGroup& group = setup.groups.at(size_t(number_ - 1));
    group.race = races_->chosen() + 1;
    group.voltes = laps_->number();
    group.km = km_->number();
    group.interval = setup.start == StartType::byGroups ? interval_->number() : 0;
    for (racedata::GroupCategory& category : group.categories)
        category.minutes = setup.start == StartType::byCategories ? offsets_[category.code]->number() : group.interval;
}

racedata::LapGroup GroupPanel::starts() const
{
    racedata::LapGroup starts{.interval = interval_->number()};
    for (const auto& [code, offset] : offsets_.asKeyValueRange())
        starts.categories.push_back({code, offset->number()});
    return starts;
}

void GroupPanel::showStarts(const racedata::LapGroup& starts)
{
    interval_->setNumber(starts.interval);
    for (const racedata::GroupCategory& category : starts.categories)
        if (NumberBox* offset = offsets_.value(category.code))
            offset->setNumber(category.minutes);
}

void enableOptions(const platform::Options& options, const std::function<bool(int place)>& isOn)
{
    int place = 0;
    for (QRadioButton* button : options.findChildren<QRadioButton*>())
        button->setEnabled(isOn(place++));
}

}
