#include "shell/ui/tools/folder_manager.h"

#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/operator/documents.h"
#include "printing/ui/open_report.h"
#include "screens/texts.h"
#include "shell/texts.h"
#include "tools/texts.h"

#include <QBoxLayout>
#include <QDateTime>
#include <QFileInfo>
#include <QLocale>
#include <QRadioButton>

namespace shell {

using platform::Command;
using platform::indexed;
using platform::joined;

bool askToEmpty(platform::Window& window, const QString& folder)
{
    const platform::Text& question = text::emptiesFolder;
    if (!platform::confirmsLoss(&window, question, text::buidarElDirectori, question.with(folder)))
        return false;
    emptyFolder(folder);
    return true;
}

FolderManager::FolderManager(const common::Installation& installation, const QString& raceTitle, QWidget* opener)
    : Window("Frame3", opener)
    , installation_(installation)
    , raceTitle_(raceTitle)
    , folders_(keptFolders(installation))
    , files_({
          {text::fileName, 0, Qt::AlignLeft, [](const File& file) { return file.name; }},
          {text::fileChanged, 17, Qt::AlignRight,
              [](const File& file) { return file.changed.toString("dd/MM/yyyy HH:mm"); }},
          {text::fileSize, 11, Qt::AlignRight,
              [](const File& file) { return QLocale().formattedDataSize(file.size, 0, QLocale::DataSizeSIFormat); }},
      })
    , grid_(new platform::Grid("File2"))
    , holds_(platform::named(new platform::Label, "Label21"))
{
    buildList();
    buildCommands();
    choose(copiesFolder);
    grid_->setFocus();
    resize(960, 620);
}

void FolderManager::buildList()
{
    auto* choices = new QHBoxLayout;
    for (size_t each = 0; each < folders_.size(); ++each)
        choices->addWidget(commands().radioButton(Command(indexed("Command17", int(each)), folders_[each].caption,
            [this, each] { choose(each); }).ticked([this, each] { return chosen_ == each; })));
    choices->addStretch(1);
    body()->addLayout(choices);
    grid_->setRows(&files_);
    grid_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    body()->addWidget(grid_, 1);
    body()->addWidget(platform::as("caption", holds_));
    platform::on(grid_, &platform::Grid::chosen, this, [this](int row) { openFile(row); });
    platform::on(
        grid_->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { commands().refresh(); });
}

void FolderManager::buildCommands()
{
    const auto hasSelection = [this] { return !selected().isEmpty(); };
    addButton(Command("Command16(0)", text::borrarFitxer, [this] { removeFiles(); }).when(hasSelection), Role::danger);
    addButton(Command("Command16(1)", text::buidarElDirectori,
                  [this] {
                      if (askToEmpty(*this, folder().path))
                          showFiles();
                  })
                  .when([this] { return !platform::fileNames(folder().path).isEmpty(); }),
        Role::danger);
    addButton(Command("Command16(2)", text::renombrarFitxers, [this] { rename(); }).when([this] {
        return selected().size() == 1;
    }),
        Role::aside);
    addButton(Command("Command16(3)", text::copyToDisk, [this] { copyToDisk(); }).when([this, hasSelection] {
        return folder().isCopied && hasSelection();
    }),
        Role::aside);
    addButton("Command8", text::sortida, Role::quiet, [this] { close(); });
    addButton(
        Command("openFile", text::openFile, [this] { openFile(grid_->currentRow()); }).when(hasSelection), Role::main);
}

void FolderManager::choose(size_t folder)
{
    chosen_ = folder;
    setTitle(text::foldersManager, folders_[folder].path);
    holds_->setText(folders_[folder].holds);
    showFiles();
}

void FolderManager::showFiles(const QString& current)
{
    const QStringList names = platform::fileNames(folder().path, folder().pattern);
    std::vector<File> files;
    for (const QString& name : names) {
        const QFileInfo info(platform::realPath(joined(folder().path, name)));
        files.push_back({name, info.size(), info.lastModified()});
    }
    files_.show(std::move(files));
    grid_->goTo(names.isEmpty() ? -1 : std::max(0, int(names.indexOf(current))));
    commands().refresh();
}

QStringList FolderManager::selected() const
{
    QStringList names;
    for (const int row : grid_->selectedRows())
        if (const File* file = files_.at(row))
            names.append(file->name);
    return names;
}

void FolderManager::openFile(int row)
{
    const File* file = files_.at(row);
    if (!file)
        return;
    const QString path = joined(folder().path, file->name);
    if (folder().isOfReports)
        printing::obrirDocument(installation_.folders(), path, printing::formats::Formateix1);
    else
        platform::openDocument(path);
}

void FolderManager::removeFiles()
{
    const QStringList names = selected();
    const platform::Text& question = names.size() == 1 ? text::volsBorrarElFitxer : text::deletesFiles;
    const QString shown
        = names.size() == 1 ? question + joined(folder().path, names.first()) : question.with(int(names.size()));
    if (!platform::confirmsLoss(this, question, text::borratDeFitxers, shown))
        return;
    const auto remove = [this](const QString& name) { platform::removeFile(joined(folder().path, name)); };
    attempt([&] { withEach(names, remove); });
    showFiles();
}

void FolderManager::rename()
{
    const QString name = selected().first();
    const auto wanted
        = platform::askForText(this, {text::possaNomVulguisFitxer, bareName(name), text::renombrarFitxers});
    if (wanted && !wanted->trimmed().isEmpty())
        showFiles(renameFile(folder().path, name, *wanted));
}

void FolderManager::copyToDisk()
{
    const auto disk = platform::askForFile(this, {.text = text::seleccioDeDisc, .isFolder = true});
    if (!disk)
        return;
    const platform::Text& question = text::estaOpcioCopiaraFitxersSeleccionatsDisco;
    const auto name = platform::askForText(this,
        {question, platform::asFileName(raceTitle_), text::copiaDelsFitxersSeleccionats,
            question + *disk + "   " + text::dintreDeLaCarpetaQueEscriguis});
    if (!name || name->trimmed().isEmpty())
        return;
    const QString target = joined(*disk, platform::asFileName(name->trimmed()));
    const QStringList names = selected();
    copyFiles(folder().path, names, target);
    report(text::filesCopied.with(int(names.size()), target));
}

}
