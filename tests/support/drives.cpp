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

QString roomOn(Drives::Medium medium)
{
    // The usual temporary folder may itself lie in memory.
    const QString room = medium == Drives::Medium::memory ? "/dev/shm" : "/var/tmp";
    return QFileInfo(room).isWritable() ? room : QDir::tempPath();
}

}

Drives::Drives(Medium medium)
    : folder_(roomOn(medium) + "/office-XXXXXX")
{
    qputenv("TASCOR_DRIVES", folder_.path().toUtf8());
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
        kept = std::make_unique<QTemporaryDir>(QString::fromStdString(drives.string()) + "-XXXXXX");
        copyTree(drives, kept->path().toStdString());
    } else {
        copyTree(kept->path().toStdString(), drives);
    }
}

}
