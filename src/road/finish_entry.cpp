#include "road/finish_entry.h"

#include "platform/numbers.h"
#include "racedata/texts.h"
#include "road/kind_rules.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

using common::RaceTime;
using racedata::Finish;
using racedata::Finisher;

namespace {

/// "El dorsal 57 no està inscrit."
QString aboutBib(int dorsal, const platform::Text& what)
{
    return text::elDorsal.trimmed() + QString(" %1 ").arg(dorsal) + what.in(platform::language()).simplified();
}

std::optional<RaceTime> timeOf(const FinishEntry::Row& rider)
{
    return rider ? RaceTime::stored(rider->temps, rider->centesimesTotals) : std::nullopt;
}

}

FinishEntry::FinishEntry(std::shared_ptr<common::Race> race, int number, Official official)
    : book_(std::move(race), number)
    , official_(std::move(official))
    , entersTimes_(!rules::finishesWithoutTimes.holdsFor(book_.kind().type))
{
}

void FinishEntry::refresh(common::Changes what)
{
    book_.refresh(what);
}

bool FinishEntry::timesFollowArrivals() const
{
    return !rules::startsApart.holdsFor(book_.kind());
}

bool FinishEntry::withThousandths() const
{
    return rules::asksForThousandths.holdsFor(book_.kind().type);
}

void FinishEntry::quiet()
{
    problem_.clear();
    remark_.clear();
}

void FinishEntry::enter(FinishBox box, const QString& text)
{
    quiet();
    switch (box) {
    case FinishBox::dorsal:
        return enterDorsal(text);
    case FinishBox::voltes:
        return enterVoltes(text);
    case FinishBox::temps:
        return enterTemps(text);
    case FinishBox::centesimes:
        return enterCentesimes(text);
    case FinishBox::list:
        return choose(currentRow());
    }
}

void FinishEntry::enterDorsal(const QString& text)
{
    if (text.trimmed().isEmpty())
        return;
    const int dorsal = platform::parseWhole(text).value_or(0);
    boxes_ = {};
    boxes_.dorsal = text;
    if (!comprobacions(dorsal)) {
        boxes_.dorsal.clear();
        return;
    }
    if (showsWithdrawn_)
        return withdraw(dorsal);
    if (entersTies_ || !entersTimes_) {
        entraArribada(dorsal, likeTheLast());
        return;
    }
    boxes_.dorsal = QString::number(dorsal);
    boxes_.voltes = QString::number(arrivals().withDorsal(dorsal).back()->voltes);
    boxes_.temps = proposedTime();
    boxes_.focus = book_.kind().circuit ? FinishBox::voltes : FinishBox::temps;
}

bool FinishEntry::comprobacions(int dorsal)
{
    const Rows riders = arrivals().withDorsal(dorsal);
    const auto any = [&](auto is) { return std::any_of(riders.begin(), riders.end(), is); };
    const auto has
        = [](racedata::Status status) { return [status](const Row& rider) { return rider->retirat == status; }; };
    if (riders.empty())
        problem_ = aboutBib(dorsal, text::noEstaInscrit);
    else if (any(has(racedata::Status::withdrawn)))
        problem_ = aboutBib(dorsal, text::estaRetirat);
    else if (any(has(racedata::Status::outsideLimit)))
        problem_ = aboutBib(dorsal, text::jaEstaForaDeControl);
    else if (any(has(racedata::Status::arrived)))
        return official_.agrees({text::jaHaArribat, aboutBib(dorsal, text::jaHaArribat), text::dorsalJaEntrat});
    return problem_.isEmpty();
}

void FinishEntry::enterVoltes(const QString& text)
{
    const int laps = platform::parseWhole(text).value_or(0);
    boxes_.voltes = QString::number(laps);
    if (task_ == Task::laps) {
        book_.store({entered(corrected_)}, [&](Arrivals& list) { list.posaVoltes(corrected_, laps); });
        return backToList();
    }
    boxes_.focus = FinishBox::temps;
}

void FinishEntry::enterTemps(const QString& text)
{
    const bool isBonus = task_ == Task::bonus || task_ == Task::penalty;
    const bool withoutTime = text == QStringView(common::noTime) && !isBonus;
    const bool isTakenAway = isBonus && text.isEmpty();
    const auto time = isTakenAway ? RaceTime() : RaceTime::parse(text);
    if (!withoutTime && !isTakenAway && (!time || text.size() != 8)) {
        boxes_.temps.clear();
        problem_ = text::timeNotValid;
        return;
    }
    boxes_.temps = text;
    if (withThousandths() && !withoutTime && !isBonus) {
        boxes_.focus = FinishBox::centesimes;
        return;
    }
    complete(time);
}

