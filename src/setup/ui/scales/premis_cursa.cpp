#include "setup/ui/scales/premis_cursa.h"

#include "common/race/team_rule.h"
#include "common/texts.h"
#include "platform/text/numbers.h"
#include "racedata/event_race.h"
#include "setup/scales/prize_sets.h"
#include "setup/texts.h"
#include "setup/ui/scales/datos_premios.h"

#include <QPushButton>
#include <QVBoxLayout>

namespace setup {

namespace {

QString money(double amount)
{
    return platform::decimalText(amount, u',') + u' ' + text::euro;
}

/// Each race of an event has all these prizes, which are only once in the total.
bool isPaidInEachRace(const PrizeTable& table, const common::RegistreCursa& record)
{
    const bool haveOwnTeams = common::countsFirstRiders(common::TeamRule(record.modeEquips)) && !record.halvesPrizes();
    return table.nom == equips ? haveOwnTeams : table.isOfPointsOrMarks(record);
}

}

PremisCursa::PremisCursa(std::shared_ptr<common::Race> shared, platform::Reply<> done, QWidget* opener)
    : SideWindow("PremisCursa", std::move(shared), std::move(done), opener)
    , tables_({{text::premisActuals, 26, Qt::AlignLeft, [](const Line& line) { return line.table.nom; }},
          {text::categories, 0, Qt::AlignLeft,
              [](const Line& line) { return line.table.categories.codes().join(", "); }},
          {text::euros, 10, Qt::AlignRight,
              [](const Line& line) { return line.total > 0 ? platform::decimalText(line.total, u',') : QString(); }}})
    , grid_(new platform::Grid("Combo3"))
{
    setTitle(text::premisCursa, race().record().titolCursa);
    grid_->setRows(&tables_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    body()->addWidget(grid_, 1);
    const auto edit = [this](int row) { editPrizes(this, folder(), {size_t(row)}, {this, [this] { refresh(); }}); };
    platform::on(grid_, &platform::Grid::chosen, this, edit);

    addButton("Command7", text::premisSegonsCategoria, Role::aside, [this] {
        takeUsual();
    })->setToolTip(text::recuperarCategoriesPredissenyades);
    addButton("Command2", text::llistatPremisGuardats, Role::aside, [this] {
        open(new Datos_Premios(sharedRace(), {this, [this] { refresh(); }}, this));
    })->setToolTip(text::recuperarUnFitxerAmbElsPremis);
    addButton("Command4", text::desarPerUnAltraCursa, Role::aside, [this] {
        saveSet();
    })->setToolTip(text::desarPremisFitxerAltraCursa);
    addButton("editAll", text::totsElsPremisActuals, Role::aside, [this] {
        editAllPrizes(this, folder(), {this, [this] { refresh(); }});
    });
    addButton("editOne", text::entradaDePremis, Role::aside, [this, edit] { edit(std::max(0, grid_->currentRow())); });
    addButton("Command5", text::continuar, Role::main, [this] { close(); });
    keepSaying([this] {
        const QStringList names = prizesNotPaid(race().folder(), race().kind().category);
        return names.isEmpty() ? QString() : text::prizesNotPaid.with(names.join(", "));
    });
    refresh();
    grid_->goTo(0);
    grid_->setFocus();
    resize(1060, 520);
}

PrizeFolder PremisCursa::folder() const
{
    return {race().folder(), text::premisDe.trimmed() + u' ' + race().record().titolCursa, race().database().path()};
}

void PremisCursa::refresh()
{
    std::vector<Line> lines;
    QStringList inEachRace;
    const bool areSeveral = racedata::racesToClassify(race()).size() > 1;
    for (const PrizeTable& table : refreshPrizeList(race()).taules) {
        lines.push_back({table, totalOf(race().folder(), table)});
        if (areSeveral && lines.back().total > 0 && isPaidInEachRace(table, race().record()))
            inEachRace.append(table.nom.trimmed());
    }
    tables_.show(std::move(lines));
    const QString total = money(calculaTotalPremis(race().folder()));
    setBandNote(inEachRace.isEmpty() ? total : text::prizesInEachRace.with(total, inEachRace.join(", ")));
    renewMessage();
}

void PremisCursa::saveSet()
{
    const auto name = platform::askForText(
        this, {text::entraNomDirectoriOnGuardaranPremis, race().record().titolCursa, text::recuperacioDePremis});
    if (!name || name->trimmed().isEmpty())
        return;
    if (!hasPrizeSet(race().installation(), *name)
        || platform::confirmsLoss(this, text::prizeSetExists, {}, text::prizeSetExists.with(name->trimmed())))
        storePrizeSet(race(), *name);
}

void PremisCursa::takeUsual()
{
    if (!platform::confirms(this, text::compteContinuesCanviarasCategories, text::categoriesPredeterminades))
        return;
    PrizeList::usual(race().kind().category).write(race().folder());
    refresh();
}

}
