#include "timetrial/ui/start/team_options_dialog.h"

#include "common/values/shared_settings.h"
#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "setup/texts.h"
#include "shell/texts.h"
#include "timetrial/team_options.h"
#include "timetrial/texts.h"

namespace timetrial {

using platform::Options;
using racedata::TeamTime;

TeamOptionsDialog::TeamOptionsDialog(Trial& trial, QWidget* opener)
    : TrialDialog("Frame14", text::opcionsPassarTempsGeneralIndividual, trial, opener)
{
    const common::RegistreCursa& record = trial.race().record();
    const TeamOptions stored = TeamOptions::of(record);
    auto* mode = addWide(new Options("Option5", 0,
        {text::passarTempsEquipCadaCorredorEntri, text::passarTempsEquipCadaCorredorEntri1215,
            text::noPassarTempsGeneralIndividualNomes},
        1));
    platform::NumberBox* delay = addCount(text::longestDelayInMinutes, "Command31", record.retardMaximCRE);
    auto* factor = addRow(text::passaTempsEquipsGeneral,
        new Options("Option6", 0, {text::passaElTempsDeEquip, text::passaTempsEquipMultiplicatTres}, 1));
    auto* fractions = addRow(text::centesimasALaGeneralIndividual,
        new Options(
            "Option7", 0, {text::pasaraCentesimesGeneralIndividual, text::noPasaraCentesimesGeneralIndividual}, 1));
    mode->choose(int(stored.time));
    factor->choose(stored.countsThreeTimes);
    factor->setEnabled(!record.isOneDay());
    fractions->choose(stored.withoutFractions);
    const auto hasLongestDelay = [mode] { return TeamTime(mode->chosen()) == TeamTime::withLongestDelay; };
    mode->changed = [=] { delay->setEnabled(hasLongestDelay()); };
    mode->changed();
    const auto showDelay = [mode, delay] {
        const int minutes = delay->whole();
        mode->setCaption(0,
            minutes > 0 ? text::delayWithLongest.with(text::passarTempsEquipCadaCorredorEntri.trimmed(), minutes)
                        : QString(text::teamTimeForDroppedToo));
    };
    platform::on(delay, &QLineEdit::textChanged, this, showDelay);
    showDelay();

    const auto entered = [=] {
        return TeamOptions{TeamTime(mode->chosen()), hasLongestDelay() ? delay->whole() : 0, factor->chosen() == 1,
            fractions->chosen() == 1};
    };
    addLeave("cancel", text::cancel);
    addAccept("Command30", text::continuar,
        [=, &trial, opened = common::SharedSettings<TeamOptions>{stored, entered()}] {
            if (delay->isEnabled() && !delay->problem().isEmpty())
                throw platform::Failure(delay->problem());
            trial.race().lookForForeignChanges();
            const auto settled = opened.toStore(entered(), TeamOptions::of(trial.race().record()));
            if (!settled)
                throw platform::Failure(text::settingsChangedElsewhere);
            changeTeamOptions(trial, *settled);
        })
        ->setFocus();
    resize(980, 380); // Qt's own choice would cut the first line
}

}
