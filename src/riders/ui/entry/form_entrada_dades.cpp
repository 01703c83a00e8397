#include "riders/ui/entry/form_entrada_dades.h"

#include "common/ui/loss_question.h"
#include "common/values/names.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/enter_key.h"
#include "racedata/texts.h"
#include "riders/entry/uci_code.h"
#include "riders/texts.h"
#include "riders/ui/entry/entry_sheets.h"
#include "riders/ui/entry/pick_club.h"
#include "riders/ui/entry/taula_presentacio.h"
#include "setup/ui/office/form_cabezal.h"

#include <QApplication>
#include <QImageReader>
#include <QKeyEvent>
#include <QRegularExpression>

namespace riders {

using platform::Answer;
using platform::EntryBox;

FormEntradaDades::FormEntradaDades(const RiderTable& table, const common::Installation& installation,
    const EntryRequest& request, platform::Reply<int> closed, QWidget* opener, std::vector<int> others)
    : Window("FormEntradaDades", opener)
    , entry_(table, installation)
    , request_(request)
    , others_(std::move(others))
    , closed_(std::move(closed))
    , proposedBib_(request.isNextBib ? request.dorsal : 0)
{
    entry_.begin(request_);
    body()->addWidget(sheets_ = new EntrySheets(entry_), 1);
    sheets_->displayed = [this] { showOrigin(); };
    sheets_->clubWanted = [this](const QString& column, bool thenEnter) { pickClub(column, thenEnter); };
    entry_.isNew() ? addMasterButtons() : addStepButtons();
    addButtons();
    followEnter();
    QImageReader shield(
        platform::realPath(platform::joined(installation.folders().imatges, setup::shieldOf(installation))));
    shield.setScaledSize({44, 44});
    setBandPicture(QPixmap::fromImageReader(&shield));
    sheets_->display();
    resize(1240, 620);
    sheets_->box("dorsal")->setFocus();
    sheets_->box("dorsal")->selectAll();
    sheets_->box("dorsal")->installEventFilter(this);
    keepSaying([this] { return whoseBib(); });
    keepSaying([this] {
        const auto wanted = entry_.wantedNumber();
        return wanted ? wanted->message : QString();
    });
}

FormEntradaDades::~FormEntradaDades()
{
    closed_(entry_.stored().id);
}

void FormEntradaDades::showOrigin()
{
    const Rider& rider = entry_.typed;
    const RiderTable& table = entry_.table();
    const QString race = entry_.offer().races.value(rider.numCursa - 1);
    const platform::Text& what = entry_.isNew() ? text::formatEntradaDadesNoves : text::formatEdicioDeDades;
    setTitle(table.isRace() ? text::entryOfRace.with(table.race()->record().titolCursa.trimmed()) : table.title(),
        race.isEmpty() ? what.trimmed() : what.trimmed() + "  ·  " + race);
    const QString origins[] = {text::esteCorredorNoVeCapMaster, text::esteCorredorVeMasterTorv,
        text::esteCorredorVeMaster + text::regionalFederation, text::esteCorredorVeMasterZkrPero};
    const bool known = !entry_.isNew() && rider.tarvenca >= 0 && rider.tarvenca < int(std::size(origins));
    if (entry_.takenFrom())
        setBandNote((foundBy_ + u'\n' + text::takenFromMaster.with(entry_.takenFrom()->title())).trimmed());
    else
        setBandNote(known ? origins[rider.tarvenca] : QString());
}

bool FormEntradaDades::eventFilter(QObject* bib, QEvent* event)
{
    if (event->type() == QEvent::FocusIn) {
        typedForBib_.clear();
        if (static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason)
            enter_.goOn();
    }
    if (!nextRider || event->type() != QEvent::KeyPress)
        return Window::eventFilter(bib, event);
    const auto& key = *static_cast<QKeyEvent*>(event);
    if (platform::isEnter(key)) {
        const QString typed = std::exchange(typedForBib_, {});
        return typed.isEmpty() ? enter_.isTyped() : takeNoBib(typed);
    }
    if (typedForBib_.isEmpty()) {
        bibBefore_ = sheets_->box("dorsal")->text();
        isBehindNext_ = behindNext_.isTyped();
    }
    if (key.key() == Qt::Key_Backspace || key.key() == Qt::Key_Delete) {
        typedForBib_.clear(); // whoever corrects has looked
        behindNext_.end();
    } else {
        typedForBib_ += key.text();
    }
    return false;
}

bool FormEntradaDades::takeNoBib(const QString& typed)
{
    EntryBox *bib = sheets_->box("dorsal"), *name = sheets_->box("nom");
    if (isNoBib(typed) && typed == request_.sought) { // scanned twice
        bib->setText(bibBefore_);
        bib->selectAll();
        return true;
    }
    const bool wasSought = !bibBefore_.isEmpty() && bibBefore_ == request_.sought;
    const bool isNextBib = isBehindNext_ || (wasSought && typed != bibBefore_);
    if (!isNoBib(typed) && !(isNextBib && typed == bib->text()))
        return false;
    bib->setText(bibBefore_);
    bib->selectAll();
    const bool isWord = std::ranges::none_of(typed, [](QChar sign) { return sign.isDigit(); });
    if (isWord && !isBehindNext_ && name->text().isEmpty()) {
        name->setFocus();
        name->insert(typed);
        platform::pressEnter(name);
        return true;
    }
    enter_.goOn();
    behindNext_.goOn();
    nextRider(typed);
    sheets_->collect();
    if (request_.sought.isEmpty() && !entry_.isTouched())
        close(); // one Enter too many had opened it
    return true;
}

void FormEntradaDades::keyPressEvent(QKeyEvent* event)
{
    QWidget* box = focusWidget();
    const bool isStillMissing = platform::isEnter(*event) && sheets_->isStillMissing(box);
    if (!platform::isEnter(*event) || !(std::exchange(stays_, false) || sheets_->leadOn(box)))
        Window::keyPressEvent(event);
    if (isStillMissing && said().isEmpty())
        say(text::campsNomLlicenciaDniCodiUci.trimmed(), box);
}

bool FormEntradaDades::mayClose()
{
    if (!asksBeforeClosing_)
        return true;
    sheets_->collect();
    return !entry_.isTouched() || platform::agrees(this, {text::dropTypedRider});
}

void FormEntradaDades::tellProblem(const EntryProblem& problem)
{
    sheets_->display();
    QWidget* box = sheets_->controlOf(problem.column);
    box->setFocus();
    if (auto* typed = qobject_cast<QLineEdit*>(box))
        typed->selectAll();
    if (problem.inscrit)
        offerPreRegistration(problem);
    say(problem.message, box);
}

void FormEntradaDades::offerPreRegistration(const EntryProblem& repeatedLicence)
{
    // Whoever types on has not read the question, and "S" can be the letter of an identity number.
    QString begun;
    common::TypedAhead ahead(
        begun, [](const QString&) {}, common::TypedAhead::Riders::byLicence);
    ahead.endAtPause();
    if (platform::agrees(this, {text::jaEstaInscritVolsMarcarCom, repeatedLicence.question, text::llicenciaRepetida}))
        entry_.markPreRegistered(repeatedLicence.inscrit);
}

/// In the box that was just entered, which then does not lead on.
void FormEntradaDades::tellInBox(const EntryProblem& problem)
{
    const QWidget* entered = focusWidget();
    tellProblem(problem);
    // Where the problem has moved the focus, this Enter does not come back to the form.
    stays_ = entered && entered->hasFocus();
}

void FormEntradaDades::keepInBox(const EntryProblem& problem)
{
    tellInBox(problem);
    EntryBox* box = sheets_->box(problem.column);
    box->end(false);
    if (!box->text().isEmpty())
        box->insert(" ");
}

QString FormEntradaDades::whoseBib() const
{
    const auto taken = entry_.typed.dorsal == proposedBib_ ? std::nullopt : entry_.takenBib();
    return taken ? taken->message : QString();
}

void FormEntradaDades::enterBib()
{
    if (sheets_->box("dorsal")->isModified())
        proposedBib_ = 0; // he wears the one that was typed, though it was the proposed one
    sheets_->collect();
    const int bib = entry_.typed.dorsal;
    const auto problem = entry_.checkBib();
    takenBib_ = problem ? bib : 0;
    if (!problem)
        return sheets_->display();
    proposedBib_ = entry_.typed.dorsal;
    tellInBox(*problem);
}

void FormEntradaDades::enterName(const QString& column)
{
    sheets_->collect();
    const auto problem = entry_.checkName(column);
    if (!problem && column == "publicitat")
        enterSponsor();
    if (problem)
        keepInBox(*problem);
}

bool FormEntradaDades::keepsForNumber(const QString& column)
{
    const auto wanted = entry_.wantedNumber();
    if (!wanted || wanted->column != column)
        return false;
    keepInBox(*wanted);
    return true;
}

void FormEntradaDades::enterLicence()
{
    sheets_->collect();
    if (const auto problem = entry_.checkLicence())
        tellInBox(*problem);
    else if (keepsForNumber("llicencia"))
        return;
    else if (entry_.takeByLicence())
        taken(text::aquestaLlicenciaEstaAlMasterGeneral);
    else if (!warnedCode_.isEmpty() && entry_.typed.DNI.isEmpty() && entry_.typed.codiUCI == warnedCode_) {
        // The UCI code has sent him here for a number, and is where he goes on.
        sheets_->box("codiUCI")->setFocus();
        pressEnter(sheets_->box("codiUCI"));
    }
}

void FormEntradaDades::enterDNI()
{
    sheets_->collect();
    if (const auto problem = entry_.checkDNI())
        tellInBox(*problem);
    else if (!keepsForNumber("DNI") && entry_.takeByDNI())
        taken(text::aquestDniEstaAlMasterGeneral);
}

void FormEntradaDades::enterUCI()
{
    sheets_->collect();
    if (const auto birth = entry_.checkBirth())
        return tellInBox(*birth);
    const auto warning = entry_.checkUCI();
    if (const auto twin = entry_.completeIdentifiers()) {
        warnedCode_ = entry_.typed.codiUCI;
        return tellInBox(*twin);
    }
    sheets_->display();
    if (!warning || entry_.typed.codiUCI == warnedCode_)
        return;
    remarkOn(sheets_->box("codiUCI"), warning->message);
    warnedCode_ = entry_.typed.codiUCI;
}

void FormEntradaDades::enterSponsor()
{
    sheets_->collect();
    completeClub(entry_.typed);
    entry_.followSponsor();
    sheets_->display();
}

void FormEntradaDades::taken(const QString& foundBy)
{
    foundBy_ = foundBy;
    sheets_->display();
    continue_->setFocus();
}

void FormEntradaDades::takeByBib(RiderEntry::BibMaster master)
{
    say({});
    sheets_->collect();
    if (entry_.takeByBib(master))
        taken();
    else
        remarkOn(sheets_->box("dorsal"), text::corredorNoTrobat);
}

void FormEntradaDades::pickClub(const QString& column, bool thenEnter)
{
    const auto& masters = entry_.masters();
    const ClubTables tables = entry_.table().isRace()
        ? ClubTables{masters.front(), entry_.table(), masters.back()}
        : ClubTables{entry_.table(), {}, masters.empty() ? std::nullopt : std::optional(masters.back())};
    const auto by = column == "club" ? ClubSearch::By::club : ClubSearch::By::publicitat;
    const auto take = [this, column, thenEnter](const std::optional<FoundClub>& club) {
        if (club)
            sheets_->edit([&](Rider& rider) {
                rider.club = club->club;
                rider.publicitat = club->publicitat;
            });
        entry_.followSponsor();
        if (!thenEnter)
            return sheets_->display();
        enterSponsor();
        sheets_->leadOn(sheets_->box(column));
    };
    riders::pickClub(this, tables, {by, sheets_->box(column)->text(), request_.categories}, {this, take});
}

void FormEntradaDades::followNextBib()
{
    const int bib = entry_.typed.dorsal;
    const bool isTyped = sheets_->box("dorsal")->isModified();
    if (!entry_.isNew() || isTyped || bib != proposedBib_ || !entry_.checkBib())
        return;
    takenBib_ = bib;
    proposedBib_ = entry_.typed.dorsal;
}

void FormEntradaDades::refuse(const EntryProblem& problem)
{
    // The number of the next rider would be taken for his.
    const bool asksForNumber = problem.column == "llicencia" || problem.column == "DNI";
    auto behind = asksForNumber && nextRider ? ridersTypedAhead() : nullptr;
    tellProblem(problem);
    sheets_->leadBackFrom(problem.column);
    if (!behind)
        return;
    say(problem.message + u'\n' + text::chooseBoxToCorrect);
    continue_->setFocus();
    behind.reset();
    untilBoxIsChosen_ = ridersTypedAhead();
}

std::optional<EntryProblem> FormEntradaDades::refusal()
{
    if (entry_.isNew()) {
        if (const auto birth = entry_.checkBirth()) // before it stands in for other numbers
            return birth;
        // Enter in the box for the UCI code has done it already.
        if (const auto twin = entry_.completeIdentifiers())
            return twin;
        // Who uses the mouse has not come through the lists that propose these.
        if (entry_.typed.nacio.isEmpty())
            entry_.typed.nacio = usualNation;
        sheets_->display();
        if (entry_.missingColumns().value(0) == "categoria")
            sheets_->proposeCategory();
    }
    return entry_.refusal();
}

QStringList FormEntradaDades::newWarnings() const
{
    QStringList warnings;
    for (const EntryProblem& warning : entry_.warnings())
        if (warning.column != "codiUCI" || entry_.typed.codiUCI != warnedCode_)
            warnings.append(warning.message);
    return warnings;
}

void FormEntradaDades::store(std::function<void()> then)
{
    say({});
    sheets_->leave();
    followNextBib();
    const int bib = entry_.typed.dorsal;
    if (const auto problem = refusal()) {
        if (entry_.isNew() && entry_.typed.dorsal != bib) {
            takenBib_ = bib;
            proposedBib_ = entry_.typed.dorsal;
        }
        return refuse(*problem);
    }
    QStringList warnings = newWarnings();
    const common::LossQuestion question(text::deletionTakesResults, "DNS", [this] { return entry_.loss(); });
    if (!common::takesAway(this, entry_.table().database(), question, [&] { warnings.append(entry_.store()); }))
        return;
    warnings.removeAll({});
    sheets_->display();
    if (const int taken = std::exchange(takenBib_, 0); taken && entry_.stored().dorsal == proposedBib_)
        tellLater(proposedBib_, text::otherBibInEvent.with(common::shownName(entry_.stored()), taken, proposedBib_));
    if (!warnings.isEmpty()) {
        const auto ahead = ridersTypedAhead();
        platform::tell(this, warnings.join("\n\n"));
    }
    settleWithMaster(std::move(then));
}

void FormEntradaDades::settleWithMaster(std::function<void()> then)
{
    const auto difference = entry_.differenceWithMaster();
    if (!difference)
        return then();
    untilCompared_ = ridersTypedAhead();
    compareRider(this, *difference, ComparedRiders::one, transfer_,
        {this, [this, difference = *difference, then = std::move(then)](const ComparisonAnswer& answer) {
             untilCompared_.reset();
             transfer_ = answer.options;
             if (const auto remark = apply(answer.answer, answer.options, entry_.table(), difference)) {
                 entry_.reload();
                 sheets_->display();
                 if (!remark->isEmpty()) {
                     const auto ahead = ridersTypedAhead();
                     platform::tell(this, *remark);
                 }
             }
             then();
         }});
}

void FormEntradaDades::go(int row)
{
    const auto show = [this, id = others_[size_t(row)]] {
        say({});
        request_.id = id;
        request_.nTransponder.clear();
        entry_.begin(request_);
        sheets_->display();
    };
    sheets_->collect();
    const bool keeps = entry_.isChanged()
        && platform::agrees(this,
            {text::dadesHanEstatModificadesVolGravarles, {}, text::volGravarLesDades, {Answer::ok, Answer::cancel},
                Answer::ok});
    keeps ? store(show) : show();
}

}
