#pragma once
#include "screens/files/remote_files.h"
#include "screens/table.h"

namespace screens {

/// The riders of a lap race as the remote screen lists them. The lap console adds rows behind those that it has
/// written; where one of these has changed, or a setting, the list has begun anew.
class RemoteList {
public:
    /// `folder` may be a share. Where the whole drive is shared, the list lies `inTree`.
    explicit RemoteList(QString folder, QString inTree = {})
        : folder_(std::move(folder))
        , inTree_(std::move(inTree))
    {
    }

    /// Once a second. True when there is something new to show. What cannot be read now stays as it was.
    bool poll();

    const DatPantalla& settings() const { return settings_; }
    /// The narrow one has neither club nor gap.
    ScreenTable table(bool isWide) const;

private:
    QString folder_;
    QString inTree_;
    DatPantalla settings_;
    std::vector<RegistrePantalla> rows_; ///< of all categories
};

}
