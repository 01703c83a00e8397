#include "common/stored_names.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/choice_box.h"
#include "setup/series/series_prizes.h"
#include "setup/series/series_selections.h"
#include "setup/texts.h"
#include "setup/ui/scales/edit_prizes.h"
#include "setup/ui/series/series_desk.h"
#include "stored/texts.h"

#include <QGridLayout>

/// The sheets of what is won: classifications with their jerseys, and prizes.
namespace setup {

using platform::indexed;
using platform::Label;

namespace {

constexpr std::array usualCaptions = {text::general, text::regularitat, text::muntanya, text::metesVolants556,
    text::esprintsEspecials557, text::interVolta, text::classificacioEspecial, text::primerClassificat1,
    text::primerClassificat2, text::perCategoria, text::guanyadorEtapaAnterior, text::classificacioPorEquips};

/// The jersey by category is that of the first list of categories.
QString firstListTitle(const SeriesDesk& desk)
{
    const CategorySelection selection = rankedCategories(desk.entries, desk.storedEntries, *desk.race);
    return selection.empty() ? QString() : selection.front().title;
}

QString captionOf(const SeriesDesk& desk, int row)
{
    const SeriesEntries::Jersey& jersey = desk.entries.jerseys[size_t(row)];
    const QString name = row == SeriesEntries::ofCategory ? firstListTitle(desk) : jersey.name;
    return jersey.isOn && !name.isEmpty() ? name : usualCaptions[size_t(row)].trimmed();
}

/// The general cannot be switched off, and a classification that needs a name stays off without one.
void toggleJersey(SeriesDesk& desk, int row)
{
    SeriesEntries::Jersey& jersey = desk.entries.jerseys[size_t(row)];
    if (row == SeriesEntries::ofGeneral)
        return;
    if (jersey.isOn) {
        jersey.isOn = false;
        return;
    }
    if (const int room = SeriesEntries::roomForName(row)) {
        const platform::TextQuestion question{text::entraNomVolsTinguiLocalProvincial,
            jersey.name.isEmpty() ? captionOf(desk, row) : jersey.name, text::classificacioEspecialSegonsOrdreGeneral};
        const QString name = platform::askForText(&desk.window, question).value_or(QString()).trimmed();
        if (name.isEmpty() || name == "Clas" + QString::number(row + 1))
            return;
        jersey.name = name.left(room).trimmed();
    }
    jersey.isOn = true;
}

PrizeList prizeList(const SeriesDesk& desk)
{
    return seriesPrizeList(desk.folder, desk.race->installation().raceCategory(desk.entries.category),
        tablesOfMarked(desk.entries, desk.folder));
}

/// Whose jersey that by category is, and where it goes to another one.
void addJerseyCategory(SeriesDesk& desk, QGridLayout* grid, int row)
{
    const auto isOn = [&desk] { return desk.entries.jerseys[SeriesEntries::ofCategory].isOn; };
    auto* owner = platform::as("quiet", platform::named(new Label, "jerseyCategory"));
    owner->setWordWrap(true);
    desk.onDisplay([&desk, owner] { owner->setText(text::jerseyOfFirstList.with(firstListTitle(desk))); });
    desk.showWhen(owner, [&desk, isOn] { return isOn() && !firstListTitle(desk).isEmpty(); });
    grid->addWidget(owner, row, 0, 1, 2);
    const auto choose = desk.selection("chooseJerseyCategory", SelectionFiles::Which::categories);
    grid->addWidget(desk.button(choose.shownWhen(isOn)), row, 2, Qt::AlignLeft);
}

/// Entry 0 stands for all tables, one after the other.
void editPrizeEntry(SeriesDesk& desk, int entry)
{
    const PrizeList list = prizeList(desk);
    if (entry < 0 || entry > int(list.taules.size()))
        return;
    list.write(desk.folder);
    const PrizeFolder where{desk.folder, text::prizesOfTheGeneral + desk.stored.nomChallenge,
        desk.series().database().path(), true, desk.entries.category};
    const platform::Reply<> done(&desk.window, [&desk] { desk.display(); });
    if (entry == 0)
        editAllPrizes(&desk.window, where, done);
    else
        editPrizes(&desk.window, where, {size_t(entry - 1)}, done);
}

}

void addJerseySheet(SeriesDesk& desk, QBoxLayout* column)
{
    constexpr int roomForText = 44;
    QGridLayout* grid
        = desk.sheet(column, text::classificacionsEspecials, 5, text::marcarClassificionsSarrossegaranGeneral);
    grid->setVerticalSpacing(3);
    grid->setColumnStretch(0, 0);
    grid->setColumnStretch(2, 1);
    grid->addWidget(platform::as("quiet", new Label(text::jerseyPriority)), 0, 1);
    grid->addWidget(platform::as("quiet", new Label(text::jerseyText)), 0, 2);
    for (int row = 0; row < SeriesEntries::rows; ++row) {
        SeriesEntries::Jersey& jersey = desk.entries.jerseys[size_t(row)];
        const auto isOn = [&jersey] { return jersey.isOn; };
        auto* colour = desk.textBox(indexed("Text1", row), jersey.text, platform::EntryKind::any, roomForText);
        const auto command
            = desk.change(indexed("Check3", row), captionOf(desk, row), [&desk, row] { toggleJersey(desk, row); });
        QCheckBox* tick = desk.tick(command.ticked(isOn).captioned([&desk, row] { return captionOf(desk, row); }));
        SeriesDesk::leadOn(tick, colour);
        grid->addWidget(tick, row + 1, 0);
        if (row != SeriesEntries::ofTeams) {
            // The jersey of the general is always the first, whatever is stored.
            QString& rank = row == SeriesEntries::ofGeneral ? desk.rankOfGeneral : jersey.priority;
            auto* priority = desk.textBox(indexed("Text8", row), rank, platform::EntryKind::digits, 1);
            priority->setFixedWidth(40);
            priority->setAlignment(Qt::AlignCenter);
            platform::on(priority, &QLineEdit::editingFinished, &desk.window, [&desk] { desk.display(); });
            desk.enableWhen(priority, [isOn, row] { return isOn() && row != SeriesEntries::ofGeneral; });
            grid->addWidget(priority, row + 1, 1);
        }
        desk.enableWhen(colour, isOn);
        grid->addWidget(colour, row + 1, 2);
    }
    addJerseyCategory(desk, grid, SeriesEntries::rows + 1);
}

void addPrizesSheet(SeriesDesk& desk, QBoxLayout* column)
{
    auto* tables = new platform::ChoiceBox("Combo3");
    auto* total = platform::as("figure", platform::named(new Label, "Label5"));
    desk.onDisplay([&desk, tables, total] {
        QStringList names = {text::totsElsPremisActuals};
        for (const PrizeTable& table : prizeList(desk).taules)
            names.append(table.nom);
        tables->setChoices(names);
        tables->setPlaceholderText(text::premisActuals);
        tables->setCurrentIndex(-1);
        total->setText(platform::decimalText(calculaTotalPremis(desk.folder), u',') + u' ' + text::euro);
    });
    platform::on(tables, &QComboBox::activated, &desk.window,
        [&desk](int entry) { desk.window.attempt([&] { editPrizeEntry(desk, entry); }); });

    QGridLayout* grid = desk.sheet(column, text::repartimentDePremisALaGeneral);
    grid->addWidget(tables, 0, 0, 1, 2);
    grid->addWidget(new Label(text::premisRepartitsALaGeneral), 1, 0);
    grid->addWidget(total, 1, 1);

    QGridLayout* jerseys = desk.sheet(column, text::jerseys);
    jerseys->addWidget(new Label(text::nombreMaximMaillotsPortaranCursa), 0, 0);
    auto* most = desk.numberBox("Text7", desk.entries.mostJerseys, 99);
    jerseys->addWidget(most, 0, 1);
    auto* leftOut = platform::as("message", platform::named(new Label, "jerseysLeftOut"));
    leftOut->setWordWrap(true);
    const auto tell = [&desk, leftOut] {
        const SeriesEntries& entries = desk.entries;
        leftOut->setText(text::jerseysLeftOut.with(entries.jerseyRanks(), entries.mostJerseys));
        leftOut->setVisible(entries.leavesOutJerseys());
    };
    desk.onDisplay(tell);
    platform::on(most, &QLineEdit::textChanged, &desk.window, tell);
    jerseys->addWidget(leftOut, 1, 0, 1, 2);
}

}
