// The buttons of the form, and what Enter does in its boxes.
#include "common/texts.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/entry/club_panel.h"
#include "riders/ui/entry/entry_sheets.h"
#include "riders/ui/entry/form_entrada_dades.h"
#include "riders/ui/entry/identity_panel.h"
#include "riders/ui/entry/step_commands.h"
#include "setup/texts.h"

#include <QApplication>

namespace riders {

using platform::Command;
using platform::EntryBox;
using platform::on;

void FormEntradaDades::addButtons()
{
    const auto restore = [this] {
        entry_.restore();
        sheets_->display();
    };
    addButton(Command("botoRestaurar", text::restaurar, restore)
                  .when([this] { return !entry_.isNew(); })
                  .withTip(text::restauraDadesHaviaEntrarNoSha),
        Role::aside);
    addButton(Command("Command1", text::desar, [this] { store(); }).withTip(text::gravaDadesActualmenteHaFormulari),
        Role::aside);
    const auto closeUnasked = [this] {
        asksBeforeClosing_ = false;
        close();
    };
    addButton(Command("botoNoValidar", text::sortirSenseModificar, closeUnasked)
                  .withTip(text::surtDelFormulariSenseModificarRes));
    const Command accept("botoValidarDades", text::continuar, [this, closeUnasked] { store(closeUnasked); });
    continue_ = addButton(accept.withTip(text::surtGravantLesModificacionsEfectuades), Role::main);
    sheets_->endRouteAt(continue_);
}

void FormEntradaDades::addStepButtons()
{
    const auto shown = [this] {
        const auto current = std::ranges::find(others_, entry_.stored().id);
        return current == others_.end() ? 0 : int(current - others_.begin());
    };
    const StepButtons storing = {{
        {"boto1", text::vaAlPrimerRegistreGravantActual},
        {"boto2", text::vaAlRegistreAnteriorGravantActual},
        {"boto3", text::vaAlSeguentRegistreGravantActual},
        {"boto4", text::vaAUtimRegistreGravantActual},
    }};
    const auto count = [this] { return int(others_.size()); };
    for (const Command& step : stepCommands(
             shown, count, [this](int row) { go(row); }, storing))
        sheets_->identity().addCommand(commands().button(step));
}

void FormEntradaDades::addMasterButtons()
{
    if (entry_.masters().empty())
        return;
    using Master = RiderEntry::BibMaster;
    const std::tuple<platform::Text, platform::Text, Master> masters[]
        = {{text::masterPrincipal, text::vuscaElDorsalAlMasterPrincipal, Master::principal},
            {text::masterChallenge, text::vuscaDorsalMasterChallenge, Master::challenge}};
    for (const auto& [caption, explanation, master] : masters) {
        const Command command(
            platform::indexed("Command4", int(master)), caption, [this, which = master] { takeByBib(which); });
        const bool isThere = master == Master::principal || entry_.offer().inSeries;
        sheets_->identity().addCommand(
            commands().button(command.when([isThere] { return isThere; }).withTip(explanation)));
    }
    if (!entry_.table().isRace())
        return;
    const auto fill = [this] {
        sheets_->fillForNow(request_.categories);
        if (auto* box = qobject_cast<EntryBox*>(focusWidget()); box && isFiller(box->text()))
            box->selectAll();
    };
    sheets_->identity().addCommand(commands().button(
        Command("Command3", text::entradaRapida, fill).withTip(text::entraDadesFicticiesDistingidesDorsal)));
}

void FormEntradaDades::followEnter()
{
    const std::pair<const char*, void (FormEntradaDades::*)()> actions[] = {
        {"dorsal", &FormEntradaDades::enterBib},
        {"llicencia", &FormEntradaDades::enterLicence},
        {"DNI", &FormEntradaDades::enterDNI},
        {"codiUCI", &FormEntradaDades::enterUCI},
    };
    for (const auto& [column, action] : actions)
        on(sheets_->box(column), &EntryBox::entered, this, [this, act = action] { (this->*act)(); });
    for (const QString column : {"nom", "cognom1", "cognom2", "club", "publicitat"})
        on(sheets_->box(column), &EntryBox::entered, this, [this, column] { enterName(column); });
    on(sheets_->identity().dniButton(), &QPushButton::clicked, this, [this] {
        sheets_->collect();
        if (entry_.takeDNI())
            sheets_->display();
        else
            remarkOn(sheets_->box("llicencia"), text::corredorNoTrobat);
    });
    on(qApp, &QApplication::focusChanged, this, [this](const QWidget* before, const QWidget* now) {
        if (before == continue_ && now && now->window() == this)
            untilBoxIsChosen_.reset();
        // As Enter does: what was missing there is so no longer.
        if (auto* box = qobject_cast<const EntryBox*>(before);
            box && box->property("wrong").toBool() && !box->text().trimmed().isEmpty())
            takeBack(text::campsNomLlicenciaDniCodiUci.trimmed());
        renewMessage();
    });
    on(sheets_->club().clubButton(), &QPushButton::clicked, this, [this] { pickClub("club", true); });
    on(sheets_->club().sponsorButton(), &QPushButton::clicked, this, [this] { pickClub("publicitat", true); });
}

}
