#include "challenge/ui/standings/form_clas_challenges.h"

#include "challenge/texts.h"
#include "challenge/ui/standings/standings_columns.h"
#include "challenge/update/new_standings.h"
#include "common/race/team_rule.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "common/ui/form_reglaments.h"
#include "common/ui/race_buttons.h"
#include "common/ui/small_programs.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/operator/background.h"
#include "printing/ui/send_listing.h"
#include "racedata/event_race.h"
#include "results/texts.h"
#include "results/ui/diploma/diploma_window.h"
#include "riders/texts.h"
#include "setup/texts.h"
#include "setup/ui/office/form_cabezal.h"
#include "stored/texts.h"
#include "tools/texts.h"

#include <QStackedWidget>
#include <QVBoxLayout>

#include <algorithm>

namespace challenge {

using platform::Command;
using platform::indexed;
using platform::on;
using printing::Output;
using Kind = StandingsView::Kind;

namespace {

struct SpecialButton {
    int index;
    Special kind;
    platform::Text caption;
    platform::Text tip;
};

constexpr SpecialButton specialButtons[] = {
    {9, Special::regularitat, text::regularitat, text::llistarLaClassificacioDeLaRegularitat},
    {2, Special::muntanya, text::muntanya, text::llistarLaClassificacioDeLaMuntanya},
    {3, Special::metesVolants, text::metesVolants556, text::llistarClassificacioMetesVolants},
    {5, Special::esprintsEspecials, text::esprintsEspecials557, text::llistarClassificacioEsprintsEspecials},
    {6, Special::interVolta, text::interVolta534, text::llistarClassificacioInterVolta},
    {7, Special::especial, text::classificacioEspecial, text::llistarClassificacioClassificacio},
};

/// The riders of teams that are not classified are known only by these team rules.
bool canSeekClubs(const common::RegistreCursa& race)
{
    return common::isByGroups(common::TeamRule(race.modeEquips));
}

}

FormClasChallenges::RaceContent FormClasChallenges::RaceContent::of(const common::Race& race)
{
    return {racedata::readRows<racedata::Rider>(race.database(), tables::riders),
        racedata::readRows<racedata::Team>(race.database(), tables::teams)};
}

FormClasChallenges::FormClasChallenges(
    std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("FormClasChallenges", std::move(race), std::move(closed), opener)
    , desk_(std::make_unique<StandingsDesk>(this->race()))
    , whenOpened_(RaceContent::of(this->race()))
{
    keepSaying([this] { return hasRaceChanged_ ? QString(text::resultsAreOld) : QString(); });
    commands().setMenus(menus());
    commands().addToolBar("Frame5", listCommands());
    layOutChoices();
    layOutGrids();
    layOutButtons();
    display();
    say(desk_->handOnRiders().join(u'\n'));
    every(std::chrono::seconds(1), [this] { showState(); });
    resize(1280, 720);
}

// ---- What it is made of

std::vector<Command> FormClasChallenges::listCommands()
{
    const auto teams = [this](int index, TeamTable table, const QString& caption) {
        return Command(indexed("Command2", index), caption, [=, this] {
            present([&] { desk_->showTeams(table); });
        }).when([=, this] {
              return hasTeamClassification(desk_->standings().settings, desk_->paper().record, table);
          }).ticked([=, this] { return desk_->view().teams == table; });
    };
    std::vector<Command> tools = {
        Command("Command3", text::generalStandings, [this] { present([&] { desk_->showGeneral(); }); })
            .withTip(text::restauraLaClassificacioInicial)
            .ticked([this] { return desk_->view().shows(Kind::entry) && desk_->view().entry.isGeneral(); }),
        teams(1, TeamTable::first, text::teams).withTip(text::llistarLaClassificacioPerEquips),
        teams(11, TeamTable::second, text::secondTeams).shownWhen([this] {
            return desk_->standings().settings.hasTwoTeamClassifications() && !race().record().isStageRace();
        }),
    };
    for (const SpecialButton& button : specialButtons) {
        const Special kind = button.kind;
        tools.push_back(
            Command(indexed("Command2", button.index), button.caption,
                [=, this] { present([&] { desk_->showSpecial(kind); }); })
                .withTip(button.tip)
                .when([=, this] { return kind == Special::regularitat || isHeld(desk_->standings().settings, kind); })
                .ticked([=, this] { return desk_->view().shows(Kind::special) && desk_->view().special == kind; }));
    }
    tools.push_back(Command::separator());
    tools.push_back(Command("Command2(10)", text::prizeColumns, [this] { togglePrizes(); })
                        .withTip(text::llistarElsPremisEnEuros)
                        .when([this] { return !desk_->view().teams; })
                        .ticked([this] { return withPrizes_; }));
    return tools;
}

Command FormClasChallenges::reportMenu(Output output, const QString& name)
{
    const char* item = output == Output::print ? "subimpres" : output == Output::edit ? "subedicio" : "subWord";
    const StandingsPaper& paper = desk_->paper();
    std::vector<Command> entries;
    for (const ReportEntry& entry : reportEntries()) {
        if (!entry.isOffered(paper))
            continue;
        if (entry.startsGroup)
            entries.push_back(Command::separator());
        entries.emplace_back(indexed(item, entry.index), entry.caption(paper.settings()),
            [this, &entry, output] { printing::sendListing(this, output, desk_->report(entry)); });
    }
    return Command::menu(name, printing::captionOf(output), std::move(entries));
}

Command FormClasChallenges::exportMenu(const QString& name)
{
    const auto item = [this](StandingsDesk::Export what, const QString& caption) {
        return Command(indexed("submenuEXCEL", int(what)), caption,
            [this, what] { common::orderWorkbook(this, race().installation().folders(), desk_->exported(what)); });
    };
    using enum StandingsDesk::Export;
    return Command::menu(name, text::extreureFullExcel,
        {item(allFields, text::extreureFullExcelTotsCamps), item(startOrder, text::extreureFullExcelPuntsUciOrdre),
            item(uciResults, text::extreureFullExcelFormatUci),
            item(identities, text::extreureFullExcelFormatCsvOrdre)});
}

std::vector<Command> FormClasChallenges::menus()
{
    return {
        Command::menu("Ar", text::arxiu,
            {reportMenu(Output::print, "menuimpresio"), reportMenu(Output::edit, "menuedicio"),
                reportMenu(Output::document, "menuword"), exportMenu("menuEXCEL"), Command::separator(),
                Command("salida", text::sortida, [this] { close(); })}),
        Command::menu("menuClassificacio", text::classificacio,
            {Command("Command4", text::filtraCorredorsTinguinNomCognomIguals,
                 [this] { present([&] { desk_->showDuplicates(); }); }),
                Command("Command2(8)", text::provisionalSpecials, [this] { makeProvisional(); })
                    .withTip(text::sactivaFerClassificacionsEspecialsSense)
                    .when([this] { return !desk_->paper().options.provisional; }),
                Command::separator(),
                Command("Command7", text::zezavorur, [] { common::start(common::SmallProgram::timeCalculator); }),
                Command("Command17", text::modificarCapsalImpresio,
                    [this] { open(new setup::FormCabezal(race().installation(), this)); }),
                Command("Command19", text::reglaments,
                    [this] { open(new common::FormReglaments(race().installation(), this)); })}),
    };
}

void FormClasChallenges::layOutChoices()
{
    QStringList captions;
    for (const ListEntry& entry : desk_->entries())
        captions << entry.caption();
    entryBox_ = platform::withTip(text::seleccionaCategoriesTinteressi, new platform::ChoiceBox("Combo1", captions));
    entryBox_->setMinimumWidth(260);
    on(entryBox_, &QComboBox::activated, this, [this](int chosen) {
        if (chosen >= 0 && size_t(chosen) < desk_->entries().size())
            present([&] { desk_->showEntry(desk_->entries()[size_t(chosen)]); });
    });

    constexpr int mostRaces = 6;
    raceButtons_ = new common::RaceButtons("Command5");
    if (const int races = racedata::racesOf(desk_->paper().divided.record, desk_->paper().divided.kind))
        raceButtons_->offer(0, std::min(races, mostRaces),
            {text::faClassificacioTotaCursa, text::faClassificacioPrimeraCursa, text::faClassificacioSegonaCursa,
                text::faClassificacioTerceraCursa, text::faClassificacioQuartaCursa, text::faClassificacioCinquenaCursa,
                text::faClassificacioSisenaCursa});
    on(raceButtons_, &common::RaceButtons::chosen, this,
        [this](int number) { present([&] { desk_->chooseRace(number); }); });

    teamHint_ = platform::named(
        platform::as("quiet", new platform::Label(text::polsarDobleclikVeureEstadisticaEquips)), "Label4");
    const auto findsClub = Command("Command1(1)", text::veureEquipNoClassificat, [this] {
        findClub();
    }).shownWhen([this] { return desk_->view().teams && canSeekClubs(desk_->paper().record); });

    bibBox_ = platform::withTip(text::buscaPerDorsal, new platform::EntryBox("Text1", platform::EntryKind::digits, 4));
    bibBox_->setPlaceholderText(text::buscaPerDorsal.trimmed());
    bibBox_->setFixedWidth(150);
    on(bibBox_, &platform::EntryBox::entered, this, [this] { findBib(); });

    auto* row = new QHBoxLayout;
    row->setSpacing(8);
    row->addWidget(entryBox_);
    row->addWidget(raceButtons_);
    row->addStretch(1);
    row->addWidget(teamHint_);
    row->addWidget(commands().button(findsClub));
    row->addWidget(bibBox_);
    body()->addLayout(row);
}

void FormClasChallenges::layOutGrids()
{
    riderGrid_ = new platform::Grid("DataGrid1");
    riderGrid_->setRows(&riders_);
    riders_.setLook([](const Placed<RiderStanding>& rider) {
        return rider->retirat == racedata::Status::withdrawn ? platform::looks::out : platform::CellLook();
    });
    on(riderGrid_, &platform::Grid::chosen, this, [this](int row) {
        if (const auto* rider = riders_.at(row))
            openRiderSheet(*rider);
    });

    teamGrid_ = new platform::Grid("DataGrid2");
    teamGrid_->setRows(&teams_);
    teams_.setColumns(columnes2(desk_->standings().settings));
    on(teamGrid_, &platform::Grid::chosen, this, [this](int row) {
        if (const auto* team = teams_.at(row))
            printing::sendListing(this, Output::edit, desk_->teamSheet(*team->entry));
    });

    grids_ = new QStackedWidget;
    grids_->addWidget(riderGrid_);
    grids_->addWidget(teamGrid_);
    body()->addWidget(grids_, 1);
}

void FormClasChallenges::layOutButtons()
{
    addButton(Command("Command2(4)", text::sortida, [this] { close(); }).withTip(text::sortidaDeLesClassificacions));
    addButton(exportMenu("Command6(3)"));
    addButton(reportMenu(Output::document, "Command6(2)").withTip(text::passaElsResultatsAWord));
    addButton(reportMenu(Output::edit, "Command6(1)").withTip(text::editaElsResultats));
    addButton(reportMenu(Output::print, "Command6(0)").withTip(text::treuElsResultatsPerImpressora), Role::main);
}

// ---- What it does

void FormClasChallenges::present(const std::function<void()>& change)
{
    attempt([&] {
        change();
        withPrizes_ = false;
        display();
    });
}

void FormClasChallenges::display()
{
    const StandingsPaper& paper = desk_->paper();
    const StandingsView& view = desk_->view();
    riders_.show(view.riders);
    riders_.setColumns(columnes(paper, view));
    teams_.show(view.teams ? classificaEquips(paper.standings, *view.teams) : TeamList());

    platform::Grid* grid = view.teams ? teamGrid_ : riderGrid_;
    grids_->setCurrentWidget(grid);
    grid->goTo(0);
    grid->setFocus();
    entryBox_->setText(view.teams ? text::triarPerCategoria : view.entry.caption());
    raceButtons_->setCurrent(paper.options.race);
    teamHint_->setVisible(view.teams.has_value());
    bibBox_->setVisible(!view.teams);

    setTitle(paper.settings().nomChallenge, desk_->title());
    const int counted = view.teams ? paper.races() : paper.record.racesThatCount(paper.races());
    const QString listed = view.teams
        ? text::teamsClassified.with(int(teams_.entries().size()))
        : text::corredorsClassificats.trimmed() + "   " + QString::number(view.riders.size());
    setStatus(
        {listed, QString("Puntuan : %1 de %2").arg(counted).arg(paper.races()),
            QStringList{text::clasGeneral, QString::number(paper.races()), text::cursa731, paper.record.titolCursa}
                .join(u' ')
                .simplified()},
        2);
    showState();
}

void FormClasChallenges::showState()
{
    setBandNote(desk_->areOld()                  ? QString(text::standingsAreOld)
            : desk_->paper().options.provisional ? text::classificacioProvisionalAFaltaDeArribada.trimmed()
                                                 : QString());
}

void FormClasChallenges::togglePrizes()
{
    withPrizes_ = !withPrizes_;
    const int row = riderGrid_->currentRow();
    riders_.setColumns(withPrizes_ ? columnesPremi(desk_->paper()) : columnes(desk_->paper(), desk_->view()));
    riderGrid_->goTo(row);
}

void FormClasChallenges::findBib()
{
    const auto bib = platform::parseWhole(bibBox_->text());
    bibBox_->clear();
    const RiderList& shown = riders_.entries();
    const auto found = std::ranges::find_if(shown, [&](const auto& rider) { return rider->dorsal == bib; });
    if (bib && found == shown.end())
        return say(QString::number(*bib) + " - " + text::aquestCorredorNoEstaClassificat.trimmed());
    say({});
    if (bib)
        riderGrid_->goTo(int(found - shown.begin()));
    riderGrid_->setFocus();
}

void FormClasChallenges::findClub()
{
    const auto club = platform::askForText(this, {text::entraElClubQueVolsBuscar, {}, text::estadisticaEquips});
    if (club && !club->trimmed().isEmpty())
        printing::sendListing(this, Output::edit, desk_->clubSheet(platform::withoutApostrophes(club->trimmed())));
}

void FormClasChallenges::openRiderSheet(const Placed<RiderStanding>& rider)
{
    const auto printDiploma
        = [this, texts = desk_->diplomaOf(rider)] { open(new results::Diploma(desk_->race(), texts, this)); };
    printing::sendListing(
        this, Output::edit, desk_->riderSheet(rider), {Command("diploma", text::imprimirDiploma2169, printDiploma)});
}

void FormClasChallenges::makeProvisional()
{
    if (!platform::confirms(
            this, text::activarOpcioClassificacioMetesVolants, text::estilClassificacioMetasVolantesMuntanya))
        return;
    const auto compute = [&installation = race().installation(), folder = race().folderAround(),
                             lastRace = desk_->paper().races()](platform::Progress& progress) {
        common::Series series(installation, folder);
        const auto computed = updateStandings(
            series, {.lastRace = lastRace, .senseArribada = true, .goOn = platform::watchedBy(progress)});
        return computed ? computed->remarks : QStringList();
    };
    platform::inBackground(this, text::calculsDeLaUltimaCursa, compute, [this](const QStringList& remarks) {
        present([&] {
            auto provisional = std::make_unique<StandingsDesk>(race());
            // The grids point into the standings that go now.
            riders_.show({});
            teams_.show({});
            desk_ = std::move(provisional);
            say(remarks.join(u'\n'));
        });
    });
}

void FormClasChallenges::refresh(common::Changes what)
{
    // A drive that was away makes everything look changed when it is back.
    if (what & (common::Change::riders | common::Change::finishes)) {
        hasRaceChanged_ = RaceContent::of(race()) != whenOpened_;
        renewMessage();
    }
}

}
