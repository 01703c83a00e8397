#include "mtb/screens/results_show.h"

#include "results/texts.h"

namespace mtb {

void ResultsShow::take(ShownLapRace race)
{
    const bool isSame = race_ && race_->folder == race.folder && race_->categories == race.categories;
    race_ = std::move(race);
    if (!isSame)
        entry_ = next_ = 0;
    if (!isSame || std::ranges::count(raceButtons(*race_), button_, &RaceButton::index) == 0)
        button_ = firstRaceButton(*race_);
    rank();
    if (!isSame || categoria_.riders.empty())
        seguentCategoria();
}

void ResultsShow::chooseButton(int index)
{
    button_ = index;
    rank();
}

void ResultsShow::showLapped(bool on)
{
    showsLapped_ = on;
    rank();
}

void ResultsShow::seguentCategoria()
{
    const int entries = race_ ? int(race_->categories.size()) : 0;
    for (int tried = 0; tried < entries; ++tried) {
        entry_ = next_ % entries;
        next_ = entry_ + 1;
        rankCategory();
        if (!categoria_.riders.empty())
            return;
    }
    chooseCategory(0);
}

void ResultsShow::chooseCategory(int entry)
{
    entry_ = entry;
    rankCategory();
}

void ResultsShow::rank()
{
    if (!race_)
        return;
    cursa_.riders = classificaCursa(*race_, button_, showsLapped_);
    cursa_.title = titolCursa(*race_, button_, cursa_.riders);
    liders_ = race_->record.repeatsCategories() ? std::vector<Lider>() : mostraLiders(*race_);
    rankCategory();
}

void ResultsShow::rankCategory()
{
    categoria_ = {};
    if (!race_ || entry_ >= int(race_->categories.size()))
        return;
    const setup::CategoryEntry& entry = race_->categories[size_t(entry_)];
    categoria_ = {QString("%1 : %2").arg(text::classificacio, entry.title),
        classificaCategoria(*race_, entry.categories, button_, showsLapped_), entry.title};
}

}
