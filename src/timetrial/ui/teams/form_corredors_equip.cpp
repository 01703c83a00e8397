#include "timetrial/ui/teams/form_corredors_equip.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "common/ui/time_box.h"
#include "platform/failure.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/figure.h"
#include "platform/ui/grids/open_cell.h"
#include "racedata/rider.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "timetrial/texts.h"

#include <QGridLayout>
#include <QKeyEvent>

#include <algorithm>

namespace timetrial {

using common::RaceTime;
using common::TimeBox;
using platform::as;
using platform::Command;
using platform::named;
using platform::NumberBox;
using platform::on;
using Member = TeamArrival::Member;

namespace {

constexpr int boxesInARow = 11;

QString shown(std::optional<RaceTime> time)
{
    return time ? time->textWithThousandths().chopped(1) : QString();
}

NumberBox* bibBox(const QString& name)
{
    auto* box = new NumberBox(name, NumberBox::Kind::whole, racedata::highestBib);
    box->setFixedWidth(56);
    return box;
}

}

FormCorredorsEquip::FormCorredorsEquip(
    std::shared_ptr<common::Race> race, const racedata::Starter& team, QWidget* opener, OtherTeam otherTeam)
    : Window("FormCorredorsEquip", opener)
    , arrival_(std::move(race), team.club, team.time({}).value_or(RaceTime()))
    , otherTeam_(std::move(otherTeam))
    , rows_(columns())
    , grid_(platform::withTip(text::typeTheRealTime, as("large", new platform::Grid("MSFlexGrid3"))))
    , withdrawn_(bibBox("Text2"))
    , teamsWaiting_(new platform::Figure("teamsWaiting", text::teamsWaiting))
{
    setTitle(team.club, text::teamRidersTitle);
    setBandNote(team.tempsArribada + " - " + team.tempsSortida + " = " + shown(team.time({})));

    const QString words = otherTeam_ ? modeInWords() + u'\n' + text::otherTeamByF1 : modeInWords();
    auto* mode = as("caption", named(new platform::Label(words), "Label2"));
    mode->setWordWrap(true);
    body()->addWidget(mode);
    grid_->setRows(&rows_);
    body()->addWidget(grid_, 1);

    QGridLayout* order = sheet(body(), text::typeTheTeamsOrder.caption());
    for (int place = 0; place < int(arrival_.members().size()); ++place) {
        places_.push_back(as("caption", named(new QLabel(QString::number(place + 1)), "Label42", place + 1)));
        boxes_.push_back(bibBox(platform::indexed("Text1", place + 1)));
        order->addWidget(places_.back(), place / boxesInARow * 2, place % boxesInARow, Qt::AlignHCenter);
        order->addWidget(boxes_.back(), place / boxesInARow * 2 + 1, place % boxesInARow);
        on(boxes_.back(), &NumberBox::entered, this, [this, place = size_t(place)] { enter(place); });
    }
    order->setColumnStretch(boxesInARow, 1);

    addToFooter(withdrawn_);
    addToFooter(teamsWaiting_, Qt::AlignRight);
    setTeamsWaiting(0);
    addButton(Command("Command2", text::corredorNoArribat, [this] { withdraw(); }).withTip(text::withdrawFromTeamTip),
        Role::aside);
    const auto giveTeamTime = [this] {
        arrival_.giveTeamTimeToAll();
        display(typedOrder());
    };
    addButton(Command("Command3", text::teamTimeForAll, giveTeamTime).withTip(text::teamTimeForAllTip), Role::aside);
    save_ = addButton(Command("Command1", text::saveTeamOrder, [this] {
        if (save())
            focusNextChild();
    }).withTip(text::saveTeamOrderTip));
    addButton(Command("Command30", text::continuar, [this] { close(); }), Role::main);

    on(withdrawn_, &NumberBox::entered, this, [this] { attempt([this] { withdraw(); }); });
    on(grid_, &platform::Grid::currentRowChanged, this, [this](int row) {
        if (const Member* member = rows_.at(row))
            withdrawn_->setNumber(member->rider.dorsal);
    });
    on(grid_, &platform::Grid::chosen, this, [this](int row) { placeNext(rows_.at(row)->rider.dorsal); });

    display(arrival_.storedOrder());
    if (!boxes_.empty())
        boxes_.front()->setFocus();
    resize(880, 560);
}

void FormCorredorsEquip::setTeamsWaiting(int teams)
{
    teamsWaiting_->setValue(teams);
    teamsWaiting_->setVisible(teams > 0);
}

std::vector<platform::Column<Member>> FormCorredorsEquip::columns()
{
    const platform::CellEditor<Member> time{[] { return new TimeBox("Txtedit", TimeBox::Precision::hundredths); },
        [this](const Member& member, const QString& typed) { takeTime(member, typed); }};
    return {
        {text::orText, 3, Qt::AlignRight, [](const Member& m) { return QString::number(m.rider.orden); }},
        {text::dorsal, 5, Qt::AlignRight, [](const Member& m) { return QString::number(m.rider.dorsal); }},
        {text::cognomsNom, 0, Qt::AlignLeft, [](const Member& m) { return m.rider.name(); }},
        {text::categ, 7, Qt::AlignLeft, [](const Member& m) { return m.rider.categoria; }},
        {text::temps, 12, Qt::AlignRight, [](const Member& m) { return shown(m.time); }, platform::Emphasis::bold, {},
            time},
    };
}

QString FormCorredorsEquip::modeInWords() const
{
    switch (arrival_.mode()) {
    case TeamArrival::Mode::withLongestDelay:
        return arrival_.longestDelay() > 0 ? text::teamTimeWithLongestDelay.with(arrival_.longestDelay())
                                           : QString(text::teamTimeForDroppedToo);
    case TeamArrival::Mode::ownTimes:
        return text::passarTempsEquipCadaCorredorEntri1215;
    case TeamArrival::Mode::onlyForTheTeam:
        break;
    }
    return text::timeOnlyForTheTeams;
}

void FormCorredorsEquip::display(const std::vector<int>& order)
{
    rows_.show(arrival_.members());
    for (size_t place = 0; place < boxes_.size(); ++place) {
        boxes_[place]->setNumber(place < order.size() ? order[place] : 0);
        if (place >= arrival_.members().size()) {
            boxes_[place]->hide();
            places_[place]->hide();
        }
    }
}

std::vector<int> FormCorredorsEquip::typedOrder() const
{
    std::vector<int> order;
    for (size_t place = 0; place < arrival_.members().size(); ++place)
        order.push_back(boxes_[place]->whole());
    return order;
}

void FormCorredorsEquip::takeTime(const Member& member, const QString& typed)
{
    const auto time = TimeBox::parse(typed, TimeBox::Precision::hundredths);
    if (!time)
        throw platform::Failure(text::timeIsIncomplete.with("hh:mm:ss:cc"));
    const RaceTime given = arrival_.setTime(member.rider.id, *time);
    rows_.show(arrival_.members());
    if (given != *time)
        say(text::timeBeyondLongestDelay.with(given.textWithThousandths()));
}

void FormCorredorsEquip::placeNext(int dorsal)
{
    const std::vector<int> order = typedOrder();
    const size_t place = size_t(std::find(order.begin(), order.end(), 0) - order.begin());
    if (place == order.size())
        return;
    boxes_[place]->setNumber(dorsal);
    accepts(place);
}

bool FormCorredorsEquip::accepts(size_t place)
{
    const QString fault = arrival_.comprova(typedOrder(), place);
    say(fault, boxes_[place]);
    if (!fault.isEmpty()) {
        boxes_[place]->setNumber(0); // Esc does not bring it back
        boxes_[place]->setFocus();
    }
    return fault.isEmpty();
}

void FormCorredorsEquip::enter(size_t place)
{
    const QString ofOtherTeam = otherTeam_ ? otherTeam_(boxes_[place]->whole()) : QString(); // first: it takes the time
    const std::vector<int> typed = typedOrder(), order = arrival_.movedUp(typed, place);
    if (order != typed)
        display(order);
    const bool isLast = place + 1 == arrival_.members().size();
    QWidget* refused = accepts(place) ? nullptr : boxes_[place];
    if (!refused)
        (isLast ? static_cast<QWidget*>(save_) : boxes_[place + 1])->setFocus(Qt::TabFocusReason); // typed over
    if (order != typed)
        say(text::bibHasMovedUp.with(order[place], int(place) + 1));
    if (!ofOtherTeam.isEmpty())
        say((said() + u'\n' + ofOtherTeam).trimmed(), refused);
}

bool FormCorredorsEquip::save()
{
    say({});
    // A time that was taken but cut has something to say too.
    if (!platform::takesOpenCell(*grid_) || !said().isEmpty())
        return false;
    // From the end, so that of a bib that stands twice the first place stays.
    for (size_t place = arrival_.members().size(); place-- > 0;)
        if (boxes_[place]->whole() != 0 && !accepts(place))
            return false;
    arrival_.save(typedOrder());
    display(arrival_.storedOrder());
    return true;
}

void FormCorredorsEquip::withdraw()
{
    const int dorsal = withdrawn_->whole();
    withdrawn_->clear();
    if (!arrival_.has(dorsal))
        throw platform::Failure(text::noSuchBibInTeam);
    const QString question = QString(text::riderWillNotHaveArrived) + ": " + QString::number(dorsal);
    if (!platform::confirmsLoss(this, text::riderWillNotHaveArrived, text::corredorNoArribat, question))
        return;
    std::vector<int> order = typedOrder();
    std::erase(order, dorsal);
    arrival_.retiraCorredor(dorsal);
    order.resize(arrival_.members().size());
    display(order);
}

/// Enter in a place leads on only when the bib there is accepted.
void FormCorredorsEquip::keyPressEvent(QKeyEvent* event)
{
    if (!platform::isEnter(*event) || std::ranges::count(boxes_, focusWidget()) == 0)
        Window::keyPressEvent(event);
}

bool FormCorredorsEquip::mayClose()
{
    return save();
}

}
