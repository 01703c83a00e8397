#include "common/ui/link_dialog.h"

#include "common/race/linked_race.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/enter_key.h"

#include <QBoxLayout>
#include <QGridLayout>
#include <QKeyEvent>
#include <QListWidget>

namespace common {

using platform::as;
using platform::Command;
using platform::joined;
using platform::named;
using platform::on;

namespace {

const QString above = "..";

QString driveOf(const QString& folder)
{
    return folder.left(2).toUpper();
}

}

LinkDialog::LinkDialog(const Folders& folders, const LinkControls& controls, LinkRequest request, QWidget* opener)
    : Window(controls.window, opener)
    , programFolder_(folders.programa.mid(2))
    , request_(std::move(request))
    , drives_(new platform::ChoiceBox(controls.drives))
    , path_(as("heading", named(new QLabel, "Label19")))
    , folders_(named(new QListWidget, "Dir1"))
{
    setTitle(request_.title, request_.linked.isEmpty() ? QString(text::linkNone) : text::linkNow.with(request_.linked));
    QGridLayout* sheet = this->sheet(body(), {}, 1);
    as("untitled", sheet->parentWidget());
    auto* row = new QHBoxLayout;
    row->addWidget(as("caption", new platform::Label(text::linkDrive)));
    row->addWidget(drives_);
    drives_->setMinimumWidth(90);
    for (int index = 0; index < controls.letters.size(); ++index) {
        const QString letter = controls.letters[index];
        row->addWidget(
            as("race", commands().button(Command(platform::indexed(controls.drive, index), letter, [this, letter] {
                chooseDrive(letter + u':');
            }))));
    }
    row->addStretch(1);
    sheet->addLayout(row, 0, 0);
    path_->setWordWrap(true);
    sheet->addWidget(path_, 1, 0);
    sheet->addWidget(folders_, 2, 0);
    sheet->setRowStretch(2, 1);
    folders_->installEventFilter(this);
    on(folders_, &QListWidget::doubleClicked, this, [this] { enter(); });
    on(folders_, &QListWidget::currentRowChanged, this, [this] { path_->setText(chosen()); });
    on(drives_, &QComboBox::activated, this, [this] { chooseDrive(drives_->text()); });

    if (!controls.disconnect.isEmpty())
        addButton(Command(controls.disconnect, text::desconectar, [this] { finish({}); }).when([this] {
            return !request_.linked.isEmpty();
        }),
            Role::danger);
    addButton(Command(controls.leave, text::sortida, [this] { close(); }));
    addButton(Command(controls.choose, text::seleccionar, [this] { finish(chosen()); }).when([this] {
        return !chosen().isEmpty();
    }),
        Role::main);

    listing_.run([] { return platform::drivesOfComputer(); },
        [this](const QStringList& drives) {
            drives_->setChoices(drives);
            drives_->setText(driveOf(folder_));
        },
        [](const QString&) {});
    folder_ = request_.linked;
    go(folder_.isEmpty() ? request_.start : platform::folderOf(folder_));
    folders_->setFocus();
    resize(620, 520);
}

LinkDialog::Place LinkDialog::look(const QString& folder)
{
    if (!platform::isFolder(folder))
        throw platform::Failure(text::linkPlaceUnreadable.with(folder));
    Place place{folder, platform::folderNames(folder)};
    for (const QString& name : place.names)
        if (const QString each = joined(folder, name);
            platform::exists(joined(each, files::raceRecord)) && platform::exists(joined(each, files::raceDatabase)))
            place.races.append(name);
    return place;
}

/// The program's folder there, or the drive itself where it has none.
void LinkDialog::chooseDrive(const QString& drive)
{
    const QString program = drive + programFolder_;
    drives_->setText(drive);
    lookThere(drive, [program, drive] { return look(platform::isFolder(program) ? program : drive + u'\\'); });
}

void LinkDialog::go(const QString& folder)
{
    lookThere(folder, [folder] { return look(folder); });
}

void LinkDialog::lookThere(const QString& shown, std::function<Place()> look)
{
    path_->setText(text::linkReading.with(shown));
    looking_ = std::make_unique<platform::Errands>();
    looking_->run(
        std::move(look), [this](const Place& place) { display(place); },
        [this, shown](const QString& failure) {
            path_->setText(chosen());
            drives_->setText(driveOf(folder_));
            if (folders_->count() == 0 && shown != request_.start)
                go(request_.start);
            say(failure);
        });
}

void LinkDialog::display(const Place& place)
{
    if (folders_->count() > 0)
        say({});
    const QString former = platform::nameOf(folder_);
    folder_ = place.folder;
    drives_->setText(driveOf(folder_));
    races_ = request_.isRace ? place.races : QStringList();
    folders_->clear();
    const auto add = [this](const QString& name, const QString& shown) {
        auto* item = new QListWidgetItem(shown, folders_);
        item->setData(Qt::UserRole, name);
        return item;
    };
    if (!platform::folderOf(folder_).isEmpty() && folder_.size() > 3)
        add(above, text::linkFolderAbove);
    for (const QString& name : place.names) {
        auto* item = add(name, races_.contains(name) ? QString("%1   (%2)").arg(name, text::linkRaceMark) : name);
        if (name == former)
            folders_->setCurrentItem(item);
    }
    path_->setText(chosen());
    commands().refresh();
}

/// Enter opens the folder, and leads nowhere else.
bool LinkDialog::eventFilter(QObject*, QEvent* event)
{
    const bool opens = event->type() == QEvent::KeyPress && platform::isEnter(*static_cast<QKeyEvent*>(event));
    if (opens)
        enter();
    return opens;
}

void LinkDialog::enter()
{
    const QListWidgetItem* item = folders_->currentItem();
    if (!item)
        return;
    const QString name = item->data(Qt::UserRole).toString();
    if (races_.contains(name)) {
        attempt([this] { finish(chosen()); });
        return;
    }
    if (name != above)
        return go(joined(folder_, name));
    const QString parent = platform::folderOf(folder_);
    go(parent.size() > 2 ? parent : parent + u'\\');
}

/// The selected folder, or the one that is shown while none is.
QString LinkDialog::chosen() const
{
    const QListWidgetItem* item = folders_->currentItem();
    const QString name = item ? item->data(Qt::UserRole).toString() : QString();
    return name.isEmpty() || name == above ? folder_ : joined(folder_, name);
}

void LinkDialog::finish(const QString& folder)
{
    // A comparison with nothing would find no fault.
    if (request_.isRace && !folder.isEmpty() && !races_.contains(platform::nameOf(folder)))
        throw platform::Failure(text::noRaceInFolder.with(platform::nameOf(folder)));
    if (request_.race && !folder.isEmpty())
        demandOtherFolder(*request_.race, folder);
    if (request_.choose(this, folder))
        close();
}

void reportLink(platform::Window& window, const QString& folder)
{
    window.report(folder.isEmpty() ? QString(text::linkIsCut) : text::linkIsMade.with(folder));
}

}
