#include "common/series/series_record.h"
#include "platform/ui/boxes/choice_box.h"
#include "setup/scales/scale_task.h"
#include "setup/series/scale_titles.h"
#include "setup/texts.h"
#include "setup/ui/scales/datos_puntos.h"
#include "setup/ui/series/series_desk.h"
#include "stored/texts.h"

#include <QGridLayout>

/// The sheets that say what a race brings: points by scope and scale, or seconds of bonus.
namespace setup {

using platform::Command;
using platform::indexed;
using platform::Label;
using Scoring = SeriesEntries::Scoring;
using Which = SelectionFiles::Which;

namespace {

Command teamList(SeriesDesk& desk)
{
    SeriesEntries& entries = desk.entries;
    const auto toggle = [&desk, &entries] {
        const platform::FileQuestion question{
            text::solsPuntuaranElsEquipsUnaLlista, desk.race->installation().folders().masters, "Publicidades (*.csv)"};
        entries.teamList
            = entries.onlyListedTeams ? QString() : platform::askForFile(&desk.window, question).value_or(QString());
        entries.onlyListedTeams = !entries.teamList.isEmpty();
    };
    return desk.change("Check8", text::solsPuntuaranElsEquipsUnaLlista, toggle)
        .ticked([&entries] { return entries.onlyListedTeams; })
        .when([&entries] { return entries.scoring != Scoring::everybody; });
}

Command scoringOption(SeriesDesk& desk, Scoring scoring, const QString& caption)
{
    return desk
        .change(indexed("Option4", int(scoring)), caption, [&desk, scoring] { desk.entries.chooseScoring(scoring); })
        .ticked([&desk, scoring] { return desk.entries.scoring == scoring; });
}

/// On the track the choice is stored at once.
Command trackOption(SeriesDesk& desk, Scoring scoring, const QString& caption)
{
    const auto choose = [&desk, scoring] {
        common::changeSeriesRecord(desk.folder, [&](common::RegistreChallenge& record) {
            record.repartiment = scoring == Scoring::everybody ? "todos" : "sacar";
        });
        desk.entries.scoring = desk.storedEntries.scoring = scoring;
    };
    return desk.change(indexed("Option9", int(scoring)), caption, choose).ticked([&desk, scoring] {
        return desk.entries.scoring == scoring;
    });
}

std::optional<QString> askForScaleTitle(SeriesDesk& desk, ScalesOf whom)
{
    const QString usual = usualScaleTitle(whom, desk.entries.isOfSchools(desk.race->installation()));
    return platform::askForText(&desk.window,
        whom == ScalesOf::riders
            ? platform::TextQuestion{text::entraTitolFitxerPuntsIndividualSegons, usual,
                text::titolFitxerSaplicaraGeneralIndividual}
            : platform::TextQuestion{text::entraTitolFitxerPuntsEquipsSegons, usual, text::titolFitxerSaplicaraEquips});
}

/// Shows the scale by which races count that choose no other. Choosing a title opens its scale; the last entry asks for
/// a new one.
QWidget* scaleChooser(SeriesDesk& desk, const char* name, ScalesOf whom)
{
    auto* box = new platform::ChoiceBox(name);
    desk.onDisplay([&desk, box, whom] {
        const QStringList titles = scaleTitles(desk.folder, whom);
        box->setChoices(titles + QStringList(text::entrarPuntuacionsNoves));
        box->setText(titles.value(0, text::entraLaPuntuacioQueSaplicara));
    });
    const auto edit = [&desk, whom](QString title) {
        if (title == text::entraLaPuntuacioQueSaplicara)
            return;
        if (title == text::entrarPuntuacionsNoves) {
            title = askForScaleTitle(desk, whom).value_or(QString()).trimmed();
            if (title.isEmpty())
                return;
            addScaleTitle(desk.folder, whom, title);
        }
        auto* scale = new Datos_Puntos(challengeScaleTask(desk.race, title, whom == ScalesOf::teams,
                                           desk.entries.isOfSchools(desk.race->installation())),
            {}, &desk.window);
        platform::Window::open(scale);
        const ScalesOf others = whom == ScalesOf::riders ? ScalesOf::teams : ScalesOf::riders;
        if (scaleTitles(desk.folder, others).contains(title, Qt::CaseInsensitive))
            scale->say(text::scaleIsOfRidersAndTeams);
    };
    platform::on(box, &QComboBox::activated, &desk.window, [&desk, box, edit] {
        desk.window.attempt([&] { edit(box->text()); });
        desk.display();
    });
    return box;
}

}

void addDistributionSheet(SeriesDesk& desk, QBoxLayout* column)
{
    SeriesEntries& entries = desk.entries;
    QGridLayout* grid = desk.sheet(column, text::repartimentDelPunts, 1,
        text::opcio1PuntuaranTotsCorredorsInscrits + ' ' + text::opcioDeterminaRepartimentPuntsGeneral1);
    desk.showWhen(grid->parentWidget(), [&entries] { return !entries.byTime; });
    int row = 0;
    const auto add = [&](QWidget* control) { grid->addWidget(control, row++, 0); };
    add(desk.radio(scoringOption(desk, Scoring::everybody, text::puntuenTotsNoCalMarcar)));
    add(desk.radio(scoringOption(desk, Scoring::unmarkedLeaveGaps, text::repartirPuntsTreureNoMarcats)));
    add(desk.radio(scoringOption(desk, Scoring::onlyMarked, text::treureNoMarcatsRepartirPunts)));
    add(desk.tick(teamList(desk)));
    auto* list = platform::as("quiet", platform::named(new Label, "Label12"));
    list->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    desk.onDisplay([&desk, list] { list->setText(desk.entries.onlyListedTeams ? desk.entries.teamList : QString()); });
    add(list);

    const auto isOfSchools = [&desk] { return desk.entries.isOfSchools(desk.race->installation()); };
    const auto addScope = [&](SeriesEntries::Scope scope, const QString& caption, int button = -1) {
        const auto isOn = [&entries, isOfSchools, scope] { return entries.scoresBy(scope, isOfSchools()); };
        const auto toggle = [&desk, scope] { desk.entries.toggle(scope, desk.storedEntries); };
        add(desk.tick(desk.change(indexed("Check2", scope), caption, toggle).ticked(isOn).when([isOfSchools] {
            return !isOfSchools();
        })));
        const Which which = scope == SeriesEntries::groups ? Which::groups : Which::categories;
        if (button >= 0)
            grid->addWidget(desk.button(desk.selection(indexed("Command1", button), which).when(isOn)), row - 1, 1);
    };
    addScope(SeriesEntries::general, text::generalIndividualTotesCategoriesJuntes, 2);
    addScope(SeriesEntries::groups, text::perGeneralIndividualGrupsDeCategories, 1);
    addScope(SeriesEntries::categories, text::perCategoriesTotesPerSeparat, 0);
    addScope(SeriesEntries::laps, text::voltesTascorGrupsVoltesBttEtc);
    add(desk.tick(desk.toggle("Check6", text::diferentsPuntuacionsPerCategories, entries.scaleByCategory)));
}

void addTrackSheet(SeriesDesk& desk, QBoxLayout* column)
{
    QGridLayout* grid = desk.sheet(column, text::challengeDePista);
    grid->addWidget(desk.radio(trackOption(desk, Scoring::everybody, text::everybodyScores)), 0, 0);
    grid->addWidget(desk.radio(trackOption(desk, Scoring::unmarkedLeaveGaps, text::onlyMarkedRidersScore)), 1, 0);
    const Command points("Command5", text::puntsPerProvaPista,
        [&desk] { platform::Window::open(new Datos_Puntos(meetingScaleTask(desk.race), {}, &desk.window)); });
    grid->addWidget(desk.button(points), 0, 1);
    grid->addWidget(desk.button(desk.selection("Command6", Which::categories)), 1, 1);
}

void addScalesSheet(SeriesDesk& desk, QBoxLayout* column)
{
    QGridLayout* grid = desk.sheet(column, text::puntuacions, 0, text::cadaProvaChallengePotTenirPuntuacio);
    desk.showWhen(grid->parentWidget(), [&desk] { return !desk.entries.byTime; });
    grid->setColumnStretch(0, 0);
    grid->setColumnStretch(1, 1);
    grid->addWidget(new Label(text::tipusPuntsRepartirGeneralIndividual), 0, 0);
    grid->addWidget(scaleChooser(desk, "Combo1", ScalesOf::riders), 0, 1);
    grid->addWidget(new Label(text::tipusPuntsRepartirGeneralEquips), 1, 0);
    grid->addWidget(scaleChooser(desk, "Combo2", ScalesOf::teams), 1, 1);
}

void addBonusSheet(SeriesDesk& desk, QBoxLayout* column)
{
    constexpr std::array captions
        = {text::arribadaAMeta, text::muntanya, text::metesVolants556, text::esprintsEspecials557};
    constexpr int places = 5;
    SeriesEntries& entries = desk.entries;
    QGridLayout* grid
        = desk.sheet(column, text::bonificacionsDeTempsEnSegons, 3, text::marcarProvaAdjudicaBonificacionsSegons);
    desk.showWhen(grid->parentWidget(), [&entries] { return entries.byTime; });
    for (int place = 1; place <= places; ++place)
        grid->addWidget(platform::as("quiet", new Label(QString::number(place))), 0, place, Qt::AlignCenter);
    for (int kind = 0; SeriesEntries::Bonus & bonus : entries.bonuses) {
        QCheckBox* tick = desk.tick(desk.toggle(indexed("Check1", kind), captions[size_t(kind)], bonus.isOn));
        grid->addWidget(tick, kind + 1, 0);
        for (int place = 0; int& seconds : bonus.seconds) {
            auto* box
                = desk.numberBox(indexed("Text2", places * kind + place), seconds, SeriesEntries::mostBonusSeconds);
            desk.enableWhen(box, [&entries, &bonus] { return entries.byTime && bonus.isOn; });
            if (place == 0)
                SeriesDesk::leadOn(tick, box);
            grid->addWidget(box, kind + 1, ++place);
        }
        ++kind;
    }

    const auto listsMarked = [&entries] { return entries.scoring != Scoring::everybody; };
    const auto toggleMarked = [&entries, listsMarked] {
        entries.chooseScoring(listsMarked() ? Scoring::everybody : Scoring::unmarkedLeaveGaps);
    };
    QGridLayout* rules = desk.sheet(column, text::challengesPerTemps);
    desk.showWhen(rules->parentWidget(), [&entries] { return entries.byTime; });
    rules->addWidget(desk.tick(desk.toggle("Check5", text::lastKilometresRule, entries.lastKilometresRule)), 0, 0);
    rules->addWidget(
        desk.tick(desk.change("Check7", text::onlyMarkedAreClassified, toggleMarked).ticked(listsMarked)), 1, 0);
}

}
