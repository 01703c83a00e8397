#include "platform/ui/choice_box.h"
#include "platform/ui/entry_box.h"
#include "printing/texts.h"
#include "printing/ui/form_rich_text.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "results/ui/form_classificacions.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "setup/texts.h"
#include "setup/ui/office/form_cabezal.h"

#include "platform/paths.h"
#include "platform/programs.h"

#include <QActionGroup>
#include <QApplication>
#include <QButtonGroup>
#include <QCheckBox>
#include <QClipboard>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QPushButton>
#include <QStackedWidget>
#include <QStatusBar>
#include <QToolBar>
#include <QVBoxLayout>

/// What the classification window is made of: menus, lists, the choice of riders, grids.
namespace results {

using platform::named;
using platform::on;

void FormClassificacions::layOut()
{
    buildMenus();
    buildLists();
    buildSelection();

    riderGrid_ = new platform::Grid("DataGrid1");
    riderGrid_->setRows(&riders_);
    riders_.setTint([](const racedata::Rider& rider) {
        return rider.retirat == racedata::Status::outsideLimit ? QColor(0x8C1D18) : QColor();
    });
    teamGrid_ = new platform::Grid("DataGrid2");
    teamGrid_->setRows(&teams_);
    grids_ = new QStackedWidget;
    grids_->addWidget(riderGrid_);
    grids_->addWidget(teamGrid_);
    body()->addWidget(grids_, 1);

    on(riderGrid_, &platform::Grid::chosen, this, [this](int row) { showCard(row); });
    on(riderGrid_, &platform::Grid::currentRowChanged, this, [this](int row) {
        // For whoever works out times in another program meanwhile.
        if (const racedata::Rider* rider = riders_.at(row))
            QApplication::clipboard()->setText(rider->temps);
    });

    addButton("Command2(4)", text::sortida, Role::quiet, [this] { leave(); });
    addButton("Command5(0)", text::classifyAgain, Role::quiet, [this] { classify(number_); });
    const std::pair<const char*, platform::Text> outputs[]
        = {{"Command6(2)", text::passarAWord}, {"Command6(1)", text::edicio}, {"Command6(0)", text::impressio}};
    for (int i = 0; i < 3; ++i) {
        auto* button = addButton(outputs[i].first, outputs[i].second, i == 2 ? Role::main : Role::quiet, [] {});
        button->setMenu(reportMenus_[size_t(2 - i)]);
    }

    for (int panel = 1; panel <= 6; ++panel) {
        status_.push_back(named(new QLabel, "StatusBar1", panel));
        status_.back()->setContentsMargins(10, 2, 10, 2);
        statusBar()->addWidget(status_.back());
    }
}

void FormClassificacions::buildMenus()
{
    QMenu* file = menuBar()->addMenu(text::arxiu);
    const std::tuple<platform::Text, Output> outputs[]
        = {{text::impressio, Output::print}, {text::edicio, Output::edit}, {text::passarAWord, Output::document}};
    for (const auto& [caption, output] : outputs) {
        reportMenus_.push_back(file->addMenu(caption));
        buildReportMenu(reportMenus_.back(), output);
    }
    // Workbooks and other exports have no command yet.
    file->addMenu(text::extreureFullExcel)->setEnabled(false);
    file->addSeparator();
    on(named(file->addAction(text::sortida), "sort"), &QAction::triggered, this, [this] { leave(); });

    buildClassificationMenu();

    QMenu* help = menuBar()->addMenu(text::ajuda);
    on(named(help->addAction(text::ajudaGeneralClassificacions), "subayuda(1)"), &QAction::triggered, this, [this] {
        const common::Folders& folders = race().installation().folders();
        open(new printing::FormRichText(folders,
            {platform::joined(folders.ajuda, "clasificaciones.rtf"), text::ajudaGeneralClassificacions.trimmed()},
            this));
    });
}

void FormClassificacions::buildReportMenu(QMenu* menu, Output output)
{
    const char* name = output == Output::print ? "subimpresionn" : output == Output::edit ? "subedicio" : "subWord";
    for (const ReportEntry& entry : reportEntries()) {
        if (entry.startsGroup)
            menu->addSeparator();
        auto* action = named(menu->addAction(entry.caption.caption()), name, entry.index);
        on(action, &QAction::triggered, this, [this, &entry, output] { send(entry, output); });
        reports_.emplace_back(&entry, action);
    }
}

void FormClassificacions::buildClassificationMenu()
{
    QMenu* menu = menuBar()->addMenu(text::classificacio);
    const std::tuple<int, platform::Text, ColumnView> views[] = {{6, text::classificacionsNormals, ColumnView::times},
        {5, text::classifiacionesAmbPremis, ColumnView::prizes},
        {7, text::classifiacionsAmbPuntsDeLesChallenges, ColumnView::points}};
    for (const auto& [index, caption, view] : views) {
        auto* action = named(menu->addAction(caption.trimmed()), "Command2", index);
        on(action, &QAction::triggered, this, [this, chosen = view] { showColumns(chosen); });
        // A stage gives no points towards a challenge.
        if (view == ColumnView::points && race().record().isStageRace())
            action->setEnabled(false);
        else
            columnViews_.push_back(action);
    }
    if (race().record().tipusLlicencies == "P") {
        menu->addSeparator();
        auto* options = new QActionGroup(this);
        const std::pair<platform::Text, const char*> entrants[]
            = {{text::competicioPopulars, ""}, {text::competicio, "C"}, {text::populars, "P"}};
        int index = 0;
        for (const auto& [caption, only] : entrants) {
            auto* action = options->addAction(named(menu->addAction(caption.trimmed()), "Option1", index++));
            action->setCheckable(true);
            action->setChecked(race().record().competicio == only);
            on(action, &QAction::triggered, this, [this, who = only] { chooseCompetition(who); });
        }
    }
    menu->addSeparator();
    provisional_ = named(menu->addAction(text::provisionalSpecials), "Command2(12)");
    on(provisional_, &QAction::triggered, this, [this] { makeProvisional(); });
    menu->addSeparator();
    const QString calculator = platform::ownProgram("Rozuzozizev");
    auto* calculate = named(menu->addAction(text::zezavorur.trimmed()), "Command2", 0);
    calculate->setEnabled(!calculator.isEmpty());
    on(calculate, &QAction::triggered, this, [calculator] { platform::startProgram(calculator); });
    on(named(menu->addAction(text::modificarCapsalImpresio.trimmed()), "Command17"), &QAction::triggered, this,
        [this] { open(new setup::FormCabezal(race().installation(), this)); });
}

void FormClassificacions::buildLists()
{
    QToolBar* bar = addToolBar(text::classificacions);
    bar->setMovable(false);
    for (const ResultList& list : resultLists()) {
        auto* button = named(new QToolButton, list.button);
        button->setText(list.caption.caption());
        button->setToolTip(list.tip.trimmed());
        button->setCheckable(true);
        on(button, &QToolButton::clicked, this, [this, &list] { showList(list); });
        lists_.push_back({&list, button, bar->addWidget(button)});
    }
}

void FormClassificacions::buildSelection()
{
    raceRow_ = new QHBoxLayout;
    raceRow_->setSpacing(8);
    raceButtons_ = new QButtonGroup(this);
    for (int number = 1; number <= 9; ++number) {
        auto* button = named(new QPushButton(QString::number(number)), "Command5", number);
        button->setCheckable(true);
        button->hide();
        const QString tips[] = {text::faClassificacioPrimeraCursa, text::faClassificacioSegonaCursa,
            text::faClassificacioTerceraCursa, text::faClassificacioQuartaCursa, text::faClassificacioCinquenaCursa,
            text::faClassificacioSisenaCursa, text::faClassificacioSeptimaCursa, text::faClassificacioOctavaCursa};
        if (number <= int(std::size(tips)))
            button->setToolTip(tips[number - 1].trimmed());
        raceButtons_->addButton(button, number);
        raceRow_->addWidget(button);
    }
    on(raceButtons_, &QButtonGroup::idClicked, this, [this](int number) {
        // It changes when the results are there.
        raceButtons_->button(number_)->setChecked(true);
        classify(number);
    });

    categoryBox_ = new platform::ChoiceBox("Combo1");
    categoryBox_->setToolTip(text::seleccionaCategoriesTinteressi1157.trimmed());
    categoryBox_->setMinimumWidth(220);
    on(categoryBox_, &QComboBox::activated, this, [this](int entry) { chooseCategories(entry); });
    raceRow_->addWidget(categoryBox_);

    const QString names[] = {race().record().nomClas1, race().record().nomClas2};
    for (int i = 0; i < 2; ++i) {
        marked_[i] = named(new QCheckBox(names[i].mid(1)), "Check2", i);
        marked_[i]->setVisible(names[i].startsWith(u'*'));
        raceRow_->addWidget(marked_[i]);
    }
    for (int i = 0; i < 2; ++i)
        on(marked_[i], &QCheckBox::toggled, this, [this] {
            // The first one wins.
            if (marked_[0]->isChecked() && marked_[1]->isChecked())
                marked_[1]->setChecked(false);
            else if (!categories_.isEmpty())
                showCategories(selection_, categories_);
        });

    raceRow_->addStretch(1);
    search_ = new platform::EntryBox("Text1", platform::EntryKind::digits, 4);
    search_->setPlaceholderText(text::buscaPerDorsal.trimmed());
    search_->setToolTip(text::buscaPerDorsal.trimmed());
    search_->setFixedWidth(140);
    on(search_, &platform::EntryBox::entered, this, [this] { findBib(); });
    raceRow_->addWidget(search_);
    const std::tuple<int, const char*, platform::Text> jumps[]
        = {{1, "l<<", text::anarAlPrimerRegistre}, {0, ">>l", text::anarAUltimRegistre}};
    for (const auto& [index, caption, tip] : jumps) {
        auto* button = named(new QPushButton(caption), "Command1", index);
        button->setToolTip(tip.trimmed());
        on(button, &QPushButton::clicked, this, [this, first = index == 1] {
            shownGrid().goTo(first ? 0 : shownGrid().model()->rowCount() - 1);
            shownGrid().setFocus();
        });
        raceRow_->addWidget(button);
    }
    body()->addLayout(raceRow_);
}

}
