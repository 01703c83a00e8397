#include "results/ui/scoring/form_datos_challenge.h"

#include "capture/texts.h"
#include "common/series/series_record.h"
#include "common/texts.h"
#include "common/ui/loss_question.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/choice_box.h"
#include "racedata/clubs/team_table.h"
#include "results/kind_rules.h"
#include "results/run/run_work.h"
#include "results/texts.h"
#include "results/ui/scoring/manual_points_window.h"
#include "setup/texts.h"

#include <QCloseEvent>
#include <QDataStream>
#include <QGridLayout>
#include <QScrollArea>

namespace results {

using namespace std::chrono_literals;
using platform::as;
using platform::Command;
using platform::indexed;
using platform::Label;
using platform::named;
using platform::NumberBox;
using setup::ScalesOf;

namespace {

QString tieBreakOf(const common::RegistreChallenge& series)
{
    return series.bestPlaces() > 0 ? QString("%1 %2 %3")
                                         .arg(text::perPuntsMillorsLlocs.trimmed())
                                         .arg(series.bestPlaces())
                                         .arg(text::primersUltimaEtapa.trimmed())
                                   : text::perPuntsPuntometreUltimaEtapa;
}

QString scoringOf(const common::RegistreChallenge& series)
{
    return series.listsEverybody()       ? text::puntuenTotsElsInscrits
        : series.repartiment == u"sacar" ? text::puntuenTotsInscritsDespresTreuenNo
                                         : text::treuenNoMarcatsDespresReparteixenPunts;
}

QString scopesOf(const common::RegistreChallenge& series)
{
    QStringList scopes;
    for (const auto& [word, caption] : {std::pair(series.perGeneral, text::generalIndividualTotesCategoriesJuntes),
             {series.perGrups, text::perGeneralIndividualGrupsDeCategories},
             {series.perCategories, text::perCategoriesTotesPerSeparat},
             {series.perVoltes, text::voltesTascorGrupsVoltesBttEtc}})
        if (word == u"si")
            scopes.append(caption.trimmed());
    return scopes.join(u'\n');
}

/// Only in the general can points by hand take the place of the scale, and lap groups get none at all.
ByHand mostByHand(const common::RegistreChallenge& series)
{
    return series.scoresInGeneral() ? ByHand::everything : series.scoresByLaps() ? ByHand::nothing : ByHand::additional;
}

int shownCount(const RaceScoring& scoring)
{
    const bool allCount = scoring.racesThatCount == 0 || scoring.racesThatCount == common::RegistreCursa::everyRace;
    return allCount ? scoring.racesHeld : scoring.racesThatCount;
}

Label* wrapped(const QString& words)
{
    auto* label = new Label(words);
    label->setWordWrap(true);
    return label;
}

}

FormDatosChallenge::FormDatosChallenge(std::shared_ptr<common::Race> race, platform::Reply<> closed, QWidget* opener)
    : SettingsWindow("FormDatosChallenge", opener)
    , race_(std::move(race))
    , closed_(std::move(closed))
    , series_(common::readSeriesRecord(race_->folderAround()))
    , scoring_(RaceScoring::proposedFor(*race_))
    , points_(ManualPoints::of(*race_))
    , pointsBefore_(points_)
    , draft_(race_->file(files::teamPoints))
{
    const RaceScoring proposed = scoring_;
    setTitle(text::dadesDeLaChallenge, race_->record().titolCursa);
    auto* upper = new QHBoxLayout;
    auto* lower = new QHBoxLayout;
    for (QHBoxLayout* row : {upper, lower})
        row->setSpacing(16);
    body()->addLayout(upper);
    mostraDadesChallenge(upper);
    addRaces(upper);
    addScales(body());
    body()->addLayout(lower);
    addByHand(lower, ScalesOf::riders);
    addByHand(lower, ScalesOf::teams);
    addButton({"Command1(0)", text::continuar, [this] { accept(); }}, Role::main)->setFocus();
    display();
    begin(proposed);
    goOnWithDraft();
    resize(1180, 0);
}

void FormDatosChallenge::mostraDadesChallenge(QBoxLayout* column)
{
    const std::pair<QString, QString> lines[] = {
        {text::kindOfChallenge, text::perPunts},
        {text::tieBreakOfChallenge, tieBreakOf(series_)},
        {text::toReachTheGeneral,
            series_.acabar == u"terminar" ? text::shanAcabarTotesLesProvasEtapes : text::nomesCalAcabarUnaProvaEtapa},
        {text::wayOfGivingPoints, scoringOf(series_)},
        {text::pointsAreShared, scopesOf(series_)},
    };
    QGridLayout* grid = sheet(column, series_.nomChallenge, 1);
    grid->setColumnStretch(1, 1);
    for (int row = 0; const auto& [caption, value] : lines) {
        grid->addWidget(as("quiet", new Label(caption)), row, 0, Qt::AlignTop);
        grid->addWidget(named(wrapped(value), "Label2", row), row, 1, Qt::AlignTop);
        ++row;
    }
}

void FormDatosChallenge::addRaces(QBoxLayout* column)
{
    racesThatCount_ = new NumberBox("Text1", NumberBox::Kind::whole, common::RegistreCursa::everyRace, 1);
    racesThatCount_->setNumber(shownCount(scoring_));
    racesThatCount_->setToolTip(text::nomesPuntuaraNumeroTascorElegides.trimmed());

    QGridLayout* grid = sheet(column, text::racesThatScore, 1);
    grid->setColumnStretch(0, 1);
    grid->addWidget(new Label(text::willScore), 0, 0);
    grid->addWidget(racesThatCount_, 0, 1);
    grid->addWidget(named(new Label(text::ofRacesHeld.with(scoring_.racesHeld)), "Label10", 3), 0, 2);
    riderPercent_ = addPercent(grid, "Text2", text::numeroMinimTascorQuesShaParticipar, named(new Label, "Label14"));
    riderPercent_->setNumber(scoring_.riderPercent);
    teamPercent_ = addPercent(grid, "Text3",
        QString("%1 %2 %3")
            .arg(text::nMinimTascorShaParticiparMes.trimmed())
            .arg(series_.minCorredorsEquip)
            .arg(text::corredors.trimmed()),
        named(new Label, "Label16"));
    teamPercent_->setNumber(scoring_.teamPercent);
}

NumberBox* FormDatosChallenge::addPercent(QGridLayout* grid, const QString& name, const QString& caption, QLabel* shown)
{
    auto* box = new NumberBox(name, NumberBox::Kind::whole, 100);
    const auto showRaces = [this, box, shown] {
        const int needed = scoring_.racesHeld * box->whole() / 100;
        shown->setText("%  =  "
            + (needed < 1 ? "1 " + text::cursa.trimmed() : QString("%1 %2").arg(needed).arg(text::tascor.trimmed())));
    };
    showRaces();
    platform::on(box, &QLineEdit::textChanged, this, showRaces);
    const int row = grid->rowCount();
    grid->addWidget(wrapped(caption), row, 0);
    grid->addWidget(box, row, 1);
    grid->addWidget(shown, row, 2);
    return box;
}

void FormDatosChallenge::addScales(QBoxLayout* column)
{
    const bool byGroup = series_.puntsPerCategoria == 1;
    setup::CategorySelection groups;
    for (const common::CategorySet& categories : byGroup ? scoringGroups(*race_) : std::vector<common::CategorySet>())
        groups.push_back({scoring_.scaleFor(categories), categories});
    scoring_.groupScales = groups;

    auto* lines = new QWidget;
    auto* grid = new QGridLayout(lines);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setColumnStretch(0, 3);
    grid->setColumnStretch(1, 2);
    if (groups.empty())
        addScale(grid, "Combo1", text::triaFitxerAfectaraIndividual, scoring_.riderScale, ScalesOf::riders);
    for (int group = 0; setup::CategoryEntry & entry : scoring_.groupScales)
        addScale(grid, indexed("Combo1", group++), entry.categories.codes().join("  "), entry.title, ScalesOf::riders);
    // By groups the teams get the points of their riders.
    if (!common::takesGroups(common::TeamRule(race_->record().modeEquips)))
        addScale(grid, "Combo2", text::triaFitxerAfectaraClassificacioEquips, scoring_.teamScale, ScalesOf::teams);

    constexpr size_t shownAtOnce = 3;
    QGridLayout* frame = sheet(column, groups.empty() ? text::puntuacions : text::scaleForEachGroup, 1);
    if (groups.size() <= shownAtOnce)
        return frame->addWidget(lines);
    auto* scroller = new QScrollArea;
    scroller->setFrameShape(QFrame::NoFrame);
    scroller->setFocusPolicy(Qt::NoFocus);
    scroller->setWidgetResizable(true);
    scroller->setWidget(lines);
    frame->addWidget(scroller);
}

void FormDatosChallenge::addScale(
    QGridLayout* grid, const QString& name, const QString& caption, QString& title, ScalesOf whom)
{
    const bool ofTeams = whom == ScalesOf::teams;
    const QString series = race_->folderAround();
    auto* box = new platform::ChoiceBox(name, setup::scaleTitles(series, whom));
    box->setToolTip(
        ofTeams ? text::eligeixFitxersPuntsRepartirGeneralEquips : text::eligeixFitxersPuntsRepartirGeneral);
    box->setText(setup::shownScaleTitle(series, whom, title, rules::isSchoolsRace.holdsFor(race_->kind())));
    auto* first = named(new Label, "Label5", ofTeams);
    platform::on(box, &QComboBox::activated, this, [this, box, &title] {
        title = box->text();
        display();
    });
    displays_.push_back([this, box, first, whom, &title] {
        box->setEnabled(byHand(whom) != ByHand::everything);
        first->setText(platform::decimalText(box->isEnabled() ? pointsOfFirstPlace(*race_, title) : 0, u','));
    });
    const int row = grid->count() / 4;
    grid->addWidget(wrapped(caption), row, 0);
    grid->addWidget(box, row, 1);
    grid->addWidget(as("quiet", new Label(text::pointsOfTheFirst)), row, 2);
    grid->addWidget(first, row, 3, Qt::AlignRight);
}

ByHand& FormDatosChallenge::byHand(ScalesOf whom)
{
    return whom == ScalesOf::teams ? scoring_.teamsByHand : scoring_.ridersByHand;
}

void FormDatosChallenge::addByHand(QBoxLayout* row, ScalesOf whom)
{
    const struct {
        ByHand mode;
        platform::Text caption, tip;
    } options[] = {
        {ByHand::nothing, text::noAdditionalPoints, text::posaPuntsRelacionatsFitxerAnteriorment},
        {ByHand::additional, text::additionalPointsByHand, text::posaPuntsRelacionatsFitxerMesElegits},
        {ByHand::everything, text::allPointsByHand, text::posaNomesElsPuntsSeleccionatsManualment},
    };
    const bool ofTeams = whom == ScalesOf::teams;
    ByHand& chosen = byHand(whom);
    QGridLayout* grid = sheet(row, ofTeams ? text::teamPointsByHand : text::riderPointsByHand, 1);
    grid->setColumnStretch(0, 1);
    const ByHand most = ofTeams ? ByHand::everything : mostByHand(series_);
    chosen = std::min(chosen, most);
    for (int line = 0; const auto& option : options) {
        const auto choose = [this, &chosen, mode = option.mode] {
            chosen = mode;
            display();
        };
        const Command command = Command(indexed("Option1", ofTeams ? line + 3 : line), option.caption, choose)
                                    .when([isOffered = option.mode <= most] { return isOffered; });
        grid->addWidget(commands().radioButton(command.withTip(option.tip).ticked([&chosen, mode = option.mode] {
            return chosen == mode;
        })),
            line++, 0);
    }
    const auto list = [this, ofTeams, &chosen] {
        using enum ManualPointsWindow::Of;
        open(new ManualPointsWindow(ofTeams ? teams : riders, points_, chosen, this));
    };
    const Command points
        = Command(ofTeams ? "Command5" : "Command4", text::enterPoints, list)
              .withTip(ofTeams ? text::veureAdjudicacioPuntsAddicionalsEquip : text::veureAdjudicacioPuntsAddicionals)
              .when([&chosen] { return chosen != ByHand::nothing; });
    grid->addWidget(commands().button(points), 2, 1);
}

void FormDatosChallenge::display()
{
    for (const auto& show : displays_)
        show();
}

void FormDatosChallenge::goOnWithDraft()
{
    if (const auto& unfinished = draft_.leftBehind()) {
        QDataStream stream(*unfinished);
        stream >> scoring_.ridersByHand >> scoring_.teamsByHand >> points_;
        display();
        say(text::unstoredPointsAreBack);
    }
    every(1s, [this] {
        const ManualPoints given = points_.changedSince(pointsBefore_);
        QByteArray draft;
        QDataStream stream(&draft, QIODevice::WriteOnly);
        stream << scoring_.ridersByHand << scoring_.teamsByHand << given;
        draft_.keep(given.isEmpty() ? std::nullopt : std::optional(draft));
    });
}

RaceScoring FormDatosChallenge::stored()
{
    race_->lookForForeignChanges();
    return RaceScoring::proposedFor(*race_);
}

RaceScoring FormDatosChallenge::entered()
{
    RaceScoring scoring = scoring_;
    if (const int count = racesThatCount_->whole(); count != shownCount(scoring))
        scoring.racesThatCount = count == scoring.racesHeld ? 0 : count;
    scoring.riderPercent = riderPercent_->whole();
    scoring.teamPercent = teamPercent_->whole();
    if (scoring.limitsNothing() && !scoring_.limitsNothing())
        scoring.racesThatCount = common::RegistreCursa::everyRace;
    return scoring;
}

void FormDatosChallenge::accept()
{
    if (NumberBox* box = platform::firstWrong({racesThatCount_, riderPercent_, teamPercent_})) {
        box->setFocus();
        return say(box->problem(), box);
    }
    const auto settled = toStore();
    if (!settled)
        return;
    const auto loss = [&] {
        const QStringList losers = points_.takenAwayBy(*settled, *race_);
        const QStringList lines
            = QStringList(text::pointsByHandGo.with(text::noAdditionalPoints)) + common::firstOf(losers);
        return losers.isEmpty() ? common::Loss() : common::Loss{lines.join(u'\n'), losers};
    };
    if (!common::takesAway(this, race_->database(), {text::pointsByHandGo, {}, loss},
            [&] { points_.changedSince(pointsBefore_).store(*race_, *settled); }))
        return;
    settled->store(*race_);
    pointsBefore_ = points_;
    closeStored();
}

bool FormDatosChallenge::mayClose()
{
    return points_.changedSince(pointsBefore_).isEmpty() ? SettingsWindow::mayClose() : common::leavesUnstored(this);
}

void FormDatosChallenge::closeEvent(QCloseEvent* event)
{
    Window::closeEvent(event);
    if (event->isAccepted())
        std::exchange(closed_, {})();
}

}
