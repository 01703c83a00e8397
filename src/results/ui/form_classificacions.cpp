#include "results/ui/form_classificacions.h"

#include "common/race/journeys.h"
#include "common/texts.h"
#include "common/ui/race_buttons.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/operator/background.h"
#include "platform/ui/operator/documents.h"
#include "printing/ui/send_listing.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/event_race.h"
#include "results/exports/mail_out.h"
#include "results/lap_distance.h"
#include "results/texts.h"
#include "results/ui/diploma/diploma_window.h"
#include "results/ui/result_grids.h"
#include "results/ui/scoring/form_datos_challenge.h"
#include "results/ui/torv.h"
#include "setup/ui/categories/pick_categories.h"

#include <QBoxLayout>
#include <QScopedValueRollback>
#include <QTimer>

namespace results {

using common::Change;
using platform::Command;
using platform::on;
using printing::Output;

namespace {

QStringList raceTips()
{
    return {text::faClassificacioPrimeraCursa, text::faClassificacioSegonaCursa, text::faClassificacioTerceraCursa,
        text::faClassificacioQuartaCursa, text::faClassificacioCinquenaCursa, text::faClassificacioSisenaCursa,
        text::faClassificacioSeptimaCursa, text::faClassificacioOctavaCursa};
}

}

FormClassificacions::FormClassificacions(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed,
    QWidget* opener, Opens opens, Sources sources)
    : JobWindow("FormClassificacions", std::move(race), std::move(closed), opener)
    , opens_(opens)
    , sources_(std::move(sources))
    , grids_(new ResultGrids(this->race().installation(), [this](const racedata::Rider& rider) { openRider(rider); }))
    , raceButtons_(new common::RaceButtons("Command5"))
    , categoryBox_(new platform::ChoiceBox("Combo1"))
    , search_(new platform::EntryBox("Text1", platform::EntryKind::digits, 4))
{
    setTitle(this->race().record().titolCursa, text::classificacions);
    addToBand(raceButtons_);
    on(raceButtons_, &common::RaceButtons::chosen, this,
        [this](int number) { fetchResults(Opens::classifying, number); });
    commands().setMenus({fileMenu(), classificationMenu(), helpMenu()});
    commands().addToolBar("lists", listTools());
    body()->addLayout(selectionRow());
    body()->addWidget(grids_, 1);

    addButton(Command("Command5(0)", text::classifyAgain, [this] { fetchResults(Opens::classifying, number_); }),
        Role::aside);
    addButton(Command("Command2(4)", text::sortida, [this] { close(); }));
    addButton(workbookMenu("Command6(3)"));
    addButton(reportMenu("Command6(2)", Output::document).withTip(text::passaElsResultatsAWord));
    addButton(reportMenu("Command6(1)", Output::edit).withTip(text::editaElsResultats));
    addButton(reportMenu("Command6(0)", Output::print).withTip(text::treuElsResultatsPerImpressora), Role::main);
    setStatus(QStringList(6, QString()));
    keepSaying([this] { return areOld_ ? QString(text::resultsAreOld) : QString(); });
    categoryBox_->setEnabled(false);
    search_->setEnabled(false);
    resize(1280, 720);
}

// ---- Classifying

void FormClassificacions::showEvent(QShowEvent* event)
{
    JobWindow::showEvent(event);
    if (std::exchange(started_, true))
        return;
    if (opens_ == Opens::classifying)
        platform::guarded(this, [this] { llegirCategoriesBTT(race()); });
    // The scoring dialog belongs over this window, so that must be on screen first.
    if (opens_ == Opens::classifying && race().record().isChallenge())
        QTimer::singleShot(0, this, [this] { attempt([this] { scoreAndClassify(); }); });
    else if (opens_ == Opens::classifying)
        attempt([this] { scoreAndClassify(); });
    else
        fetchResults(opens_, number_);
}

void FormClassificacions::scoreAndClassify()
{
    const auto classify = [this] { fetchResults(Opens::classifying, number_); };
    storeUsualScoring(race());
    if (!isScoredByOperator(race()))
        return classify();
    open(new FormDatosChallenge(sharedRace(), {this, classify}, this));
}

void FormClassificacions::fetchResults(Opens how, int number, const std::function<void()>& taken)
{
    if (sources_.store && how == Opens::classifying) {
        const QScopedValueRollback own(settling_, true);
        const common::NobodysWork storing(race().folder());
        sources_.store();
        storing.end();
    }
    options_.race = number;
    auto results = std::make_shared<EventResults>(race(), options_);
    platform::inBackground(
        this, text::classifying,
        [results, how, number, provisional = provisional_](platform::Progress& progress) {
            if (how == Opens::asStored)
                results->read();
            else
                results->classify([&progress](int percent) {
                    progress.reached(percent, 100);
                    return !progress.cancelled();
                });
            if (provisional && !progress.cancelled())
                results->makeProvisional(number);
        },
        [this, results, how, number, taken] {
            take(results, number);
            if (taken)
                taken();
            // Something may have been stored since, or meanwhile by another computer.
            if (how == Opens::classifying || !provisional_)
                markAsOld(haveChanged(shown_->race().race));
        });
}

void FormClassificacions::take(const std::shared_ptr<EventResults>& results, int number)
{
    {
        // The run had a connection of its own, so the race takes its changes for another computer's.
        const QScopedValueRollback own(settling_, true);
        results->finish(race());
        race().lookForForeignChanges();
        settings_ = race().record();
    }
    const bool isSameRace = shown_ && number == number_;
    const ResultList& list = isSameRace ? shown_->list() : resultLists().front();
    shown_.emplace(race(), results, number, list);
    number_ = number;
    // Where a group has no categories, a number is missing among them.
    const QStringList tips = racedata::tipsOfRaces(race(), raceTips());
    std::vector<common::RaceButtons::Choice> races;
    for (const printing::ClassifiedRace& each : results->races())
        if (each.race > 0)
            races.push_back({each.race, {}, tips.value(each.race - 1)});
    raceButtons_->offer(races);
    raceButtons_->setCurrent(shown_->race().race);

    QStringList titles;
    selection_ = setup::categorySelection(race());
    for (const setup::CategoryEntry& entry : shown_->dividedByRaces(selection_))
        titles.append(entry.title);
    categoryBox_->setChoices(titles << text::triaCategoria);
    display();
    const QString missingPrizes = results->missingPrizes().join(", ");
    report(missingPrizes.isEmpty() ? QString() : text::prizesWithoutAmounts.with(missingPrizes),
        results->remarks() + (sources_.remarks ? sources_.remarks() : QStringList()));
}

void FormClassificacions::refresh(common::Changes what)
{
    if (settling_ || !shown_ || areOld_ || !(what & (Change::riders | Change::finishes | Change::settings)))
        return;
    if (haveSettingsChanged(settings_, race().record()) || setup::categorySelection(race()) != selection_
        || haveChanged(shown_->race().race))
        markAsOld(true);
}

bool FormClassificacions::haveChanged(int race) const
{
    return shown_->results().areOld(this->race(), race, sources_.bringIn);
}

void FormClassificacions::markAsOld(bool old)
{
    areOld_ = old;
    renewMessage();
}

bool FormClassificacions::mayGoOut(QWidget* inFront, Races races)
{
    // Nobody tells of prizes and of the categories to classify, which are files.
    if (!provisional_)
        refresh(Change::settings);
    const bool areOld = areOld_ || (races == Races::all && !provisional_ && haveChanged());
    return !areOld || platform::confirmsLoss(inFront, text::listOldResults);
}

void FormClassificacions::chooseCompetition(const QString& only)
{
    if (!only.isEmpty())
        race().changeRecord([&](common::RegistreCursa& record) { record.competicio = only; });
    const QScopedValueRollback ends(options_.everybody, only.isEmpty());
    fetchResults(Opens::classifying, number_);
}

bool FormClassificacions::canBeProvisional() const
{
    using racedata::Special;
    return shown_ && !provisional_ && std::ranges::any_of(shown_->race().byPoints, [](const auto& group) {
        return group.kind != Special::regularitat && group.kind != Special::especial;
    });
}

void FormClassificacions::makeProvisional()
{
    if (!platform::confirms(
            this, text::activarOpcioClassificacioMetesVolants, text::estilClassificacioMetasVolantesMuntanya))
        return;
    provisional_ = true;
    fetchResults(Opens::asStored, number_);
}

bool FormClassificacions::mayClose()
{
    // A failure is shown, but does not keep the operator here.
    platform::guarded(this, [this] {
        const QScopedValueRollback own(settling_, true);
        classifyEverybodyAgain(race());
        if (!race().isTrackMeeting())
            racedata::countRiders(race()); // of one group or race of the event until now
    });
    return true;
}

// ---- Looking at the results

void FormClassificacions::display()
{
    const printing::ClassifiedRace& classified = shown_->race();
    setTitle(classified.record.titolCursa, (QStringList{shown_->title()} + classified.countedEvents).join(" - "));
    setStatus(shown_->figures());
    nameCategories();
    categoryBox_->setEnabled(holds(resultLists().front()));
    search_->setEnabled(!shown_->isOfTeams());
    grids_->display(*shown_);
    commands().refresh();
}

void FormClassificacions::nameCategories()
{
    const setup::CategoryEntry& selection = shown_->selection();
    categoryBox_->setText(selection.categories.isEmpty() ? text::triarPerCategoria : selection.title);
}

void FormClassificacions::showList(const ResultList& list)
{
    shown_->show(list);
    display();
}

void FormClassificacions::showColumns(ColumnView view)
{
    if (shown_->isOfTeams())
        showList(resultLists().front());
    grids_->setView(*shown_, view);
}

void FormClassificacions::chooseCategories(int entry)
{
    nameCategories(); // until others are shown
    const auto selection = shown_->dividedByRaces(selection_);
    if (entry >= 0 && entry < int(selection.size()))
        return showCategories(selection[size_t(entry)]);
    setup::pickCategories(this, race().database(), shown_->selection().categories,
        {this, [this](const common::CategorySet& picked) {
             showCategories({picked.codes().join(", "), picked});
         }});
}

void FormClassificacions::showCategories(const setup::CategoryEntry& selection)
{
    if (const int number = shown_->raceOf(selection.categories); number != shown_->race().race)
        return fetchResults(Opens::classifying, number, [this, selection, marks = shown_->marks()] {
            shown_->showMarked(marks);
            showCategories(selection);
        });
    const QStringList elsewhere = shown_->show(selection);
    display();
    if (!elsewhere.isEmpty())
        report({}, {text::categoriesRideApart.with(elsewhere.join(", "))});
}

void FormClassificacions::toggleMarks(int marks)
{
    if (!shown_)
        return;
    // While the first is ticked, the second cannot be.
    const int before = shown_->marks();
    shown_->showMarked(before == marks ? 0 : before == 1 ? 1 : marks);
    display();
}

void FormClassificacions::findBib()
{
    const auto bib = platform::parseWhole(search_->text());
    search_->clear();
    if (!bib)
        return;
    if (grids_->goToBib(*bib))
        say({});
    else if (const int other = shown_->raceOf(*bib); other != shown_->race().race)
        say(racedata::ridesInRace(race(), *bib, other));
    else
        say(QString::number(*bib) + " - " + text::aquestCorredorNoEstaClassificat.caption());
}

void FormClassificacions::openRider(const racedata::Rider& rider)
{
    if (!printsDiplomas_)
        open(new Torv(shown_->race(), rider, this));
    else if (mayGoOut(this))
        open(new Diploma(race(), diplomaOf(shown_->race().kind, shown_->race().sharingBibs, rider), this));
}

void FormClassificacions::openWebPage()
{
    if (!mayGoOut(this))
        return;
    const common::Folders& folders = race().installation().folders();
    const QString page = printing::fileOf(printing::Report::pagina, shown_->race(), folders).path;
    if (printing::WrittenReports::read(folders).isOthers(race().folder(), page))
        throw platform::Failure(text::reportIsGone.with(text::webPageCommand));
    platform::openDocument(page);
}

void FormClassificacions::mailResults()
{
    const MailOut out = prepareMailOut(race(), shown_->race().race);
    if (!out.mails.empty() && !mayGoOut(this))
        return;
    const MailOutcome outcome = sendOut(out, race(), platform::openMail);
    outcome.hasProblems ? say(outcome.told) : report(outcome.told);
}

void FormClassificacions::send(const ReportEntry& entry, Output output)
{
    double km = 0;
    if (shown_->asksForDistance(entry)) {
        const auto typed = platform::askForText(
            this, {text::entraDistanciaCursaKms, platform::decimalText(shown_->km(), u','), text::entradaKimlometros});
        if (!typed || typed->trimmed().isEmpty())
            return;
        km = platform::parseDecimal(*typed).value_or(0);
    }
    // Passes are those of the whole event.
    const bool isOfEvent = entry.isOfEvent() || entry.report == printing::Report::passos;
    sendListing(this, output, shown_->listing(entry, km), {},
        [this, isOfEvent](QWidget* inFront) { return mayGoOut(inFront, isOfEvent ? Races::all : Races::shown); });
}

}
