#include "riders/ui/list/rider_intake.h"

#include "common/values/names.h"
#include "platform/text/in_lines.h"
#include "racedata/texts.h"
#include "riders/list/list_remarks.h"
#include "riders/texts.h"
#include "riders/ui/entry/pick_rider.h"
#include "riders/ui/exchange/import_commands.h"
#include "riders/ui/list/quick_entry_panel.h"
#include "riders/ui/list/rider_commands.h"

#include <QApplication>

namespace riders {

RiderIntake::RiderIntake(const ListDesk& desk, QuickEntryPanel& panel, std::shared_ptr<racedata::Masters> masters,
    const racedata::MasterChoice& master, const platform::Clock& clock)
    : desk_(desk)
    , panel_(panel)
    , masters_(std::move(masters))
    , clock_(clock)
    , refused_(clock)
{
    useMaster(master);
    platform::on(&panel_, &QuickEntryPanel::submitted, desk_.window,
        [this](EntryBy by, const QString& typed) { enter(by, typed); });
    platform::on(&panel_, &QuickEntryPanel::nothingToPaste, desk_.window,
        [this] { desk_.window->say(text::clipboardWithoutText); });
    platform::on(&panel_, &QuickEntryPanel::rowsCopied, desk_.window, [this] { pasteRiders(desk_); });
    platform::on(&panel_, &QuickEntryPanel::sourceChosen, desk_.window, [this](BibSource source) {
        entry_->setBibSource(source);
        desk_.list.expectBibsOf(entry_->bringBibs());
    });
}

void RiderIntake::useMaster(const racedata::MasterChoice& master)
{
    entry_ = std::make_unique<QuickEntry>(desk_.table().race(), RiderTable(master, masters_), RiderTable(masters_));
    desk_.list.expectBibsOf(entry_->bringBibs());
}

void RiderIntake::followList()
{
    entry_->setPart(desk_.list.categories(), desk_.list.race().numCursa);
    panel_.setBibSource(entry_->bibSource(), desk_.list.setting().kind);
}

void RiderIntake::enterClubOf(const ListedRider& rider)
{
    follow(entry_->enterClub(panel_.by(), {rider.club, rider.publicitat}));
}

void RiderIntake::enter(EntryBy by, const QString& typed)
{
    const QString who = typed + ": ";
    refused_.forget(who);
    unread_ = typed.isEmpty() ? desk_.window->said() : QString();
    if (desk_.window->attempt([&] { follow(entry_->submit(by, typed), typed); }))
        return;
    sayRefused(who + desk_.window->said());
    if (waiting_.isEmpty() && begun_.isEmpty())
        panel_.takeFocus(); // the next one replaces him
    else
        nextRider();
}

void RiderIntake::nextRider()
{
    const QString begun = std::exchange(begun_, {});
    panel_.setText({});
    panel_.takeFocus();
    if (!begun.isEmpty())
        panel_.typeOn(begun);
    if (waiting_.isEmpty())
        return;
    // Once whatever was in front has gone.
    QMetaObject::invokeMethod(
        &panel_,
        [this] {
            begun_ = panel_.typed();
            panel_.enter(waiting_.takeFirst());
        },
        Qt::QueuedConnection);
}

std::unique_ptr<common::TypedAhead> RiderIntake::ridersTypedUnder(platform::Window& front, const QString& said)
{
    return std::make_unique<common::TypedAhead>(
        begun_, [this, &front, said](const QString& typed) { await(front, typed, said); },
        common::TypedAhead::Riders::byLicence, clock_);
}

void RiderIntake::awaitUnder(platform::Window& picker, const QString& said)
{
    picker.say(said);
    underPicker_ = ridersTypedUnder(picker, said);
}

void RiderIntake::leavePicker()
{
    underPicker_.reset();
    // Letters that never got their Enter were to find somebody in the list, and would stand before the next licence.
    if (std::ranges::none_of(begun_, [](QChar key) { return key.isDigit(); }))
        begun_.clear();
}

void RiderIntake::await(platform::Window& front, const QString& typed, const QString& said)
{
    constexpr int mostNamed = 5;
    waiting_.append(typed);
    const QString last = waiting_.mid(std::max(int(waiting_.size()) - mostNamed, 0)).join(", ");
    front.say(QString(said + u'\n' + text::ridersWait.with(int(waiting_.size()), last)).trimmed());
}

void RiderIntake::say(const QString& warning)
{
    constexpr qsizetype mostLines = 4;
    std::erase_if(newBibs_, [this](const NewBib& bib) { return bib.wearers != wearersOf(bib.dorsal); });
    QStringList refused = refused_.all();
    for (const NewBib& bib : newBibs_)
        refused.append(bib.remark);
    if (const QString riders = withoutBib(); !riders.isEmpty())
        refused.append(text::refusedABib.with(riders));
    const QStringList last = refused.last(std::min(refused.size(), mostLines - 1));
    desk_.window->say((last + QStringList(warning)).join('\n').trimmed());
}

void RiderIntake::sayRefused(const QString& refusal)
{
    say(refusal);
    refused_.add(refusal);
}

std::vector<int> RiderIntake::wearersOf(int dorsal) const
{
    std::vector<int> ids;
    for (const racedata::Rider& rider : racedata::ridersWithBib(desk_.table().database(), desk_.table().name(), dorsal))
        ids.push_back(rider.id);
    return ids;
}

void RiderIntake::remarkOnBib(int dorsal, const QString& remark)
{
    newBibs_.push_back({dorsal, wearersOf(dorsal), remark});
}

QString RiderIntake::withoutBib() const
{
    const RiderTable& table = desk_.table();
    QStringList riders;
    for (const auto& [id, refused] : refusedBibs_)
        if (const auto rider = racedata::findRider(table.database(), table.name(), id); rider && rider->dorsal == 0)
            riders.append(QString("%1 (%2)").arg(common::shownName(*rider), refused));
    return riders.join("; ");
}

void RiderIntake::follow(const EntryStep& step, const QString& typed)
{
    desk_.display(step.rider);
    QString said = tellFindings(step);
    if (step.isThere && isNoBib(typed))
        if (const QString bib = takeBibBehind(); !bib.isEmpty()) // typed for him
            said = QString(said + u'\n' + text::bibNotGiven.with(typed, bib)).trimmed();
    const bool isRefused = !step.isThere && std::ranges::any_of(step.findings, [](const auto& each) {
        return each.weight == racedata::Weight::refused;
    });
    if (step.asksForBib)
        askForBib(step, !typed.isEmpty());
    switch (step.next) {
    case EntryStep::Next::nothing:
        isRefused ? sayRefused(said) : say(said);
        return nextRider();
    case EntryStep::Next::pickRider:
        say(said);
        return awaitUnder(openRiders(step), said);
    case EntryStep::Next::pickClub:
        return awaitUnder(openClubs(step), said);
    case EntryStep::Next::newRider:
        return openForm(step, step.dorsal || typed.isEmpty() ? step.dorsal : takeBibBehind().toInt(), said);
    }
}

platform::Window& RiderIntake::openRiders(const EntryStep& step)
{
    const auto picked = [this](const std::optional<PickedRider>& rider) {
        leavePicker();
        desk_.window->attempt(
            [&] { follow(rider ? entry_->picked(rider->rider, rider->deMasterGeneral) : entry_->picked({})); });
    };
    return pickRider(desk_.window, step.inGeneral ? entry_->general() : entry_->master(), step.riders,
        {desk_.window, picked}, step.offersGeneral ? std::optional(entry_->general()) : std::nullopt);
}

platform::Window& RiderIntake::openClubs(const EntryStep& step)
{
    const auto picked = [this](const std::optional<FoundClub>& club) {
        leavePicker();
        desk_.window->attempt([&] { follow(entry_->pickedClub(club)); });
    };
    return pickClub(desk_.window, {entry_->master(), {}, entry_->general()}, step.clubs, {desk_.window, picked});
}

void RiderIntake::openForm(const EntryStep& step, int dorsal, const QString& said)
{
    FormEntradaDades& form = corredorNou(desk_, {.dorsal = dorsal, .sought = step.sought}, [this](int rider) {
        if (!rider && !unread_.isEmpty())
            desk_.window->say(unread_);
        else if (desk_.window->said().isEmpty())
            say({});
        nextRider();
    });
    form.say(said);
    form.nextRider = [this, &form, said](const QString& typed) { await(form, typed, said); };
    form.tellLater = [this](int dorsal, const QString& remark) {
        remarkOnBib(dorsal, remark);
        say({});
    };
    form.ridersTypedAhead = [this, &form] { return ridersTypedUnder(form, form.said()); };
    desk_.window->say({});
}

QString RiderIntake::takeBibBehind()
{
    return waiting_.isEmpty() || isNoBib(waiting_.first()) ? QString() : waiting_.takeFirst();
}

bool RiderIntake::isRead(const QString& message)
{
    bool isTypedOn = false;
    const common::TypedAhead ahead(
        begun_,
        [&](const QString& typed) {
            waiting_.append(typed);
            isTypedOn = true;
            if (QWidget* box = QApplication::activeModalWidget())
                box->close();
        },
        common::TypedAhead::Riders::byLicence, clock_);
    platform::tell(desk_.window, message);
    return !isTypedOn;
}

void RiderIntake::askForBib(const EntryStep& step, bool wasTyped)
{
    if (!step.takenBib) {
        const QString behind = wasTyped ? takeBibBehind() : QString();
        return giveBib(step.rider, behind, wasTyped && behind.isEmpty() && !waiting_.isEmpty());
    }
    refusedBibs_[step.rider] = QString::number(step.takenBib);
    // Nobody expects the question: a bib that is typed on would be that of the next rider.
    if (isRead(step.whoHasBib))
        giveBib(step.rider);
}

void RiderIntake::giveBib(int id, QString behind, bool takesProposed)
{
    QString proposed; // at first
    QString refused; // what was typed before, once he is asked again
    bool isCancelled = false;
    const QString remark = riders::askForBib(desk_, id, Leg::firstFree, [&](const platform::TextQuestion& question) {
        if (proposed.isEmpty())
            proposed = question.preset;
        if (takesProposed)
            return question.preset; // another table may have taken the first one meanwhile
        const QString typed = behind.isEmpty() ? desk_.askFor(question) : std::exchange(behind, {});
        isCancelled = typed.isEmpty();
        if (!isCancelled && !isNoBib(typed)) {
            takesProposed = typed == proposed;
            return refused = typed;
        }
        if (!isCancelled)
            await(*desk_.window, typed);
        if (refused.isEmpty()) {
            takesProposed = true;
            return question.preset;
        }
        // Nobody has looked at the one that is proposed instead: it would be that of the next rider.
        refusedBibs_[id] = refused;
        return QString();
    });
    const racedata::Rider rider = desk_.list.stored(id);
    if (!remark.isEmpty())
        remarkOnBib(rider.dorsal, remark);
    if (rider.dorsal <= 0)
        return;
    if (takesProposed && QString::number(rider.dorsal) != proposed)
        remarkOnBib(rider.dorsal, text::otherBibInEvent.with(common::shownName(rider), proposed, rider.dorsal));
    else if (isCancelled)
        remarkOnBib(rider.dorsal, text::enteredAllTheSame.with(common::shownName(rider), rider.dorsal));
    else if (!takesProposed)
        // It may have been typed to enter the next rider.
        if (const auto other = entry_->awaitedWith(rider.dorsal))
            remarkOnBib(rider.dorsal,
                text::bibIsAnothersInMaster.with(rider.dorsal, common::shownName(*other), common::shownName(rider)));
}

QString RiderIntake::tellFindings(const EntryStep& step)
{
    // Whoever types on has not read the question.
    const auto ahead = ridersTypedUnder(*desk_.window);
    QStringList said;
    for (const racedata::Finding& finding : step.findings) {
        if (step.isThere) {
            if (platform::agrees(desk_.window, {text::jaEstaInscritVolsMarcarCom, finding.message, finding.title}))
                posa(desk_.list.table(), desk_.list.stored(step.rider), "preinscrito", QString("X"));
        } else if (finding.field == racedata::Field::sancio) {
            platform::tell(desk_.window, finding.message);
        } else {
            said.append(finding.message);
        }
    }
    if (step.rider)
        said.append(whyMissing(desk_.list, step.rider));
    return platform::inLines(said);
}

}
