#include "riders/ui/list/form_llistat_master.h"

#include "common/values/names.h"
#include "platform/attempted.h"
#include "platform/text/dotted.h"
#include "platform/ui/boxes/enter_key.h"
#include "racedata/texts.h"
#include "riders/changes/leaving.h"
#include "riders/entry/category_choice.h"
#include "riders/listings/master_dates.h"
#include "riders/texts.h"
#include "riders/ui/changes/rider_events_window.h"
#include "riders/ui/list/club_bar.h"
#include "riders/ui/list/list_actions.h"
#include "riders/ui/list/mark_chooser.h"
#include "riders/ui/list/quick_entry_panel.h"
#include "riders/ui/list/rider_commands.h"
#include "riders/ui/list/step_bar.h"
#include "riders/ui/list/view_bar.h"
#include "setup/race/active_master.h"

#include <QKeyEvent>

#include <algorithm>
#include <utility>

namespace riders {

using common::Job;
using platform::Command;
using platform::indexed;

namespace {

/// "  (1995)   31 anys"
QString ageText(const QString& codiUCI, int year)
{
    const auto age = ageOf(codiUCI, year);
    return age ? QString("  (%1)   %2 %3").arg(year - *age).arg(*age).arg(text::anys.trimmed()) : QString();
}

}

FormLlistatMaster::FormLlistatMaster(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed,
    QWidget* opener, const common::Handover& handed, const platform::Clock& clock)
    : JobWindow("formLlistatMaster", race, std::move(closed), opener)
    , installation_(race->installation())
    , masters_(std::make_shared<racedata::Masters>(installation_))
    , master_(racedata::masterOf(*race))
    , list_(race, master_)
    , awaitsRace_(list_.race().numCursa.has_value())
{
    outgrownBefore_ = outgrownRiders(list_.table());
    if (race->record().isStageRace())
        untilLeft_.emplace(*race, Job::registrations);
    begin(clock);
    if (handed.dorsal && entryBy()) {
        entryPanel_->setText(QString::number(*handed.dorsal));
        entryPanel_->takeFocus();
    }
}

FormLlistatMaster::FormLlistatMaster(const common::Installation& installation, const racedata::MasterChoice& master,
    platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("formLlistatMaster", nullptr, std::move(closed), opener)
    , installation_(installation)
    , masters_(std::make_shared<racedata::Masters>(master.path))
    , master_(master)
    , list_(RiderTable(master, masters_), master)
{
    begin();
    if (master.nom == racedata::nameOfSeriesMaster)
        report(text::riddenDataComesFromRaces);
}

void FormLlistatMaster::begin(const platform::Clock& clock)
{
    layOut(clock);
    list_.setView(savedView(installation_.folders()));
    if (entryPanel_)
        intake_.emplace(desk_, *entryPanel_, masters_, master_, clock);
    takeSetting();
    displayFromTheTop();
    takeFocus();
    attempt([this] {
        list_.anotaEntradaFull();
        if (list_.table().isRace())
            dadesActaMasters(race());
    });
}

void FormLlistatMaster::takeSetting()
{
    std::vector<Command> menus;
    for (const MenuEntry& menu : listMenus(list_.setting(), installation_.raceCategories()))
        menus.push_back(commandOf(menu));
    commands().setMenus(menus);
    if (marks_)
        marks_->offer(list_.setting());
    view_->build(list_);
    if (mode_.mark && !holds(mode_.mark->when, list_.setting()))
        mode_ = {};
    if (intake_)
        intake_->followList();
}

void FormLlistatMaster::askForCategories()
{
    if (holds(When::masterPrincipal, list_.setting()) && !list_.rows().empty())
        commands().popUp("MenuSeleccionarMaster", grid_->viewport()->mapToGlobal(QPoint(16, 8)));
}

void FormLlistatMaster::refresh(common::Changes what)
{
    if (what & common::Change::settings) {
        const ListSetting before = list_.setting();
        list_.refreshSetting(master_);
        // Whatever another computer stores is told as a change of everything; open menus stay open.
        if (list_.setting().record != before.record)
            takeSetting();
    }
    list_.refresh();
    display();
}

ListState FormLlistatMaster::state() const
{
    return {!list_.rows().empty(), list_.activeFilter() != nullptr, awaitsRace_, mode_.action == ListAction::sanction,
        !list_.setting().clas()[0].isEmpty()};
}

std::optional<EntryBy> FormLlistatMaster::entryBy() const
{
    return entryPanel_ && state().has(Needs::chosenRace) ? std::optional(entryPanel_->by()) : std::nullopt;
}

void FormLlistatMaster::takeFocus()
{
    if (entryBy())
        entryPanel_->takeFocus();
    else
        grid_->setFocus();
}

void FormLlistatMaster::display(int rider)
{
    grid_->display(list_, rider);
    // Nobody has chosen the neighbour on whom the cursor stands once that rider has left the list.
    if (const ListRow neighbour = grid_->current(); neighbour && list_.rowOf(workedOn_) < 0)
        workedOn_ = neighbour->id;
    const ListState now = state();
    commands().refresh();
    if (marks_) {
        marks_->setEnabled(now.has(Needs::nothing));
        marks_->display(mode_);
    }
    view_->display(list_);
    view_->showTrackEvents(mode_.action == ListAction::trackEvents);
    steps_->setEnabled(now.has(Needs::riders));
    club_->setEnabled(now.has(Needs::riders));
    if (entryPanel_) {
        entryPanel_->setEnabled(entryBy().has_value());
        entryPanel_->setHint(awaitsRace_ ? text::triaLaCursaQueCorrera.trimmed() : QString());
        entryPanel_->setCount(list_.count());
    }
    displayTitle();
    displayRider();
}

void FormLlistatMaster::displayFromTheTop()
{
    display(list_.rows().empty() ? 0 : list_.rows().front()->id);
}

void FormLlistatMaster::displayTitle()
{
    const ListSetting& setting = list_.setting();
    QStringList detail = {(setting.isRace() ? text::fullInscripcions : text::mantenimentMaster).caption(),
        setting.isRace() ? setting.record.categoriaCursa : list_.kindOfRace()};
    if (const ListRace& race = list_.race(); race.number > 0) {
        detail << race.name();
        if (race.km > 0)
            detail << QLocale().toString(race.km) + " Km";
    }
    detail << list_.filterText();
    setTitle(setting.isRace() ? setting.record.titolCursa : list_.table().title(), platform::dotted(detail));
    setBandNote(intake_ ? intake_->masterTitle() : QString());
}

QString FormLlistatMaster::countText() const
{
    const QString count = text::corredorsInscrits.caption() + " : " + list_.count();
    const int others = list_.setting().isRace() && !list_.activeFilter() ? list_.notAdmitted() : 0;
    if (!others)
        return count;
    // Or an empty list would look as if nobody had entered. The whole list of a divided event has them among the
    // others.
    const bool areAmongThem
        = std::ranges::any_of(list_.rows(), [this](const ListRow& listed) { return !list_.admits(listed->categoria); });
    return count + (areAmongThem ? ",  " : "  +  ") + text::notAdmittedToo.with(others);
}

void FormLlistatMaster::displayRider()
{
    const ListRow rider = grid_->current();
    QStringList status = {countText(), {}, {}};
    if (rider) {
        status[1] = QString("%1 : %2  -  %3%4")
                        .arg(text::corredorSeleccionat.caption())
                        .arg(rider->dorsal)
                        .arg(common::fullName(*rider), ageText(rider->codiUCI, list_.setting().day().year()));
        status[2] = QString("%1 / %2").arg(grid_->currentRow() + 1).arg(list_.rows().size());
    }
    setStatus(status, 1);
    club_->setClub(rider ? rider->club : QString());
    grid_->markClub(rider && entryBy() == EntryBy::club ? rider->club : QString());
}

void FormLlistatMaster::run(const MenuEntry& entry)
{
    const ListRow rider = grid_->current();
    if (entry.action == mode_.action)
        workedOn_ = rider ? rider->id : 0;
    switch (entry.action) {
    case ListAction::showCategories:
        list_.showCategories(entry.about);
        return displayFromTheTop();
    case ListAction::chooseMaster:
        return chooseMaster(entry.about);
    case ListAction::filter: {
        const ListFilter* filter = std::get<const ListFilter*>(entry.subject);
        return askForFilter(
            desk_, *filter, [this, filter](const FilterChoice& choice) { startFilter(*filter, choice); });
    }
    case ListAction::openMenu:
        return dropMenu(entry.about, indexed(entry.name, entry.index));
    case ListAction::focusEntry:
        return takeFocus();
    case ListAction::leave:
        close();
        return;
    case ListAction::search:
        if (!askForSearch(desk_, *std::get<const ListSearch*>(entry.subject)))
            steps_->takeFocus(); // in the list the next key would change whoever was found before
        return;
    case ListAction::newRider:
        corredorNou(desk_, {}, [this](int) { takeFocus(); });
        return;
    case ListAction::toggleMark:
        if (rider) {
            const QString remark = commuta(list_.table(), *mode_.mark, rider->id, int(list_.races().size()) - 1);
            desk_.riderChanged(rider->id);
            if (!remark.isEmpty())
                say(remark);
        }
        return;
    case ListAction::trackEvents:
        if (rider)
            open(new RiderEventsWindow(desk_));
        return;
    case ListAction::enterClub:
        if (rider)
            intake_->enterClubOf(*rider);
        return;
    default:
        runOnList(desk_, entry);
    }
}

void FormLlistatMaster::setMode(const ListMode& mode)
{
    if (mode == mode_)
        return;
    mode_ = mode;
    if (const auto columns = mode.columns())
        list_.showColumns(*columns);
    display();
    if (mode.action != ListAction::none)
        grid_->setFocus();
}

void FormLlistatMaster::chooseMaster(const QString& name)
{
    const racedata::MasterChoice master = racedata::masterNamed(race(), name);
    intake_->useMaster(master);
    master_ = master;
    setup::desaMaster(race(), name);
    list_.refreshSetting(master_);
    takeSetting();
    display();
    takeFocus();
}

void FormLlistatMaster::chooseRace(int number)
{
    list_.showRace(number);
    awaitsRace_ = awaitsRace_ && number == 0;
    intake_->followList();
    displayFromTheTop();
    takeFocus();
}

void FormLlistatMaster::startFilter(const ListFilter& filter, const FilterChoice& choice)
{
    list_.filter(filter, choice);
    // Its button is off now.
    if (mode_.action != ListAction::toggleMark)
        mode_ = {};
    displayFromTheTop();
    grid_->setFocus();
}

void FormLlistatMaster::endFilter()
{
    list_.endFilter();
    display();
    takeFocus();
}

void FormLlistatMaster::takeLetter(QChar letter)
{
    // A name begins like this; a letter alone leads to the first rider with it.
    if (const QString name = letters_.isTyped() ? typedLetter_ + letter : QString(); !name.isEmpty() && entryBy()) {
        letters_.end();
        return entryPanel_->typeOn(name);
    }
    letters_.goOn();
    typedLetter_ = letter;
    if (const int row = list_.goToLetter(letter); row >= 0) {
        display(list_.rows()[size_t(row)]->id);
        grid_->scrollTo(grid_->currentIndex(), ListGrid::PositionAtTop);
    }
}

void FormLlistatMaster::keyPressEvent(QKeyEvent* event)
{
    // Neither the list nor a button has any use for figures.
    if (entryBy() && common::isFigure(*event))
        return entryPanel_->typeOn(event->text());
    // The box for riders keeps the focus; the next one is typed there.
    if (!platform::isEnter(*event) || !entryPanel_ || !entryPanel_->boxHasFocus())
        JobWindow::keyPressEvent(event);
}

void FormLlistatMaster::changeEvent(QEvent* event)
{
    JobWindow::changeEvent(event);
    // Nobody tells of licence holders whom another program has stored, or a load that was cancelled too late.
    if (event->type() != QEvent::ActivationChange || !isActiveWindow() || entryPanel_)
        return;
    // In the line: closing a box would make the window active again.
    takeBack(std::exchange(whyNotRead_, {}));
    QStringList failures;
    if (!platform::attempted(failures, [this] { desk_.changed(); }))
        say(whyNotRead_ = failures.join(u'\n'));
}

/// One step back at a time.
void FormLlistatMaster::leave()
{
    const bool complained = complains();
    say({});
    if (intake_)
        intake_->forgetRefused();
    if (mode_.action == ListAction::sanction)
        setMode({});
    else if (list_.activeFilter())
        endFilter();
    else if (entryBy() && !entryPanel_->boxHasFocus())
        entryPanel_->takeFocus();
    else if (entryBy() && !entryPanel_->typed().isEmpty())
        entryPanel_->setText({});
    else if (!complained)
        close();
}

bool FormLlistatMaster::mayClose()
{
    QStringList problems;
    {
        const platform::Busy busy(this);
        problems = leaveList(list_.table(), list_.setting().day(), outgrownBefore_);
        problems += writeListFiles(list_, installation_);
    }
    const QString told = problems.join('\n');
    if (nextJob() != common::Job::none)
        handOver({.told = told});
    else if (!told.isEmpty())
        platform::tell(this, told);
    return true;
}

}
