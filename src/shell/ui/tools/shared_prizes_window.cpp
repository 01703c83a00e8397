#include "shell/ui/tools/shared_prizes_window.h"

#include "capture/texts.h"
#include "challenge/shared_prizes/prize_lists.h"
#include "challenge/texts.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "mtb/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/operator/background.h"
#include "platform/ui/operator/documents.h"
#include "printing/ui/form_rich_text.h"
#include "printing/ui/send_listing.h"
#include "riders/texts.h"
#include "riders/ui/entry/pick_club.h"
#include "setup/texts.h"
#include "shell/texts.h"
#include "shell/ui/tools/club_lists.h"
#include "shell/ui/tools/pick_one.h"
#include "tools/texts.h"

#include <QBoxLayout>
#include <QGridLayout>
#include <QRadioButton>

namespace shell {

using platform::Command;
using platform::EntryBox;
using platform::indexed;
using platform::named;

SharedPrizesWindow::SharedPrizesWindow(MainDesk& desk, QWidget* opener)
    : Window("Frame12", opener)
    , desk_(desk)
    , prizes_(desk.installation())
    , races_({{text::sharedRaces, 0, Qt::AlignLeft, [](const QString& title) { return title.trimmed(); }}})
    , grid_(new platform::Grid("List2"))
{
    setTitle(text::repartimentDePremisEnVariesTascor);
    const QString howToBegin = text::calculateBeforeRaces.with(text::calcular);
    auto* explanation
        = named(new platform::Label(text::opcioSumaraTotsPremisVariesTascor + ". " + howToBegin), "Text5");
    explanation->setWordWrap(true);
    body()->addWidget(explanation);
    auto* sheets = new QHBoxLayout;
    sheets->setSpacing(16);
    body()->addLayout(sheets, 1);
    auto* start = new QVBoxLayout;
    start->setSpacing(16);
    sheets->addLayout(start, 4);
    buildStart(start);
    buildClub(start);
    start->addStretch(1);
    buildRaces(sheets);
    buildReports();
    isOpen_ = !prizes_.races().isEmpty(); // it may go on for weeks
    showRaces();
    dates_.front()->setFocus();
    resize(1180, 660);
}

void SharedPrizesWindow::buildStart(QBoxLayout* into)
{
    QGridLayout* days = sheet(into, text::sharedPeriod);
    for (const platform::Text& caption : {text::dataInicial, text::dataFinal}) {
        auto* box = new EntryBox(indexed("Text6", int(dates_.size())), platform::EntryKind::any, 10);
        box->setPlaceholderText(text::dayForm);
        days->addWidget(new platform::Label(caption), 0, 2 * int(dates_.size()));
        days->addWidget(box, 0, 2 * int(dates_.size()) + 1);
        dates_.push_back(box);
    }
}

void SharedPrizesWindow::buildClub(QBoxLayout* into)
{
    QGridLayout* sheet = this->sheet(into, text::seleccionaEquip);
    club_ = new EntryBox("Combo1", platform::EntryKind::any, 25);
    search_ = new EntryBox("Text8", platform::EntryKind::any, 25);
    QStringList masters;
    for (const racedata::MasterTable& master : racedata::masterTables())
        masters.append(master.nom);
    master_ = new platform::ChoiceBox("Combo2", masters);
    master_->setCurrentIndex(0);
    master_->setMinimumContentsLength(16);
    const auto option = [this](int index, const QString& caption, bool sponsor) {
        return commands().radioButton(Command(indexed("Option1", index), caption, [this, sponsor] {
            bySponsor_ = sponsor;
        }).ticked([this, sponsor] { return bySponsor_ == sponsor; }));
    };
    sheet->addWidget(new platform::Label(text::club), 0, 0);
    sheet->addWidget(club_, 0, 1, 1, 2);
    sheet->addWidget(commands().button({"Command23", text::llistatClubs, [this] { pickFromList(); }}), 0, 3);
    sheet->addWidget(new platform::Label(text::searchClub), 1, 0);
    sheet->addWidget(search_, 1, 1, 1, 2);
    sheet->addWidget(commands().button({"Command26", text::search, [this] { searchClub(); }}), 1, 3);
    sheet->addWidget(option(0, text::club, false), 2, 1);
    sheet->addWidget(option(1, text::publicitat, true), 2, 2);
    sheet->addWidget(master_, 2, 3);
    platform::on(club_, &QLineEdit::editingFinished, this, [this] { club_->setText(club_->text().toUpper()); });
    platform::on(search_, &EntryBox::entered, this, [this] { searchClub(); });
}

void SharedPrizesWindow::buildRaces(QBoxLayout* into)
{
    QGridLayout* sheet = this->sheet(into, text::sharedRaces, 5);
    grid_->setRows(&races_);
    grid_->horizontalHeader()->hide();
    sheet->addWidget(grid_, 0, 0, 1, 3);
    const auto isOpen = [this] { return isOpen_; };
    sheet->addWidget(
        commands().button(Command("Command19(0)", text::tascorUnDia, [this] { chooseRace(); }).when(isOpen)), 1, 0);
    sheet->addWidget(
        commands().button(Command("Command19(1)", text::challenge, [this] { chooseSeries(); }).when(isOpen)), 1, 1);
    sheet->setColumnStretch(2, 1);
}

void SharedPrizesWindow::buildReports()
{
    const auto hasRaces = [this] { return !races_.entries().empty(); };
    const auto add = [&](const QString& name, const platform::Text& caption, std::function<void()> work) {
        return addButton(Command(name, caption, std::move(work)).when(hasRaces), Role::aside);
    };
    add("Command20(0)", text::prizesOfRiders,
        [this] { print(text::prizesOfRiders, "Premis_Corredors.txt", challenge::winnersList(prizes_.totals())); });
    add("Command20(1)", text::prizesOfTeams,
        [this] { print(text::prizesOfTeams, "Premis_Equips.txt", challenge::winningTeamsList(prizes_.totals())); });
    add("Command21", text::prizeWorkbook, [this] { exportWorkbook(); });
    add("Command24", text::prizesRaceByRace, [this] { showPrizeList(); });
    add("Command22", text::llistatDePremisPerEquip, [this] { openClubList(); })->setToolTip(text::clubListTip);
    addButton("Command19(2)", text::sortida, Role::quiet, [this] { close(); });
    addButton(Command("Command25", text::calcular, [this] { calcula(); }).withTip(text::calculaTip), Role::main);
}

void SharedPrizesWindow::showRaces()
{
    const QStringList races = prizes_.races();
    races_.show({races.begin(), races.end()});
    grid_->goTo(int(races.size()) - 1);
    if (!races.isEmpty())
        club_->setText(prizes_.club());
    commands().refresh();
}

void SharedPrizesWindow::searchClub()
{
    const auto masters = std::make_shared<racedata::Masters>(desk_.installation());
    const racedata::MasterTable& master = racedata::masterTables()[size_t(std::max(0, master_->currentIndex()))];
    using By = riders::ClubSearch::By;
    riders::pickClub(this, {riders::RiderTable(masters, master.table, master.title.trimmed())},
        {bySponsor_ ? By::publicitat : By::club, search_->text()},
        {this, [this](const std::optional<riders::FoundClub>& found) {
             if (found)
                 club_->setText(found->club);
         }});
}

void SharedPrizesWindow::pickFromList()
{
    pickClubList(desk_.installation(), this, {this, [this](const std::vector<ListedClub>& listed) {
                                                  QStringList clubs;
                                                  for (const ListedClub& each : listed)
                                                      clubs.append(each.club);
                                                  clubs.removeDuplicates();
                                                  clubs.removeAll(QString());
                                                  pickOne(this, text::llistatClubs, text::seleccionaEquip, clubs,
                                                      {this, [this](const QString& club) { club_->setText(club); }});
                                              }});
}

/// What was added up before is gone then.
void SharedPrizesWindow::calcula()
{
    challenge::Period::parse(dates_[0]->text(), dates_[1]->text());
    if (!races_.entries().empty() && !platform::confirmsLoss(this, text::sharesAnew, text::calcular))
        return;
    const QString club = club_->text().trimmed();
    prizes_.calcula(club);
    isOpen_ = true;
    showRaces();
    club_->setText(club);
}

void SharedPrizesWindow::chooseRace()
{
    const QString folder = desk_.installation().folders().cursa;
    QStringList names;
    for (const Entry& entry : entriesOf(Place::of(desk_.installation(), List::curses)))
        names.append(entry.name);
    pickOne(this, text::tascorUnDia, text::whichRace, names,
        {this, [=, this](const QString& name) {
             const QString path = platform::joined(folder, name);
             if (prizes_.hasRace(path) && !platform::confirms(this, text::raceSharedTwice, name))
                 return;
             add(name, [prizes = prizes_, path](const platform::Reached& goOn) { return prizes.addRace(path, goOn); });
         }});
}

void SharedPrizesWindow::chooseSeries()
{
    const challenge::Period period = challenge::Period::parse(dates_[0]->text(), dates_[1]->text());
    const Place challenges = Place::of(desk_.installation(), List::challenges);
    pickOne(this, text::challenge, text::whichChallenge, seriesIn(challenges),
        {this, [=, this](const QString& name) {
             const QString path = challenges.inside(name).folder;
             const QString shared = prizes_.sharedRacesOf(path).join(", ");
             if (!shared.isEmpty()
                 && !platform::confirms(this, text::seriesSharedTwice, name, text::seriesSharedTwice.with(shared)))
                 return;
             add(name,
                 [=, prizes = prizes_](const platform::Reached& goOn) { return prizes.addSeries(path, period, goOn); });
         }});
}

void SharedPrizesWindow::add(const QString& title, const Work& work)
{
    // Its reports take the place of those of the race in work, and its files must be free.
    desk_.closeRace();
    platform::inBackground(
        this, text::addingPrizes.with(title),
        [work](platform::Progress& progress) { return work(platform::watchedBy(progress)); },
        [this](const std::optional<QStringList>& remarks) {
            if (!remarks)
                return;
            showRaces();
            if (!remarks->isEmpty())
                platform::tell(this, remarks->join(u'\n'));
        });
}

void SharedPrizesWindow::print(const platform::Text& title, const QString& file, const QStringList& lines)
{
    printing::sendListing(
        this, printing::Output::print, {{text::repartimentDePremisEnVariesTascor}, title, file, lines});
}

void SharedPrizesWindow::exportWorkbook()
{
    const auto path = platform::askForFile(this,
        {.text = text::prizeWorkbook,
            .folder = desk_.installation().folders().copies,
            .filter = "Excel (*.xlsx)",
            .name = "Premis.xlsx",
            .toWrite = true});
    if (!path)
        return;
    platform::writeFormattedWorkbook(*path, challenge::prizeSheet(prizes_.totals()));
    report(text::archiveMade.with(*path));
}

void SharedPrizesWindow::showPrizeList()
{
    open(new printing::FormRichText(desk_.installation().folders(),
        {.path = prizes_.prizeList(), .title = text::prizesRaceByRace, .size = 10}, this));
}

void SharedPrizesWindow::openClubList()
{
    const QStringList lines = prizes_.clubList();
    if (lines.isEmpty()) {
        say(text::noClubChosen, club_);
        return;
    }
    printing::sendListing(this, printing::Output::document,
        {{prizes_.club()}, text::llistatDePremisPerEquip, files::prizesByTeam, lines});
}

}
