#include "road/ui/form_entrada.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "common/ui/race_buttons.h"
#include "common/ui/typed_ahead.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/dotted.h"
#include "platform/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "racedata/event_race.h"
#include "results/texts.h"
#include "results/ui/diploma/diploma_window.h"
#include "riders/ui/entry/form_entrada_dades.h"
#include "road/entry_prompts.h"
#include "road/kind_rules.h"
#include "road/leaving.h"
#include "road/notices/tied_bonuses.h"
#include "road/texts.h"
#include "road/ui/arrival_grid.h"
#include "road/ui/entry_panel.h"
#include "road/ui/refusal_sound.h"
#include "road/ui/side_panels.h"
#include "screens/texts.h"
#include "setup/race/damaged_files.h"
#include "tools/texts.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>
#include <QScopedValueRollback>

#include <ranges>

namespace road {

using common::Job;
using platform::Command;

namespace {

/// "Entrada dades arribada (2 cursa)"; the table has captions for six races.
QString captionOfRace(const common::Race& event, int number)
{
    if (racedata::racesAreGroups(event.record(), event.kind()))
        return QString("%1 (%2)").arg(text::entradaDadesArribada1474.caption(), racedata::nameOfRace(number, true));
    return text::entradaDadesArribada6Cursa.trimmed().replace(u'6', QString::number(number));
}

/// Nobody takes times at this event. Who has only spared the bunch its times wants that of the next race's winner.
bool isWithoutTimes(const FinishEntry& entry)
{
    const bool isChosen = !entry.entersTimes() && !entry.entersTies()
        && !rules::finishesWithoutTimes.holdsFor(entry.book().kind().type);
    return isChosen && !entry.book().isEventTimed();
}

}

FormEntrada::FormEntrada(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener,
    const common::Handover& handed, std::function<void()> countLaps, screens::LivePublisher::Page livePage)
    : JobWindow("FormEntrada", std::move(race), std::move(closed), opener)
    , untilLeft_(this->race(), Job::finishEntry)
    , countLaps_(std::move(countLaps))
    , screens_(*this,
          [this] {
              return screens::HandOff::of(this->race(), screens::asOnPaper(this->race()), entry_->book().number());
          })
    , livePage_(*this, this->race(), [page = std::move(livePage)] { return page; })
    , desk_{this, sharedRace(), [this]() -> FinishEntry& { return *entry_; }, [this](const auto& work) { act(work); },
          [this](bool narrow) { setNarrow(narrow); }, &screens_, Command("Check1", text::diploma, [this] {
              printsDiplomas_ = !printsDiplomas_;
          }).ticked([this] { return printsDiplomas_; }).withTip(text::permetImprimirDiplomaClassificatsFent)}
{
    start(this->race().cursaTriada);
    knownTies_ = remarkOnTiedBonuses(this->race());
    if (handed.refusals)
        entry_->goOnWith(*handed.refusals);
    if (!rules::withoutScreens.holdsFor(this->race().kind()))
        screens_.goOnIfShown(this->race());
    layOut();
    connectPanels();
    display();
    keepSaying([this] { return messageOf(*entry_); });
    say(setup::damagedFiles(this->race()).join(u' '));
    resize(1280, 720);
}

void FormEntrada::start(int number)
{
    auto entry = std::make_unique<FinishEntry>(sharedRace(), number,
        Official{[this](const EntryDoubt& doubt) { return agrees(doubt); },
            [this](const racedata::Finisher& rider) { openRegistration(rider); },
            [this] { return isUnseen_ || !typedUnderQuestion_.isEmpty(); }, countLaps_});
    if (entry_)
        entry->goOnBehind(*entry_);
    entry_ = std::move(entry);
}

bool FormEntrada::agrees(const EntryDoubt& doubt)
{
    if (isUnseen_)
        return false;
    soundRefusal();
    // Whoever types on has not read the question: his Enter says no, and what he typed is the next entry. Only seconds
    // can wait until he has read it, as nobody comes in meanwhile.
    const bool waits = entry_->givesSeconds();
    const common::TypedAhead keys(begunUnseen_, [this, waits](const QString& digits) {
        typedUnderQuestion_.append(digits);
        if (QWidget* question = waits ? nullptr : QApplication::activeModalWidget())
            question->close();
    });
    return (waits || typedUnderQuestion_.isEmpty())
        && platform::agrees(this,
            {.text = doubt.text,
                .shown = doubt.shown,
                .title = doubt.title,
                .answers = {platform::Answer::ok, platform::Answer::cancel},
                .needsChoice = doubt.needsChoice});
}

void FormEntrada::openRegistration(const racedata::Finisher& rider)
{
    riders::EntryRequest request;
    request.id = rider.id;
    request.numCursa = entry_->book().number();
    request.categories = entry_->book().arrivals().race().categories;
    // Its row stays the current one, whatever was corrected.
    const platform::Reply<int> closed(this, [this](int) {
        display();
        enterTypedAhead();
    });
    auto* form
        = new riders::FormEntradaDades(riders::RiderTable(sharedRace()), race().installation(), request, closed, this);
    form->ridersTypedAhead = [this] { return ridersTypedAhead(); };
    open(form);
}

std::unique_ptr<common::TypedAhead> FormEntrada::ridersTypedAhead()
{
    return std::make_unique<common::TypedAhead>(
        begunUnseen_, [this](const QString& digits) { typedUnderQuestion_.append(digits); });
}

void FormEntrada::enterTypedAhead()
{
    if (!typedUnderQuestion_.isEmpty() || !begunUnseen_.isEmpty())
        act([this] { entry_->goToDorsal(); });
}

bool FormEntrada::eventFilter(QObject* list, QEvent* event)
{
    const bool isKey = (list == grid_ || list == waiting_) && event->type() == QEvent::KeyPress;
    const auto* key = isKey ? static_cast<QKeyEvent*>(event) : nullptr;
    if (!key || !common::isFigure(*key))
        return JobWindow::eventFilter(list, event);
    begunUnseen_ = takeBegunBib() + key->text();
    act([&] { entry_->awaitDorsal(); });
    return true;
}

void FormEntrada::tellFirst(const QString& message)
{
    {
        const auto keys = ridersTypedAhead();
        JobWindow::tellFirst(message);
    }
    enterTypedAhead();
}

void FormEntrada::changeEvent(QEvent* event)
{
    JobWindow::changeEvent(event);
    // Whatever was in front of it: the next bib replaces the last one.
    if (event->type() == QEvent::ActivationChange && isActiveWindow() && entry_
        && !keys_->boxOf(FinishBox::dorsal)->isModified())
        keys_->boxOf(FinishBox::dorsal)->selectAll();
}

QString FormEntrada::takeBegunBib()
{
    platform::EntryBox* box = keys_->boxOf(FinishBox::dorsal);
    const QString begun = box->isModified() ? box->text() : QString();
    box->setModified(false);
    return begun;
}

void FormEntrada::act(const std::function<void()>& work)
{
    entry_->quiet();
    acting_ = true;
    const bool failed = !attempt(work);
    acting_ = false;
    display();
    // The entry has kept the words of a failure that is about what was typed.
    if (!entry_->problem().isEmpty()) {
        say({});
        mark(keys_->boxOf(entry_->boxes().focus));
    }
    if (failed || !entry_->problem().isEmpty())
        soundRefusal();
    if (!typedUnderQuestion_.isEmpty()) {
        const QString typed = typedUnderQuestion_.takeFirst();
        // Another question would open over the keys that are still coming: what is doubtful is refused, and named.
        const QScopedValueRollback unseen(isUnseen_, !entry_->givesSeconds());
        return act([&] { entry_->enterUnseen(typed); }); // and then those behind it
    }
    const QString begun = std::exchange(begunUnseen_, {});
    if (entry_->givesSeconds()) {
        for (const QChar figure : begun) {
            QWidget* box = keys_->boxOf(entry_->boxes().focus);
            QKeyEvent key(QEvent::KeyPress, figure.unicode(), Qt::NoModifier, figure);
            QCoreApplication::sendEvent(box ? box : grid_, &key);
        }
    } else if (!begun.isEmpty()) {
        keys_->boxOf(FinishBox::dorsal)->setText(begun);
        keys_->boxOf(FinishBox::dorsal)->setModified(true);
        if (!entry_->isPressed(EntryMode::insert))
            keys_->boxOf(FinishBox::dorsal)->setFocus(); // his Enter is still to come
    }
}

void FormEntrada::refresh(common::Changes what)
{
    // Opening the list may put its numbers in order.
    if (!entry_)
        return;
    entry_->refresh();
    if (what & common::Change::settings)
        offerRaces();
    if (what & (common::Change::finishes | common::Change::riders)) {
        if (screens_.isOpen())
            screens_.resultEntered();
        if (!common::rules::isTeamTimeTrial.holdsFor(race().kind())) // teams have times of their own
            livePage_.renew();
    }
    // What is being typed meanwhile stays, and so does the focus.
    if (!acting_) {
        displayLists();
        displayTitle();
    }
}

void FormEntrada::display()
{
    entry_->leaveBegun(takeBegunBib()); // the boxes show something else now
    displayTitle();
    displayLists();
    races_->setCurrent(entry_->book().number());
    displayBoxes();
}

void FormEntrada::displayTitle()
{
    const common::RegistreCursa& record = race().record();
    const int number = entry_->book().number();
    QStringList detail = {entry_->showsWithdrawn() ? text::corredorsRetirats.caption()
            : number                               ? captionOfRace(race(), number)
                                                   : text::entradaDadesArribada1474.caption()};
    detail << (number ? record.grup(number).titol : record.categoriaCursa);
    const auto shown
        = number > 0 ? std::vector{racedata::EventRace::of(race(), number)} : racedata::racesToClassify(race());
    if (racedata::kmOfRace(record, race().kind(), shown.front().number) > 0)
        detail << racedata::lengthsOf(race(), shown) + u' ' + text::kms.trimmed();
    setTitle(record.titolCursa, platform::dotted(detail));
    const auto limit = entry_->book().limit();
    setBandNote(limit ? text::limitAt.with(limit->text()) : QString());
}

void FormEntrada::displayLists()
{
    grid_->display(*entry_);
    waiting_->display(*entry_);
    limit_->display(*entry_);
    const auto counts = entry_->book().counts();
    keys_->showCount(counts.arrived, counts.registered);
    const auto count
        = [](const platform::Text& what, int number) { return what.caption() + QString(" %1").arg(number); };
    setStatus({prompt(*entry_), count(text::arribats, counts.arrived), count(text::retirats, counts.withdrawn),
                  count(text::falten, counts.missing), count(text::inscrits1513, counts.registered)},
        0);
}

void FormEntrada::displayBoxes()
{
    keys_->display(*entry_);
    const FinishBox focus = entry_->boxes().focus;
    if (focus == FinishBox::list) {
        grid_->setFocus();
        return;
    }
    platform::EntryBox* box = keys_->boxOf(focus);
    box->setFocus();
    // A digit begins a new time by itself, and Backspace corrects the one that is proposed.
    if (focus == FinishBox::temps)
        box->end(false);
    else
        box->selectAll();
}

bool FormEntrada::isDoneWithClick() const
{
    const bool needsNoValue = entry_->mode() == EntryMode::tie || entry_->mode() == EntryMode::remove;
    return needsNoValue && !printsDiplomas_;
}

void FormEntrada::workOn(int row, void (FinishEntry::*choose)(int row))
{
    // Whoever has begun a bib, and looks for its place, inserts that one.
    if (entry_->isPressed(EntryMode::insert))
        begunUnseen_ = takeBegunBib();
    act([&] { (entry_.get()->*choose)(row); });
}

void FormEntrada::chooseRow(int row)
{
    if (isDoneWithClick())
        return; // the first of the two clicks has done it
    if (!printsDiplomas_)
        return workOn(row, &FinishEntry::click);
    const racedata::Finisher& rider = *entry_->rows().at(size_t(row));
    const auto field = entry_->book().raceOf(rider).riders()
        | std::views::transform([](const auto& row) -> const racedata::Finisher& { return *row; });
    open(new results::Diploma(race(), results::diplomaOf(entry_->book().kind(), field, rider), this));
}

void FormEntrada::chooseRace(int number)
{
    keys_->boxOf(FinishBox::dorsal)->setFocus(); // a time limit that is being typed is that of the race before
    entry_->end();
    if (rules::racesHaveOwnTypes.holdsFor(race().kind().category))
        race().changeRecord(
            [&](common::RegistreCursa& record) { racedata::posaTipusCursa(record, race().installation(), number); });
    const bool staysWithoutTimes = isWithoutTimes(*entry_);
    start(number);
    if (staysWithoutTimes)
        entry_->setEntersTimes(false);
    race().cursaTriada = number;
    if (screens_.isOpen())
        screens_.goOnToNextRace();
}

void FormEntrada::keyPressEvent(QKeyEvent* event)
{
    // A choice or the menu bar has no use for figures; whoever types on without looking means the box.
    platform::EntryBox* box = keys_->boxOf(entry_->boxes().focus);
    if (box && !box->hasFocus() && common::isFigure(*event)) {
        box->setFocus();
        QCoreApplication::sendEvent(box, event);
        return;
    }
    // The entry itself says where Enter leads.
    if (!platform::isEnter(*event) || qobject_cast<QPushButton*>(focusWidget()))
        JobWindow::keyPressEvent(event);
}

void FormEntrada::leave()
{
    act([&] {
        if (takeBegunBib().isEmpty()) // else that is what is wiped away
            entry_->cancel();
    });
}

bool FormEntrada::mayClose()
{
    if (acting_) // whoever is asked about is still being entered
        return false;
    const platform::Text* question = &text::leaveUnstored;
    try {
        entry_->quiet();
        entry_->end();
        display();
        if (!entry_->problem().isEmpty()) { // whoever is named only now would be gone with the window
            say({});
            soundRefusal();
            return false;
        }
        handOver({.dorsal = entry_->notRegistered(), .refusals = entry_->refusals()});
        question = &text::leaveUncounted;
        handOverFinish(entry_->book());
        const QString ties = remarkOnTiedBonuses(race());
        if (ties.isEmpty() || ties == std::exchange(knownTies_, ties))
            return true;
        say(ties);
        soundRefusal();
        return false;
    } catch (const platform::Failure& failure) {
        // Another computer may have deleted or replaced the race, and the arrivals with it. Where the folder around it
        // is away too, only the drive is.
        const bool isDeleted
            = !platform::exists(race().file(files::raceRecord)) && platform::exists(race().folderAround());
        const QString database = race().file(files::raceDatabase), said = failure.message();
        if (isDeleted || said == text::databaseMoved.with(database) || said == text::databaseOlder.with(database))
            question = &text::leaveUnstored;
        const bool leaves = common::leavesUnstored(this, failure.message(), *question);
        if (leaves)
            untilLeft_.keep();
        return leaves;
    }
}

}
