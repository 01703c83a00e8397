#include "setup/ui/scales/datos_premios.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/text/captions.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/controls/controls.h"
#include "setup/scales/prize_sets.h"
#include "setup/texts.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace setup {

using platform::on;

Datos_Premios::Datos_Premios(const common::Installation& installation, platform::Reply<> done, QWidget* opener)
    : Datos_Premios(installation, nullptr, std::move(done), opener)
{
    addMaintenance();
}

Datos_Premios::Datos_Premios(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener)
    : Datos_Premios(race->installation(), race, std::move(done), opener)
{
    on(grid_, &platform::Grid::chosen, this, [this] { copyToRace(); });
    addButton("Command1", text::sortida, Role::quiet, [this] { close(); });
    addButton(forSet("menu1(0)", text::choosePrizeSet, [this] { copyToRace(); }), Role::main);
}

Datos_Premios::Datos_Premios(const common::Installation& installation, std::shared_ptr<common::Race> race,
    platform::Reply<> done, QWidget* opener)
    : Window("Datos_Premios", opener)
    , installation_(installation)
    , race_(std::move(race))
    , done_(std::move(done))
    , sets_({{text::llistatPremisGuardats, 0, Qt::AlignLeft, [](const QString& name) { return name; }}})
    , grid_(new platform::Grid("Dir1"))
{
    setTitle(text::entradaDePremis, race_ ? race_->record().titolCursa : caption(text::mantenimentoPremisFixes));
    grid_->setRows(&sets_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    body()->addWidget(grid_, 1);
    showSets();
    grid_->setFocus();
    resize(640, 480);
}

Datos_Premios::~Datos_Premios()
{
    done_();
}

void Datos_Premios::addMaintenance()
{
    auto* line = new QHBoxLayout;
    newSet_ = new platform::ChoiceBox("ComboCategoria", installation_.raceCategories());
    line->addWidget(new platform::Label(text::mantenimentoPremisNous));
    line->addWidget(newSet_, 1);
    body()->addLayout(line);
    on(newSet_, &QComboBox::activated, this, [this] {
        const QString category = newSet_->text();
        newSet_->setText({});
        create(category);
    });
    on(grid_, &platform::Grid::chosen, this, [this] { edit(current()); });
    addButton(forSet("menu1(1)", text::removePrizeSet, [this] { remove(); }), Role::danger);
    addButton(forSet("menu1(2)", text::renamePrizeSet, [this] { rename(); }), Role::aside);
    addButton("Command1", text::sortida, Role::quiet, [this] { close(); });
    addButton(forSet("menu1(0)", text::choosePrizeSet, [this] { edit(current()); }), Role::main);
}

platform::Command Datos_Premios::forSet(const QString& name, const QString& caption, std::function<void()> work)
{
    return platform::Command(name, caption, std::move(work)).when([this] { return !current().isEmpty(); });
}

void Datos_Premios::showSets(const QString& current)
{
    const QStringList names = prizeSets(installation_);
    sets_.show({names.begin(), names.end()});
    grid_->goTo(std::max(0, int(names.indexOf(current))));
    commands().refresh();
}

QString Datos_Premios::current() const
{
    const QString* set = sets_.at(grid_->currentRow());
    return set ? *set : QString();
}

void Datos_Premios::copyToRace()
{
    const QString set = current();
    const QString question = text::copiaDePremios + set + "  - a -  " + race_->record().titolCursa;
    if (set.isEmpty() || !platform::confirms(this, text::copiaDePremios, text::copiaDePremisFixes, question))
        return;
    restorePrizeSet(*race_, set);
    close();
}

void Datos_Premios::edit(const QString& set)
{
    if (!set.isEmpty())
        editAllPrizes(this,
            {prizeSetFolder(installation_, set), set,
                platform::joined(installation_.folders().masters, files::mastersDatabase)},
            {});
}

void Datos_Premios::remove()
{
    const QString set = current();
    const platform::Text& question = text::estaSegurEliminarElsPremis;
    if (set.isEmpty() || !platform::confirmsLoss(this, question, text::opcioBorrarPremisFixes, question + u' ' + set))
        return;
    removePrizeSet(installation_, set);
    showSets();
}

void Datos_Premios::rename()
{
    const QString set = current();
    const auto name = set.isEmpty() ? std::nullopt : askForName(text::entraNomQueVols, set);
    if (!name || *name == set)
        return;
    renamePrizeSet(installation_, set, *name);
    showSets(*name);
}

void Datos_Premios::create(const QString& category)
{
    const auto name = askForName(text::entraNomFitxerOnVolsDesar, {});
    if (!name)
        return;
    if (hasPrizeSet(installation_, *name)
        && !platform::confirmsLoss(this, text::prizeSetExists, {}, text::prizeSetExists.with(*name)))
        return;
    createPrizeSet(installation_, *name, installation_.raceCategory(category));
    showSets(*name);
    edit(*name);
}

std::optional<QString> Datos_Premios::askForName(const platform::Text& question, const QString& proposed)
{
    const auto name = platform::askForText(this, {question, proposed, text::premisRecuperarAltraCarrera});
    return name && !name->trimmed().isEmpty() ? std::optional(name->trimmed()) : std::nullopt;
}

}
