#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/entry/form_entrada_dades.h"
#include "riders/ui/entry/identity_panel.h"
#include "riders/ui/entry/pick_club.h"
#include "riders/ui/entry/taula_presentacio.h"

#include <QPushButton>

/// What the form does when a box is entered, and its commands.
namespace riders {

using platform::Answer;

void FormEntradaDades::tellProblem(const EntryProblem& problem)
{
    display();
    QWidget* box
        = problem.column == "categoria" ? static_cast<QWidget*>(identity_->category()) : boxes_[problem.column];
    box->setFocus();
    if (auto* typed = qobject_cast<QLineEdit*>(box))
        typed->selectAll();
    if (problem.inscrit == 0)
        return say(problem.message, box);
    if (platform::agrees(this, {text::jaEstaInscritVolsMarcarCom, problem.message, text::llicenciaRepetida}))
        entry_.markPreRegistered(problem.inscrit);
    say(text::llicenciaRepetida, box);
}

/// In the box that was just entered, which then does not lead on.
void FormEntradaDades::tellInBox(const EntryProblem& problem)
{
    tellProblem(problem);
    stays_ = true;
}

void FormEntradaDades::enterBib()
{
    collect();
    if (const auto problem = entry_.checkBib())
        tellInBox(*problem);
}

void FormEntradaDades::enterLicence()
{
    collect();
    if (const auto problem = entry_.checkLicence())
        tellInBox(*problem);
    else if (entry_.takeByLicence())
        taken(text::aquestaLlicenciaEstaAlMasterGeneral);
}

void FormEntradaDades::enterDNI()
{
    collect();
    if (const auto problem = entry_.checkDNI())
        tellInBox(*problem);
    else if (entry_.takeByDNI())
        taken(text::aquestDniEstaAlMasterGeneral);
}

void FormEntradaDades::enterUCI()
{
    collect();
    const auto warning = entry_.checkUCI();
    if (const auto twin = entry_.completeIdentifiers()) {
        warnedCode_ = entry_.typed.codiUCI;
        return tellInBox(*twin);
    }
    display();
    if (!warning || entry_.typed.codiUCI == warnedCode_)
        return;
    say(warning->message, boxes_["codiUCI"]);
    warnedCode_ = entry_.typed.codiUCI;
}

void FormEntradaDades::enterSponsor()
{
    collect();
    completeClub(entry_.typed);
    entry_.followSponsor();
    display();
}

void FormEntradaDades::taken(const QString& foundBy)
{
    foundBy_ = foundBy;
    display();
    continue_->setFocus();
}

void FormEntradaDades::takeByBib(RiderEntry::BibMaster master)
{
    say({});
    collect();
    if (entry_.takeByBib(master))
        taken();
    else
        say(text::corredorNoTrobat, boxes_["dorsal"]);
}

void FormEntradaDades::pickClub(const QString& column, bool thenEnter)
{
    const auto& masters = entry_.masters();
    const ClubTables tables = entry_.table().isRace()
        ? ClubTables{masters.front(), entry_.table(), masters.back()}
        : ClubTables{entry_.table(), {}, masters.empty() ? std::nullopt : std::optional(masters.back())};
    const auto by = column == "club" ? ClubSearch::By::club : ClubSearch::By::publicitat;
    const auto take = [this, column, thenEnter](const std::optional<FoundClub>& club) {
        activateWindow(); // not every desktop gives the keys back
        if (club)
            edit([&](Rider& rider) {
                rider.club = club->club;
                rider.publicitat = club->publicitat;
            });
        entry_.followSponsor();
        if (!thenEnter)
            return display();
        enterSponsor();
        leadOn(boxes_[column]);
    };
    riders::pickClub(this, tables, {by, boxes_[column]->text(), request_.categories}, {this, take});
}

void FormEntradaDades::store(std::function<void()> then)
{
    say({});
    collect();
    if (const auto problem = entry_.refusal())
        return tellProblem(*problem);
    QStringList warnings;
    for (const EntryProblem& warning : entry_.warnings())
        if (warning.column != "codiUCI" || entry_.typed.codiUCI != warnedCode_)
            warnings.append(warning.message);
    entry_.store();
    display();
    if (!warnings.isEmpty())
        platform::tell(this, warnings.join("\n\n"));
    settleWithMaster(std::move(then));
}

void FormEntradaDades::settleWithMaster(std::function<void()> then)
{
    const auto difference = entry_.differenceWithMaster();
    if (!difference)
        return then();
    compareRider(this, *difference, ComparedRiders::one, transfer_,
        {this, [this, difference = *difference, then = std::move(then)](const ComparisonAnswer& answer) {
             activateWindow();
             transfer_ = answer.options;
             if (apply(answer.answer, answer.options, entry_.table(), difference)) {
                 entry_.reload();
                 display();
             }
             then();
         }});
}

void FormEntradaDades::go(Step step)
{
    const auto current = std::find(others_.begin(), others_.end(), entry_.stored().id);
    const int last = int(others_.size()) - 1;
    const int place = current == others_.end() ? 0 : int(current - others_.begin());
    const int places[] = {0, std::max(0, place - 1), std::min(last, place + 1), last};
    const auto show = [this, id = others_[size_t(places[int(step)])]] {
        say({});
        request_.id = id;
        request_.nTransponder.clear();
        entry_.begin(request_);
        display();
    };
    collect();
    const bool keeps = entry_.isChanged()
        && platform::agrees(this,
            {text::dadesHanEstatModificadesVolGravarles, {}, text::volGravarLesDades, {Answer::ok, Answer::cancel},
                Answer::ok});
    keeps ? store(show) : show();
}

}
