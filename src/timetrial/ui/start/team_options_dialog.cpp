#include "timetrial/ui/start/team_options_dialog.h"

#include "common/texts.h"
#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "timetrial/texts.h"

namespace timetrial {

using platform::Options;
using racedata::TeamTime;

TeamOptionsDialog::TeamOptionsDialog(Trial& trial, QWidget* opener)
    : SettingsWindow("Frame14", text::opcionsPassarTempsGeneralIndividual, trial, opener)
{
    const common::RegistreCursa& record = trial.race().record();
    const TeamOptions read = TeamOptions::of(record);
    mode_ = addWide(new Options("Option5", 0,
        {text::passarTempsEquipCadaCorredorEntri, text::passarTempsEquipCadaCorredorEntri1215,
            text::noPassarTempsGeneralIndividualNomes},
        1));
    delay_ = addCount(text::longestDelayInMinutes, "Command31", record.retardMaximCRE);
    factor_ = addRow(text::passaTempsEquipsGeneral,
        new Options("Option6", 0, {text::passaElTempsDeEquip, text::passaTempsEquipMultiplicatTres}, 1));
    fractions_ = addRow(text::centesimasALaGeneralIndividual,
        new Options(
            "Option7", 0, {text::pasaraCentesimesGeneralIndividual, text::noPasaraCentesimesGeneralIndividual}, 1));
    mode_->choose(int(read.time));
    factor_->choose(read.countsThreeTimes);
    factor_->setEnabled(!record.isOneDay());
    fractions_->choose(read.withoutFractions);
    mode_->changed = [this] { delay_->setEnabled(hasLongestDelay()); };
    mode_->changed();
    platform::on(delay_, &QLineEdit::textChanged, this, [this] { showDelay(); });
    showDelay();
    begin(read);

    addLeave("cancel", text::cancel);
    addButton(platform::Command("Command30", text::continuar, [this] { accept(); }), Role::main)->setFocus();
    resize(980, 380); // Qt's own choice would cut the first line
}

bool TeamOptionsDialog::hasLongestDelay() const
{
    return TeamTime(mode_->chosen()) == TeamTime::withLongestDelay;
}

void TeamOptionsDialog::showDelay()
{
    const int minutes = delay_->whole();
    mode_->setCaption(0,
        minutes > 0 ? text::delayWithLongest.with(text::passarTempsEquipCadaCorredorEntri.trimmed(), minutes)
                    : QString(text::teamTimeForDroppedToo));
}

TeamOptions TeamOptionsDialog::stored()
{
    trial().race().lookForForeignChanges();
    return TeamOptions::of(trial().race().record());
}

TeamOptions TeamOptionsDialog::entered()
{
    return {TeamTime(mode_->chosen()), hasLongestDelay() ? delay_->whole() : 0, factor_->chosen() == 1,
        fractions_->chosen() == 1};
}

void TeamOptionsDialog::accept()
{
    if (delay_->isEnabled() && !delay_->problem().isEmpty())
        throw platform::Failure(delay_->problem());
    if (const auto settled = toStore()) {
        changeTeamOptions(trial(), *settled);
        closeStored();
    }
}

}
