#include "platform/ui/boxes/choice_box.h"
#include "racedata/texts.h"
#include "setup/texts.h"
#include "setup/ui/categories/form_categories.h"
#include "setup/ui/series/series_desk.h"

#include <QGridLayout>

/// The sheets that say what kind of series it is, and who rides in it.
namespace setup {

using platform::Command;
using platform::indexed;
using platform::Label;

namespace {

Command kindOption(SeriesDesk& desk, bool time, const QString& caption)
{
    return desk.change(indexed("Option1", time), caption, [&desk, time] { desk.entries.chooseKind(time); })
        .ticked([&desk, time] { return desk.entries.byTime == time; })
        .when([&desk, time] { return !time || !desk.race->isTrackMeeting(); });
}

}

void addKindSheet(SeriesDesk& desk, QBoxLayout* column)
{
    SeriesEntries& entries = desk.entries;
    const auto byTime = [&entries] { return entries.byTime; };
    auto* category = new platform::ChoiceBox("ComboCategoria", desk.race->installation().raceCategories());
    category->setText(entries.category);
    platform::on(category, &QComboBox::activated, &desk.window, [&desk, category] {
        desk.entries.category = category->text();
        desk.display();
    });
    const Command categories("Command4", text::categories,
        [&desk] { platform::Window::open(new FormCategories(desk.series().database().path(), {}, &desk.window)); });

    QGridLayout* grid = desk.sheet(column, text::tipusDeChallenge, 7, text::opcioPermetTriarCategoriesPoden);
    grid->addWidget(desk.radio(kindOption(desk, false, text::challengesPerPunts)), 0, 0);
    grid->addWidget(desk.radio(kindOption(desk, true, text::challengesPerTemps)), 1, 0);
    grid->addWidget(
        desk.button(desk.selection("Command1(3)", SelectionFiles::Which::categories).shownWhen(byTime)), 1, 1);
    auto* row = new QHBoxLayout;
    row->addWidget(platform::as("quiet", new Label(text::categoriaCorredors)));
    row->addWidget(category, 1);
    grid->addLayout(row, 2, 0);
    grid->addWidget(desk.button(categories), 2, 1);

    auto* follows = platform::named(new QLabel, "follows");
    follows->setWordWrap(true);
    grid->addWidget(follows, 3, 0, 1, 2);
    desk.onDisplay([&desk, follows] {
        const QString before = desk.race->record().categoriaCursa, after = desk.entries.category;
        follows->setText(text::raceTakesCategory.with(before, after));
        follows->setVisible(!before.isEmpty() && before != after);
    });
}

void addRidersSheet(SeriesDesk& desk, QBoxLayout* column)
{
    SeriesEntries& entries = desk.entries;
    // A new series by points takes whoever finishes a race; one that is set up can be made to ask for all.
    const auto mayAskForAll = [&desk] { return desk.entries.byTime || desk.stored.isByPoints(); };
    QGridLayout* grid = desk.sheet(column, text::perPuntuarALaProva, 4, text::determinaShaParticiparTotesProvesNo);
    grid->addWidget(
        desk.radio(
            desk.option("Option3(0)", text::shanAcabarTotesLesEtapes, entries.finishesAll, true).when(mayAskForAll)),
        0, 0);
    grid->addWidget(
        desk.radio(desk.option("Option3(1)", text::noFaFaltaAcabarTotesEtapes, entries.finishesAll, false)), 1, 0);
    grid->setRowMinimumHeight(2, 16); // between the two choices
    grid->addWidget(
        desk.radio(desk.option("Option2(0)", text::totsElsCorredors2742, entries.withPopularRiders, true)), 3, 0);
    grid->addWidget(
        desk.radio(desk.option("Option2(1)", text::solsCorredorsDeCompeticio, entries.withPopularRiders, false)), 4, 0);
}

void addTeamLimitsSheet(SeriesDesk& desk, QBoxLayout* column)
{
    if (desk.race->record().isStageRace())
        return;
    QGridLayout* grid = desk.sheet(column, text::classificacioPorEquips);
    int row = 0;
    const auto line = [&](const char* name, const platform::Text& caption, int& entry) {
        grid->addWidget(new Label(caption), row, 0);
        grid->addWidget(desk.numberBox(name, entry, 999), row++, 1, Qt::AlignRight);
    };
    line("Text3", text::nombreMaximCorredorsInscritsEquips, desk.entries.mostRiders);
    line("Text4", text::penalitzacioSobrepasarNombreMaxInscrits, desk.entries.penaltyAboveMost);
    line("Text5", text::nombreMinimCorredorsInscritsEquip, desk.entries.fewestRiders);
    if (!desk.race->isTrackMeeting())
        line("Text6", text::penalitzacioNoArribarMinimInscrits, desk.entries.penaltyBelowFewest);
}

}
