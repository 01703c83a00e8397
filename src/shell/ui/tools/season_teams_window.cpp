#include "shell/ui/tools/season_teams_window.h"

#include "common/texts.h"
#include "platform/files/paths.h"
#include "results/season_teams.h"
#include "shell/texts.h"
#include "timetrial/texts.h"

#include <QGridLayout>
#include <QVBoxLayout>

namespace shell {

using platform::named;
using platform::NumberBox;

SeasonTeamsWindow::SeasonTeamsWindow(const common::Installation& installation, QWidget* opener)
    : Window("Frame6", opener)
    , shownFolder_(named(new platform::Label, "Dir4"))
    , minimum_(new NumberBox("Text3", NumberBox::Kind::whole, 99))
    , discount_(new NumberBox("Text4", NumberBox::Kind::whole, 999))
{
    setTitle(text::ferClassificacioEquipsVariesTascor);
    auto* explanation = named(new platform::Label(text::estaOpcioPorFerClassificacioEquips), "Label24");
    explanation->setWordWrap(true);
    body()->addWidget(explanation);

    QGridLayout* settings = sheet(body(), text::seasonSettings);
    const auto addRow = [&](const QString& caption, QWidget* control, int columns = 1) {
        const int row = settings->rowCount();
        settings->addWidget(new platform::Label(caption), row, 0);
        settings->addWidget(control, row, 1, 1, columns);
    };
    addRow(text::seasonFolder, shownFolder_);
    settings->addWidget(commands().button({"chooseFolder", text::otherFolder, [this] { chooseFolder(); }}),
        settings->rowCount() - 1, 2);
    addRow(text::minimDeCorredorsInscrits.caption(), minimum_);
    addRow(text::puntsDeDescompte.caption(), discount_);
    settings->setColumnStretch(3, 1);
    for (NumberBox* box : {minimum_, discount_})
        box->setFixedWidth(80);
    body()->addStretch(1);

    const results::SeasonRules usual;
    minimum_->setNumber(usual.minimInscrits);
    discount_->setNumber(usual.descompte);
    const QString folder = platform::joined(installation.folders().programa, "equips");
    platform::makeFolder(folder);
    showFolder(folder);

    addButton("Command18", text::abandonar, Role::quiet, [this] { close(); });
    addButton({"Command9", text::continuar, [this] { classify(); }}, Role::main);
    minimum_->setFocus();
    resize(760, 420);
}

void SeasonTeamsWindow::chooseFolder()
{
    if (const auto folder
        = platform::askForFile(this, {.text = text::seasonFolder, .folder = folder_, .isFolder = true}))
        showFolder(*folder);
}

void SeasonTeamsWindow::showFolder(const QString& folder)
{
    folder_ = folder;
    shownFolder_->setText(folder);
}

void SeasonTeamsWindow::classify()
{
    if (NumberBox* wrong = platform::firstWrong({minimum_, discount_})) {
        say(wrong->problem(), wrong);
        return;
    }
    const auto made = results::classificacioEquipsVaries(folder_, {minimum_->whole(), discount_->whole()});
    if (made.races == 0)
        return say(text::noTeamFiles.with(folder_));
    QStringList remarks;
    if (!made.withoutPoints.isEmpty())
        remarks << text::racesWithoutTeamPoints.with(made.withoutPoints.join(", "));
    report(text::seasonTeamsMade.with(made.teams, made.races, made.file), remarks);
}

}
