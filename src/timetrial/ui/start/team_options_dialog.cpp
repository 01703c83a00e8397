#include "timetrial/ui/start/team_options_dialog.h"

#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "shell/texts.h"
#include "timetrial/team_options.h"
#include "timetrial/texts.h"

namespace timetrial {

using platform::Options;

TeamOptionsDialog::TeamOptionsDialog(Trial& trial, QWidget* opener)
    : TrialDialog("Frame14", text::opcionsPassarTempsGeneralIndividual, trial, opener)
{
    const common::RegistreCursa& record = trial.race().record();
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
    mode->choose(int(racedata::teamTimeOf(record)));
    factor->choose(record.tempsEquipPerTres == 1);
    factor->setEnabled(!record.isOneDay());
    fractions->choose(record.senseCentesimesGeneral == 1);
    const auto hasLongestDelay
        = [mode] { return racedata::TeamTime(mode->chosen()) == racedata::TeamTime::withLongestDelay; };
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

    addLeave("cancel", text::cancel);
    addAccept("Command30", text::continuar, [=, &trial] {
        if (delay->isEnabled() && !delay->problem().isEmpty())
            throw platform::Failure(delay->problem());
        changeTeamOptions(trial, [&](common::RegistreCursa& record) {
            record.modeTempsEquipCRE = mode->chosen();
            record.retardMaximCRE = hasLongestDelay() ? delay->whole() : 0;
            record.tempsEquipPerTres = factor->chosen();
            record.senseCentesimesGeneral = fractions->chosen();
        });
    })->setFocus();
    resize(980, 380); // Qt's own choice would cut the first line
}

}
