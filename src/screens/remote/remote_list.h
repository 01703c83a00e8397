#pragma once
#include "screens/files/remote_files.h"
#include "screens/table.h"

namespace screens {

/// The riders of a lap race as the remote screen lists them: it adds the rows that the lap console has written since,
/// and begins anew when the operator has chosen other settings.
class RemoteList {
public:
    /// `folder` may be a share.
    explicit RemoteList(QString folder)
        : folder_(std::move(folder))
    {
    }

    /// Once a second. True when there is something new to show. What cannot be read now stays as it was.
    bool poll();

    const DatPantalla& settings() const { return settings_; }
    /// The narrow one has neither club nor gap.
    ScreenTable table(bool isWide) const;

private:
    void takeNew(const std::vector<RegistrePantalla>& rows);

    QString folder_;
    DatPantalla settings_;
    bool hasSettings_ = false;
    std::vector<RegistrePantalla> rows_; ///< of the chosen categories
    size_t taken_ = 0; ///< records of the file that have been looked at
};

}
