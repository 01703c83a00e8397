#include "platform/ui/operator/file_dialog.h"

#include "platform/files/drives.h"
#include "platform/files/paths.h"

#include <QDir>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QLineEdit>
#include <QStorageInfo>
#include <QStyledItemDelegate>
#include <QTreeView>

namespace platform {

namespace {

constexpr int nameColumn = 0, kindColumn = 2, changeColumn = 3;

/// Where a question begins that names no folder, which would be wherever the program was started: on the disk that was
/// plugged in.
QString otherDisk()
{
    for (const QStorageInfo& volume : QStorageInfo::mountedVolumes())
        if (volume.isReady()
            && (volume.rootPath().startsWith("/media/") || volume.rootPath().startsWith("/run/media/")))
            return volume.rootPath();
    const QStringList drives = drivesOfComputer();
    return (drives.isEmpty() ? "C:" : drives.last()) + u'\\';
}

/// Qt writes when a file was changed in the language of the desktop, not of the program.
class ChangeDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        const auto* files = static_cast<const QFileSystemModel*>(index.model());
        option->text = files->lastModified(index).toString("dd/MM/yyyy HH:mm");
    }
};

/// Drives are folders somewhere else on this computer: they stand at the side, and "A:\copia.zip" can be typed.
class DriveDialog : public QFileDialog {
public:
    using QFileDialog::QFileDialog;

    void offerDrives()
    {
        // Not what Qt remembers: drives of other days, and of another folder of drives, are there too.
        QList<QUrl> places = {QUrl("file:"), QUrl::fromLocalFile(QDir::homePath())}; // the computer leads to any stick
        for (const QString& drive : drivesOfComputer())
            places.append(QUrl::fromLocalFile(realPath(drive + u'\\')));
        setSidebarUrls(places);
    }
    QLineEdit* name() const { return findChild<QLineEdit*>("fileNameEdit"); }

protected:
    void accept() override
    {
        QString typed = name() ? name()->text() : QString();
        if (typed.size() == 2 && typed.endsWith(u':'))
            typed += u'\\'; // "C:" is no name for a file
        if (typed.mid(1, 2) == u":\\")
            name()->setText(realPath(typed) + (isFolder(typed) ? "/" : ""));
        // On the way to a typed path Qt has selected the folders that it leads through, and would open one of them.
        if (auto* files = findChild<QTreeView*>("treeView"); files && name() && name()->text().contains(u'/'))
            files->clearSelection();
        QFileDialog::accept();
    }
};

/// Two copies of one race differ at the end of their names, or only in size and time.
void showWholeColumns(QFileDialog& dialog, QTreeView& files)
{
    dialog.resize(960, 560);
    files.hideColumn(kindColumn); // in the desktop's language too, and the names tell it
    files.setItemDelegateForColumn(changeColumn, new ChangeDelegate(&files));
    files.header()->setStretchLastSection(false);
    files.header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    files.header()->setSectionResizeMode(nameColumn, QHeaderView::Stretch);
}

}

std::optional<QString> showFileDialog(QWidget* opener, const FileQuestion& question)
{
    const QString title = question.shown.isEmpty() ? QString(question.text) : question.shown;
    DriveDialog dialog(
        opener, title, realPath(isFolder(question.folder) ? question.folder : otherDisk()), question.filter);
    dialog.setFileMode(question.isFolder ? QFileDialog::Directory
            : question.toWrite           ? QFileDialog::AnyFile
                                         : QFileDialog::ExistingFile);
    dialog.setOption(QFileDialog::ShowDirsOnly, question.isFolder);
    dialog.setAcceptMode(question.toWrite ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.selectFile(question.name);
    dialog.offerDrives();
    // A list of proposals below the name takes the keys, and accents that are typed in two are lost.
    if (dialog.name())
        dialog.name()->setCompleter(nullptr);
    if (auto* files = dialog.findChild<QTreeView*>("treeView"))
        showWholeColumns(dialog, *files);
    return dialog.exec() == QDialog::Accepted ? std::optional(QDir::cleanPath(dialog.selectedFiles().value(0)))
                                              : std::nullopt;
}

}
