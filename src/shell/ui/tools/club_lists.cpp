#include "shell/ui/tools/club_lists.h"

#include "capture/texts.h"
#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/windows/tick_window.h"
#include "racedata/clubs/same_club.h"
#include "riders/texts.h"
#include "shell/texts.h"

#include <QBoxLayout>
#include <QGridLayout>

#include <algorithm>

namespace shell {

using platform::Command;
using platform::EntryBox;
using platform::joined;

ClubLists::ClubLists(const common::Installation& installation, QWidget* opener)
    : Window("Frame7", opener)
    , folder_(installation.folders().masters)
    , files_({{text::fileName, 0, Qt::AlignLeft, [](const QString& name) { return name; }}})
    , clubs_({
          {text::club, 26, Qt::AlignLeft, [](const ListedClub& listed) { return listed.club; }},
          {text::publicitat, 0, Qt::AlignLeft, [](const ListedClub& listed) { return listed.publicitat; }},
      })
    , fileGrid_(new platform::Grid("File3"))
    , clubGrid_(new platform::Grid("List1"))
    , club_(new EntryBox(platform::indexed("Text1", 1), platform::EntryKind::any, racedata::clubWidth))
    , publicitat_(new EntryBox(platform::indexed("Text1", 0), platform::EntryKind::any, racedata::clubWidth))
    , count_(platform::named(new platform::Label, "Text2"))
{
    setTitle(text::mantenimentEquips, text::relacioDeFitxersEquipPublicitat);
    auto* sheets = new QHBoxLayout;
    sheets->setSpacing(16);
    body()->addLayout(sheets, 1);
    buildFiles();
    buildClubs();
    QGridLayout* lists = sheet(sheets, text::fesDobleClicSobreFitxerObrirlo, 2);
    lists->addWidget(fileGrid_, 0, 0);
    QGridLayout* list = sheet(sheets, text::club + QString(" - ") + text::publicitat, 3);
    list->addWidget(clubGrid_, 0, 0, 1, 3);
    const auto addRow = [&](int row, const QString& caption, EntryBox* box, const Command& command) {
        list->addWidget(new platform::Label(caption), row, 0);
        list->addWidget(box, row, 1);
        list->addWidget(commands().button(command), row, 2);
    };
    const auto hasClub = [this] { return clubs_.at(clubGrid_->currentRow()) != nullptr; };
    addRow(1, text::club, club_, Command("Command13(0)", text::modificarElClub, [this] { change(0); }).when(hasClub));
    addRow(2, text::publicitat, publicitat_,
        Command("Command13(1)", text::modificarLaPublicitat, [this] { change(1); }).when(hasClub));
    list->setColumnStretch(1, 1);

    addButton(Command("Command15", text::borrarFitxer, [this] { removeList(); }).when([this] {
        return files_.at(fileGrid_->currentRow()) != nullptr;
    }),
        Role::danger);
    addButton(Command("Command10", text::borrarEquip, [this] { removeClubs(); }).when(hasClub), Role::danger);
    addToFooter(count_);
    addButton("Command12", text::sortida, Role::main, [this] { close(); });
    showFiles();
    fileGrid_->setFocus();
    resize(1080, 640);
}

void ClubLists::buildFiles()
{
    fileGrid_->setRows(&files_);
    fileGrid_->setSelectionMode(QAbstractItemView::SingleSelection);
    platform::on(fileGrid_, &platform::Grid::chosen, this, [this](int row) { showFile(*files_.at(row)); });
}

void ClubLists::buildClubs()
{
    clubGrid_->setRows(&clubs_);
    clubGrid_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    platform::on(clubGrid_, &platform::Grid::currentRowChanged, this, [this](int row) { showClub(row); });
    platform::on(club_, &EntryBox::entered, this, [this] { change(0); });
    platform::on(publicitat_, &EntryBox::entered, this, [this] { change(1); });
}

void ClubLists::showFiles()
{
    const QStringList names = clubListsIn(folder_);
    files_.show({names.begin(), names.end()});
    fileGrid_->goTo(names.isEmpty() ? -1 : std::max(0, int(names.indexOf(file_))));
    if (names.isEmpty())
        report(text::noClubLists.with(folder_, text::exportarClubsPublicitatsFitxer.trimmed()));
    commands().refresh();
}

void ClubLists::showFile(const QString& name)
{
    file_ = name;
    clubs_.show(readClubList(joined(folder_, name)));
    setTitle(text::mantenimentEquips, text::fitxerTriat + name);
    clubGrid_->goTo(clubs_.entries().empty() ? -1 : 0);
    showClubs();
    clubGrid_->setFocus();
}

void ClubLists::showClubs()
{
    count_->setText(text::clubsInList.with(int(clubs_.entries().size())));
    showClub(clubGrid_->currentRow());
}

void ClubLists::showClub(int row)
{
    const ListedClub* listed = clubs_.at(row);
    club_->setText(listed ? listed->club : QString());
    publicitat_->setText(listed ? listed->publicitat : QString());
    commands().refresh();
}

/// 0 the club, 1 the sponsor.
void ClubLists::change(int part)
{
    const int row = clubGrid_->currentRow();
    std::vector<ListedClub> clubs = clubs_.entries();
    if (row < 0 || row >= int(clubs.size()))
        return;
    ListedClub& listed = clubs[size_t(row)];
    listed = part == 0 ? changed(listed, club_->text(), listed.publicitat)
                       : changed(listed, listed.club, publicitat_->text());
    // What is typed in the other box may be wanted next.
    EntryBox* other = part == 0 ? publicitat_ : club_;
    const QString typed = other->text();
    store(std::move(clubs));
    other->setText(typed);
}

void ClubLists::removeClubs()
{
    const std::vector<int> rows = clubGrid_->selectedRows();
    const platform::Text& question = text::removesClubs;
    if (rows.empty()
        || !platform::confirmsLoss(this, question, text::borrarEquip, question.with(int(rows.size()), file_)))
        return;
    std::vector<ListedClub> left;
    for (int row = 0; const ListedClub& listed : clubs_.entries())
        if (!std::binary_search(rows.begin(), rows.end(), row++))
            left.push_back(listed);
    const int last = int(left.size()) - 1;
    store(std::move(left));
    clubGrid_->goTo(std::min(rows.front(), last));
}

void ClubLists::removeList()
{
    const QString name = *files_.at(fileGrid_->currentRow());
    const platform::Text& question = text::compteContinuesBorrarasArxiuSeleccionat;
    if (!platform::confirmsLoss(this, question, text::borrarArxius, question + QString(": ") + name))
        return;
    platform::removeFile(joined(folder_, name));
    if (name == file_) {
        file_.clear();
        clubs_.show({});
        showClubs();
    }
    showFiles();
}

void ClubLists::store(std::vector<ListedClub> clubs)
{
    writeClubList(joined(folder_, file_), clubs);
    clubs_.show(std::move(clubs));
    showClubs();
}

void pickClubList(
    const common::Installation& installation, QWidget* opener, platform::Reply<std::vector<ListedClub>> picked)
{
    const QString folder = installation.folders().masters;
    const QStringList names = clubListsIn(folder);
    std::vector<platform::TickGrid::Line> lines;
    for (const QString& name : names)
        lines.push_back({{name}, false});
    auto* grid = new platform::TickGrid("File3", platform::TickGrid::Ticks::one, {{text::fileName, 0, Qt::AlignLeft}});
    auto* window = new platform::TickWindow("Frame7", opener, grid);
    window->setTitle(text::llistatClubs, folder);
    window->ask(text::relacioDeFitxersEquipPublicitat);
    grid->show(std::move(lines));
    window->accepted = [=] { picked(readClubList(joined(folder, names[grid->ticked().front()]))); };
    platform::Window::open(window);
}

}
