#include "setup/ui/panels/print_panel.h"

#include "capture/texts.h"
#include "printing/print_language.h"
#include "setup/texts.h"

namespace setup {

PrintPanel::PrintPanel(const common::Installation& installation)
    : Panel(text::impressions)
    , installation_(installation)
    , language_(new platform::Options(
          "Option2", 0, {text::castella, text::catala, text::angles, text::frances, text::euskera}, 3))
    , teams_(new platform::Options("Option3", 0, {text::publicitat, text::clubPublicitat, text::abrClubPublicitat}, 2))
{
    setToolTip(text::eligeixIdiomaSimprimiranResultatsNomes);
    addLine(withHint(language_, 0, text::seleccionaIdiomaSimprimiranResultats));
    addLine(withHint(teams_, 1, text::seleccionaLlistatsImpresioSortiran));
}

void PrintPanel::display(const RaceEntries& entries, const Offer&)
{
    int place = 0;
    while (place < int(printing::printLanguages.size())
        && entries.record.idiomaImpresio != printing::printLanguages[size_t(place)].word)
        ++place;
    language_->choose(place);
    teams_->choose(entries.record.modeImpresioEquip);
}

void PrintPanel::collect(RaceEntries& entries) const
{
    common::RegistreCursa& record = entries.record;
    if (language_->chosen() >= 0) {
        const printing::PrintLanguage& language = printing::printLanguages[size_t(language_->chosen())];
        if (record.idiomaImpresio != language.word) {
            record.idiomaImpresio = language.word;
            record.carpetaIdiomaImpresio = printing::carpetaIdioma(language, installation_.folders());
        }
    }
    if (teams_->chosen() >= 0)
        record.modeImpresioEquip = teams_->chosen();
}

}
