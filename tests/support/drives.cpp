#include "support/drives.h"

#include <QDir>
#include <QFileInfo>

#include <filesystem>

namespace test {

namespace {

namespace fs = std::filesystem;

void copyTree(const fs::path& from, const fs::path& to)
{
    for (const auto& entry : fs::recursive_directory_iterator(from)) {
        const fs::path target = to / fs::relative(entry.path(), from);
        if (entry.is_directory())
            fs::create_directories(target);
        else if (entry.path().extension() == ".mdb")
            fs::copy_file(entry.path(), target);
        else // files are only ever replaced, never changed in place
            fs::create_hard_link(entry.path(), target);
    }
}

}

QString roomForDrives()
{
    const QString memory = "/dev/shm";
    return (QFileInfo(memory).isWritable() ? memory : QDir::tempPath()) + "/office-XXXXXX";
}

void Drives::clear()
{
    const QString folder = qEnvironmentVariable("TASCOR_DRIVES");
    QDir(folder).removeRecursively();
    QDir().mkpath(folder);
}

void Drives::fill(const std::function<void()>& install)
{
    static std::unique_ptr<QTemporaryDir> kept;
    clear();
    const fs::path drives = qEnvironmentVariable("TASCOR_DRIVES").toStdString();
    if (!kept) {
        install();
        kept = std::make_unique<QTemporaryDir>(roomForDrives());
        copyTree(drives, kept->path().toStdString());
    } else {
        copyTree(kept->path().toStdString(), drives);
    }
}

}
