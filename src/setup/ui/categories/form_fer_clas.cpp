#include "setup/ui/categories/form_fer_clas.h"

#include "platform/files/paths.h"
#include "platform/texts.h"
#include "platform/ui/controls/controls.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace setup {

using common::CategorySet;
using platform::named;

SelectionOwner SelectionOwner::race(const common::Race& race)
{
    const common::RegistreCursa& record = race.record();
    return {SelectionFiles::ofRace(race), record.categoriaCursa, record.titolCursa, false,
        record.idiomaImpresio == "euskera"};
}

FormFerClas::FormFerClas(std::shared_ptr<common::Race> race, platform::Reply<> done, QWidget* opener)
    : FormFerClas(race->database(), SelectionOwner::race(*race), std::move(done), opener)
{
    race_ = std::move(race);
}

FormFerClas::FormFerClas(
    const platform::Database& database, SelectionOwner owner, platform::Reply<> done, QWidget* opener)
    : SettingsWindow("FormFerClas", opener)
    , database_(database)
    , owner_(std::move(owner))
    , done_(std::move(done))
    , list_(new platform::TickGrid("Check1", platform::TickGrid::Ticks::several,
          {{text::selectionTitle, 26, Qt::AlignLeft}, {text::categories, 0, Qt::AlignLeft}}))
{
    setTitle(owner_.isChallenge ? text::eleccioCategoriesClassificarChallenge : text::eleccioCategoriasClassificarCursa,
        owner_.title);
    layOut();
    show(owner_.files.read());
    // From now on the preset is the race's own selection, even if the window is left at once.
    if (!selection_.empty() && !platform::exists(owner_.files.own))
        writeSelection(owner_.files.own, selection_);
}

void FormFerClas::layOut()
{
    body()->addWidget(named(new platform::Label(text::podenElegirCategoriesClassificar), "Label2"));
    body()->addWidget(list_, 1);
    const auto command = [&](int index, const platform::Text& caption, const QString& hint, auto handler) {
        auto* button = named(new platform::Button(caption), "Command1", index);
        button->setToolTip(hint);
        platform::on(button, &QPushButton::clicked, this, handler);
        return button;
    };
    auto* commands = new QHBoxLayout;
    commands->addWidget(
        command(2, text::crearCategories, text::potsElegirCombinacioCategoriesVulguisFer, [this] { create(); }));
    commands->addStretch(1);
    commands->addWidget(command(1, text::restaurarCategories, text::restoresKeptSelection, [this] { restore(); }));
    commands->addWidget(command(0, text::desarComPredeterminat, {}, [this] { storeAsPreset(); }));
    body()->addLayout(commands);
    addButton("botoImprimir", text::acceptar, Role::main, [this] {
        accept();
    })->setToolTip(text::continuarFentLaClassificacio);
    platform::on(list_, &platform::TickGrid::entered, this, [this] { accept(); });
    list_->setFocus();
    resize(720, 520);
}

void FormFerClas::show(const CategorySelection& selection)
{
    selection_ = selection;
    std::vector<platform::TickGrid::Line> lines;
    for (const CategoryEntry& entry : selection_)
        lines.push_back({{entry.title, entry.categories.codes().join("  ")}, true});
    list_->show(std::move(lines));
    begin(selection);
}

CategorySelection FormFerClas::stored()
{
    return readSelection(owner_.files.own).value_or(opened_.read);
}

CategorySelection FormFerClas::entered()
{
    CategorySelection chosen;
    for (const int row : list_->ticked())
        chosen.push_back(selection_[size_t(row)]);
    return chosen;
}

void FormFerClas::create()
{
    pickCategories(
        this, database_, {}, {this, [this](const CategorySet& categories) { add(categories); }}, owner_.category);
}

void FormFerClas::add(const CategorySet& categories)
{
    const auto title = platform::askForText(this,
        {owner_.printsBasque ? text::entraTitolTindraSeleccioEuskeraDespres : text::entraTitolTindraSeleccioCategories,
            {}, text::seleccioDeCategories});
    if (!title)
        return;
    selection_.push_back({title->trimmed(), categories});
    auto lines = list_->lines();
    lines.push_back({{title->trimmed(), categories.codes().join("  ")}, true});
    list_->show(std::move(lines));
}

void FormFerClas::restore()
{
    const auto preset = readSelection(owner_.files.preset);
    if (!preset) {
        say(text::noKeptSelection.with(owner_.category));
        return;
    }
    writeSelection(owner_.files.own, *preset);
    show(*preset);
    say({});
}

void FormFerClas::storeAsPreset()
{
    const platform::Text question
        = owner_.isChallenge ? text::continuaDesaraConfiguracioChallenges : text::continuaDesaraConfiguracioTascor;
    if (platform::confirms(
            this, question, text::desarDadesPredeterminades, question.trimmed() + " \"" + owner_.category + u'"'))
        writeSelection(owner_.files.preset, entered());
}

void FormFerClas::accept()
{
    const auto settled = toStore();
    if (!settled)
        return;
    writeSelection(owner_.files.own, *settled);
    closeStored();
    done_();
}

}
