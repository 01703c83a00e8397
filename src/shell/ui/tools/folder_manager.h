#pragma once
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "shell/kept_files.h"

namespace shell {

/// Opens, renames, deletes and copies the files that the office keeps.
class FolderManager : public platform::Window {
public:
    /// `raceTitle` is proposed for the folder on another disk.
    FolderManager(const common::Installation& installation, const QString& raceTitle, QWidget* opener);

private:
    struct File {
        QString name;
        qint64 size;
        QDateTime changed;
    };

    void buildList();
    void buildCommands();
    void choose(size_t folder);
    void showFiles(const QString& current = {});
    const KeptFolder& folder() const { return folders_[chosen_]; }
    QStringList selected() const;

    void openFile(int row);
    void removeFiles();
    void rename();
    void copyToDisk();

    const common::Installation& installation_;
    const QString raceTitle_;
    const std::vector<KeptFolder> folders_;
    size_t chosen_ = copiesFolder;
    platform::Rows<File> files_;
    platform::Grid* grid_;
    platform::Label* holds_;
};

/// Asks, and removes everything in the folder; false when the operator wants to keep it.
bool askToEmpty(platform::Window& window, const QString& folder);

}
