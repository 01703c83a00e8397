#pragma once
#include "common/race/journeys.h"
#include "common/race/registre_cursa.h"
#include "platform/files/archive.h"

#include <QMap>

/// Races and series on their way to other computers: one ZIP archive holds one folder.
namespace common {

/// Packs a race, or a series with its races, as it is at this moment. The finish goes on meanwhile. False when given
/// up.
bool packRaces(const QString& folder, const QString& archive, const platform::Reached& goOn = {});

/// A race or series that came from somewhere.
class RaceArchive {
public:
    /// A Failure when the archive holds neither, or several. `password` is asked for when it needs one.
    explicit RaceArchive(const QString& path, const std::function<QString()>& password = {});

    bool isSeries() const { return isSeries_; }
    /// The race's record, or that of the first race of a series; none where there is no race yet.
    const std::optional<RegistreCursa>& race() const { return race_; }
    /// The name that its folder will have: that of the archive's file, if races are named so.
    const QString& folderName() const { return folderName_; }

    /// When something in it was changed last, at the latest when it was packed.
    QDateTime changed() const;
    /// What was done on the race or series in `folder`, or on races of the series, and is not in the archive: the names
    /// of their folders.
    QStringList lacksWorkOn(const QString& folder) const;
    /// The same the other way round: what may go with the archive.
    QStringList holdsOtherWorkThan(const QString& folder) const;

    /// Puts it in place, whole, for what may stand there already, which is packed into `former` before it goes. False
    /// when given up. `furnish` changes what has been unpacked, which lies aside until then.
    bool unpack(const QString& folder, const QString& former, const platform::Reached& goOn = {},
        const std::function<void(const QString& aside)>& furnish = {}) const;

private:
    QStringList find(const QString& path);
    void nameFolder(const QString& archive);
    /// By the names of the folders. An archive from an earlier version has none.
    QMap<QString, Journeys> journeys() const;

    platform::Archive archive_;
    QString within_; ///< its folder in the archive; older archives hold the whole path of it
    bool isSeries_ = false;
    std::optional<RegistreCursa> race_;
    QString folderName_;
};

/// The archive's name for mail programs, many of which part the names of attachments at commas.
QString nameForMail(const QString& folderName);

}
