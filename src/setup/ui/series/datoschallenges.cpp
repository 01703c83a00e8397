#include "setup/ui/series/datoschallenges.h"

#include "common/series/series_record.h"
#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "racedata/texts.h"
#include "setup/race/new_race.h"
#include "setup/series/series_selections.h"
#include "setup/series/store_series.h"
#include "setup/texts.h"

#include <QBoxLayout>
#include <QTabWidget>

namespace setup {

Datoschallenges::Datoschallenges(
    std::shared_ptr<common::Race> shared, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("Datoschallenges", std::move(shared), std::move(closed), opener)
    , desk_(*this, sharedRace())
    , tabs_(platform::named(new QTabWidget, "tabs"))
{
    llegir();
    setTitle(desk_.stored.nomChallenge, text::seriesSettings);
    layOut();
    platform::guarded(this, [this] { desk_.display(); });
    resize(1280, 700);
}

/// The windows opened from here read the desk's database, so they go before it.
Datoschallenges::~Datoschallenges()
{
    for (QMainWindow* opened : findChildren<QMainWindow*>(Qt::FindDirectChildrenOnly))
        delete opened;
}

/// Settings that cannot be read are said, and shown as those of a new series.
void Datoschallenges::llegir()
{
    attempt([this] {
        desk_.stored = common::readSeriesRecord(desk_.folder);
        desk_.series();
    });
    desk_.entries = desk_.storedEntries = SeriesEntries::of(desk_.stored, race());
}

std::array<QBoxLayout*, 2> Datoschallenges::addPage(const QString& caption)
{
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    row->setContentsMargins(0, 8, 0, 0);
    row->setSpacing(16);
    std::array<QBoxLayout*, 2> columns;
    for (QBoxLayout*& column : columns) {
        auto* whole = new QVBoxLayout;
        whole->addLayout(column = new QVBoxLayout);
        whole->addStretch(1);
        row->addLayout(whole, 1);
    }
    tabs_->addTab(page, caption.trimmed());
    return columns;
}

void Datoschallenges::layOut()
{
    body()->addWidget(tabs_, 1);
    const auto [kind, points] = addPage(text::puntuacio);
    addKindSheet(desk_, kind);
    addRidersSheet(desk_, kind);
    addTeamLimitsSheet(desk_, kind);
    if (race().isTrackMeeting()) {
        addTrackSheet(desk_, points);
    } else {
        addDistributionSheet(desk_, points);
        addScalesSheet(desk_, points);
        addBonusSheet(desk_, points);
    }

    const auto [jerseys, prizes] = addPage(text::jerseysAndPrizes);
    addJerseySheet(desk_, jerseys);
    addPrizesSheet(desk_, prizes);

    const auto [generals, passes] = addPage(text::desempats);
    addTieSheets(desk_, generals, passes);

    addButton({"Command2", text::continuar, [this] { accept(); }}, Role::main);
}

void Datoschallenges::refuse(const QString& problem, QWidget* control)
{
    for (int page = 0; page < tabs_->count(); ++page)
        if (tabs_->widget(page)->isAncestorOf(control))
            tabs_->setCurrentIndex(page);
    control->setFocus();
    say(problem, control);
}

void Datoschallenges::accept()
{
    if (platform::NumberBox* box = desk_.wrongBox())
        return refuse(box->problem(), box);
    if (lacksGroups(desk_.entries, desk_.storedEntries, race()))
        return refuse(text::scoringGroupsWanted, findChild<QWidget*>("Command1(1)"));
    const QString remark = gravar(race(),
        desk_.entries.changesSince(
            desk_.storedEntries, SeriesEntries::of(common::readSeriesRecord(desk_.folder), race())));
    desk_.storedEntries = desk_.entries;
    if (!remark.isEmpty())
        platform::tell(this, remark);
    goOnWith({esCursaNova(race()) ? common::Job::raceData : common::Job::none});
}

bool Datoschallenges::mayClose()
{
    return desk_.entries == desk_.storedEntries || common::leavesUnstored(this);
}

}