void FinishEntry::enterCentesimes(const QString& text)
{
    constexpr double most = 99.9;
    const auto hundredths = text.trimmed().isEmpty() ? std::optional(0.0) : platform::parseDecimal(text);
    const auto time = RaceTime::parse(boxes_.temps);
    if (!hundredths || *hundredths < 0 || *hundredths > most || !time) {
        problem_ = text::hundredthsNotValid;
        return;
    }
    boxes_.centesimes = text;
    complete(*time + RaceTime(qRound(*hundredths * 10)));
}

void FinishEntry::complete(std::optional<RaceTime> time)
{
    const auto concerned = Rows{entered(corrected_)};
    const auto bonus = [&] { return time->seconds() > 0 ? time->text() : QString(); };
    switch (task_) {
    case Task::finish:
        entraArribada(boxes_.dorsal.toInt(), {time, boxes_.voltes.toInt(), false});
        return;
    case Task::time:
        return correctTime(time);
    case Task::bonus:
        book_.store(concerned, [&](Arrivals& list) { list.posaBonifManual(corrected_, bonus()); });
        return backToList();
    case Task::penalty:
        book_.store(concerned, [&](Arrivals& list) { list.posaPenalTemps(corrected_, bonus()); });
        return backToList();
    case Task::laps:
        return;
    }
}

FinishEntry::Row FinishEntry::entered(int id) const
{
    const Row rider = arrivals().find(id);
    return rider && rider->hasArrived() ? rider : nullptr;
}

Finish FinishEntry::likeTheLast() const
{
    const Row model = inserts() ? arrivals().find(insertBefore_) : arrivals().last();
    return {model ? timeOf(model) : RaceTime(), boxes_.voltes.toInt(), entersTies_};
}

QString FinishEntry::proposedTime() const
{
    if (!inserts())
        return arrivals().last() ? arrivals().last()->temps : QString();
    // Of the rider in front of the gap; the first one has only the rider behind it.
    const Rows rows = arrivals().arrived();
    const auto behind
        = std::find_if(rows.begin(), rows.end(), [&](const Row& row) { return row->id == insertBefore_; });
    return behind == rows.end() ? QString() : behind == rows.begin() ? (*behind)->temps : (*std::prev(behind))->temps;
}

bool FinishEntry::entraArribada(int dorsal, const Finish& finish)
{
    Rows concerned = arrivals().withDorsal(dorsal);
    if (concerned.empty()) {
        problem_ = aboutBib(dorsal, text::noEstaInscrit);
        return false;
    }
    if (inserts()) {
        concerned.push_back(entered(insertBefore_));
    } else {
        const Rows rows = arrivals().arrived();
        const auto last
            = std::find_if(rows.rbegin(), rows.rend(), [&](const Row& row) { return row->dorsal != dorsal; });
        const auto before = last == rows.rend() ? std::nullopt : timeOf(*last);
        const bool isEarlier
            = timesFollowArrivals() && finish.time && before && finish.time->seconds() < before->seconds();
        if (isEarlier
            && !official_.agrees({text::aquestTempsEsInferiorAAnterior, {}, text::tempsPossiblementIncorrecte1488}))
            return false;
    }
    book_.store(concerned, [&](Arrivals& list) { list.posaArribada(dorsal, finish, inserts() ? insertBefore_ : 0); });

    for (const Row& rider : arrivals().withDorsal(dorsal))
        if (rider->hasArrived()) {
            current_ = rider->id;
            if (rider->retirat == racedata::Status::outsideLimit)
                remark_ = QString("%1: %2. %3")
                              .arg(dorsal)
                              .arg(text::corredorForaDeControl, text::tempsSuperiorTancamentControl);
        }
    // One rider only: the next one goes to the end again.
    if (inserts())
        mode_ = EntryMode::finishes;
    boxes_ = {};
    return true;
}

void FinishEntry::withdraw(int dorsal)
{
    const Rows riders = arrivals().withDorsal(dorsal);
    const int stage = book_.race().record().numEtapa;
    book_.store(riders, [&](Arrivals& list) { list.retiraCorredor(dorsal, stage); });
    current_ = riders.back()->id;
    boxes_ = {};
}

void FinishEntry::pick(int dorsal)
{
    quiet();
    picked_ = dorsal;
    enterDorsal(QString::number(dorsal));
}

void FinishEntry::pickAgain()
{
    // Where the first click was enough, the boxes are empty again.
    if (boxes_.dorsal.toInt() == picked_ && picked_ && task_ == Task::finish)
        entraArribada(picked_, likeTheLast());
}

void FinishEntry::setEntersTies(bool ties)
{
    entersTies_ = ties && arrivals().last();
    entersTimes_ = !entersTies_;
    boxes_ = {};
}

void FinishEntry::setEntersTimes(bool times)
{
    entersTimes_ = times;
    if (times)
        entersTies_ = false;
    boxes_ = {};
}

}
