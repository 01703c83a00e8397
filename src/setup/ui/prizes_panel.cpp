#include "setup/ui/prizes_panel.h"

#include "platform/numbers.h"
#include "platform/ui/operator.h"
#include "platform/ui/window.h"
#include "setup/captions.h"
#include "setup/prize_sets.h"
#include "setup/texts.h"
#include "setup/ui/datos_puntos.h"

#include <QFocusEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

namespace setup {

using platform::Answer;
using platform::named;

PrizesPanel::PrizesPanel(std::shared_ptr<common::Race> race)
    : Panel(text::premisCursa.trimmed())
    , race_(std::move(race))
    , tables_(new platform::ChoiceBox("Combo3"))
    , total_(platform::as("figure", named(new QLabel, "Label3")))
{
    tables_->setText(text::premisActuals.trimmed());
    tables_->installEventFilter(this);
    addLine(withHint(tables_, 5, text::entraPremisRepartirHaCadaCursa));
    platform::on(tables_, &QComboBox::activated, this, [this](int entry) { editChosen(entry - 1); });

    auto* commands = new QWidget;
    auto* row = new QHBoxLayout(commands);
    row->setContentsMargins(0, 0, 0, 0);
    const auto add = [&](const char* name, const QString& caption, const platform::Text& tip, auto handler) {
        auto* button = named(new QPushButton(caption), name);
        button->setToolTip(tip);
        row->addWidget(button);
        platform::on(button, &QPushButton::clicked, this, handler);
        return button;
    };
    add("Command4", text::keepPrizes, text::desarPremisFitxerAltraCursa, [this] { storeSet(); });
    restore_ = add("Command2", text::fetchPrizes, text::recuperarUnFitxerAmbElsPremis, [] {});
    add("Command7", text::premisSegonsCategoria.trimmed(), text::recuperarCategoriesPredissenyades,
        [this] { takeUsualTables(); });
    row->addStretch(1);
    addLine(commands);
    addLine(total_);
}

void PrizesPanel::display(const RaceEntries&, const Offer& offer)
{
    setVisible(offer.premis);
    showTotal();
}

void PrizesPanel::showTotal()
{
    total_->setText(platform::decimalText(calculaTotalPremis(race_->folder()), u',') + u' ' + text::euro);
}

bool PrizesPanel::eventFilter(QObject* object, QEvent* event)
{
    // The list takes the focus back when it closes; what was chosen there still counts.
    if (event->type() == QEvent::FocusIn && static_cast<QFocusEvent*>(event)->reason() != Qt::PopupFocusReason)
        platform::guarded(this, [this] { listTables(); });
    return Panel::eventFilter(object, event);
}

void PrizesPanel::listTables()
{
    QStringList names = {text::totsElsPremisActuals.trimmed()};
    for (const PrizeTable& table : refreshPrizeList(*race_, settings()).taules)
        names.append(table.nom);
    tables_->setChoices(names);
    tables_->setText(text::premisActuals.trimmed());
}

void PrizesPanel::editChosen(int chosen)
{
    tables_->setText(text::premisActuals.trimmed());
    const std::vector<PrizeTable> tables = PrizeList::read(race_->folder()).value_or(PrizeList()).taules;
    if (chosen < 0)
        edit(tables);
    else if (chosen < int(tables.size()))
        edit({tables[size_t(chosen)]});
}

void PrizesPanel::edit(std::vector<PrizeTable> tables)
{
    showTotal();
    if (tables.empty())
        return;
    const PrizeTable table = tables.front();
    tables.erase(tables.begin());
    const platform::Reply<std::optional<ScaleSheet>> reply(
        this, [this, table, rest = std::move(tables)](const std::optional<ScaleSheet>& stored) {
            if (!stored)
                return showTotal();
            // Categories that were picked for the table give it another name.
            PrizeList list = PrizeList::read(race_->folder()).value_or(PrizeList());
            std::replace(list.taules.begin(), list.taules.end(), table, stored->taula);
            list.write(race_->folder());
            edit(rest);
        });
    const QString whose = caption(text::premisDe) + ": " + race_->record().titolCursa;
    platform::Window::open(
        new Datos_Puntos(prizeTask(race_->folder(), table, whose, race_->database().path()), reply, window()));
}

void PrizesPanel::storeSet()
{
    const QString name = platform::askForText(
        this, {text::entraNomDirectoriOnGuardaranPremis, race_->record().titolCursa, text::recuperacioDePremis})
                             .value_or(QString())
                             .trimmed();
    if (name.isEmpty())
        return;
    const bool isFree = !hasPrizeSet(race_->installation(), name);
    if (isFree || platform::agrees(this, {text::prizeSetReplaced, text::prizeSetReplaced.with(name)}))
        storePrizeSet(*race_, name);
}

void PrizesPanel::takeUsualTables()
{
    const platform::Question question{
        text::compteContinuesCanviarasCategories, {}, text::categoriesPredeterminades, {Answer::ok, Answer::cancel}};
    if (!platform::agrees(this, question))
        return;
    PrizeList::usual(race_->installation().raceCategory(settings().categoriaCursa)).write(race_->folder());
    showTotal();
}

}
