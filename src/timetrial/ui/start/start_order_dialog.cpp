#include "timetrial/ui/start/start_order_dialog.h"

#include "capture/texts.h"
#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "racedata/rider.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/new_order.h"
#include "timetrial/texts.h"
#include "timetrial/ui/start/start_dialogs.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QListWidget>

namespace timetrial {

using platform::Command;
using platform::NumberBox;
using platform::on;

StartOrderDialog::StartOrderDialog(Trial& trial, Row selected, platform::Reply<QString, bool> made, QWidget* opener)
    : SettingsWindow("Frame1", text::ordreDeSortidaCorredors, trial, opener)
    , selected_(std::move(selected))
    , made_(std::move(made))
    , ways_(addWide(new platform::Options("Option1", 0,
          {text::sorteig, text::ordreInversDelDorsal, text::dorsalsPredeterminatsMesSorteig,
              text::ordreSegonsUnaCursaDeterminada, text::cargarFicheroCsvClasDorsalDni,
              text::borrarUnOrdenEstablertAnteriorment},
          1)))
{
    if (trial.groupSize() > 0)
        addWide(leftOverTick(trial, 1, this));
    QWidget* predetermined = predeterminedPanel();
    for (const Way fromFile : {Way::raceFile, Way::classificationFile})
        ways_->setShown(int(fromFile), !trial.track());
    ways_->changed = [this, predetermined] {
        predetermined->setEnabled(way() == Way::predetermined);
        if (way() == Way::predetermined)
            bib_->setFocus();
    };
    ways_->choose(int(Way::draw));
    ways_->changed();

    addLeave("Command4(1)", text::abandonar);
    addButton(Command("Command4(0)", text::acceptar, [this] { accept(); }), Role::main);
    begin(stored());
    resize(560, 560);
}

QWidget* StartOrderDialog::predeterminedPanel()
{
    const bool startFirst = trial().track() && trial().track()->hasOnlyStartOrder();
    QGridLayout* grid = sheet(body(), startFirst ? text::predeterminedBibsFromFirst : text::predeterminedBibs, 1);
    bib_ = new NumberBox("Text1", NumberBox::Kind::whole, racedata::highestBib);
    list_ = platform::named(new QListWidget, "List1");
    for (const int dorsal : stored())
        list_->addItem(QString::number(dorsal));

    const auto hasLine = [this] { return list_->currentRow() >= 0; };
    const Command buttons[] = {
        Command("Command19(1)", text::insertBibBefore, [this] { addTypedBib(list_->currentRow()); }).when(hasLine),
        Command("Command19(0)", text::removeBib, [this] { delete list_->currentItem(); }).when(hasLine),
        Command("Command49", text::bibsFromStartList, [this] { takeBibsFromStartList(); })
            .withTip(text::capturaDorsalsUltimSeleccionatSeguents)
            .when([this] { return bool(selected_); }),
    };
    auto* entry = new QHBoxLayout;
    entry->addWidget(platform::as("caption", new platform::Label(text::dorsal)), 1);
    entry->addWidget(bib_);
    grid->addLayout(entry, 0, 0);
    for (int row = 1; const Command& command : buttons)
        grid->addWidget(commands().button(command), row++, 0);
    grid->addWidget(list_, 0, 1, 5, 1);
    grid->setRowStretch(4, 1);
    grid->setColumnStretch(1, 1);

    on(list_, &QListWidget::currentRowChanged, this, [this] { commands().refresh(); });
    on(bib_, &NumberBox::entered, this, [this] { attempt([this] { addTypedBib(list_->count()); }); });
    return grid->parentWidget();
}

void StartOrderDialog::keyPressEvent(QKeyEvent* event)
{
    // Enter does not lead on from the bib box: the next bib is typed there.
    if (!platform::isEnter(*event) || focusWidget() != bib_)
        TrialDialog::keyPressEvent(event);
}

StartOrderDialog::Way StartOrderDialog::way() const
{
    return Way(ways_->chosen());
}

std::vector<int> StartOrderDialog::stored()
{
    return predeterminedBibs(trial());
}

std::vector<int> StartOrderDialog::entered()
{
    std::vector<int> all;
    for (int row = 0; row < list_->count(); ++row)
        all.push_back(list_->item(row)->text().toInt());
    return all;
}

void StartOrderDialog::addTypedBib(int place)
{
    const int dorsal = bib_->whole();
    bib_->clear();
    const std::vector<int> listed = entered();
    if (dorsal == 0 || std::find(listed.begin(), listed.end(), dorsal) != listed.end())
        return;
    const Starters& all = trial().starters();
    if (std::none_of(all.begin(), all.end(), [&](const Starter& starter) { return starter.dorsal == dorsal; }))
        throw platform::Failure(text::bibIsNotEntered.with(dorsal));
    list_->insertItem(place, QString::number(dorsal));
    list_->scrollToItem(list_->item(place));
}

void StartOrderDialog::takeBibsFromStartList()
{
    list_->clear();
    const auto starts = trial().startList();
    for (auto row = starts.rbegin(); row != starts.rend(); ++row) {
        list_->addItem(QString::number((*row)->dorsal));
        if ((*row)->id == selected_->id)
            break;
    }
}

std::optional<QString> StartOrderDialog::askForOrderFile()
{
    if (way() == Way::raceFile)
        return platform::askForFile(
            this, {text::ordreSegonsUnaCursaDeterminada, folderOfOrders(trial().race()), "Contrarreloj (*.cri)"});
    return platform::askForFile(this,
        {text::cargarFicheroCsvClasDorsalDni, trial().race().installation().folders().copies,
            "fichero EXCEL (*.csv *.CSV)"});
}

racedata::OrderImport StartOrderDialog::makeOrder(const QString& path)
{
    const std::vector<int> predetermined = entered();
    keepPredeterminedBibs(trial(), predetermined);
    begin(predetermined);
    std::mt19937 lot(std::random_device{}());
    switch (way()) {
    case Way::draw:
        ferSorteig(trial(), {}, lot);
        break;
    case Way::predetermined:
        ferSorteig(trial(), predetermined, lot);
        break;
    case Way::reversedBibs:
        ordreInversDelDorsal(trial());
        break;
    case Way::raceFile:
        return importaOrdreSortida(trial(), path, OrderSource::race);
    case Way::classificationFile:
        return importaOrdreSortida(trial(), path, OrderSource::classification);
    case Way::none:
        esborraOrdre(trial());
        break;
    }
    return {};
}

void StartOrderDialog::accept()
{
    const bool fromFile = way() == Way::raceFile || way() == Way::classificationFile;
    const auto path = fromFile ? askForOrderFile() : QString();
    if (!path)
        return;
    racedata::OrderImport import;
    const auto make = [&] { import = makeOrder(*path); };
    const auto losers = [this] { return replacesAnything(trial()) ? resultsToLose(trial()) : Losers(); };
    if (!takesAway(endsTournament(trial()) ? text::dropsRounds : text::continuarFentOrdreSortidaNouCompte,
            text::ordreDeSortidaDelsCorredors, losers, make))
        return;
    close();
    const QString remark = remarkOnInterval(trial());
    made_(((fromFile ? import.outcome() : QString()) + u'\n' + remark).trimmed(),
        import.isDoubtful() || !remark.isEmpty());
}

}
