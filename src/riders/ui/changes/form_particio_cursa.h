#pragma once
#include "platform/ui/windows/window.h"
#include "riders/changes/race_split.h"

class QCheckBox;

namespace platform {
class NumberBox;
}

namespace riders {

/// Distance and laps of the two races into which one is split. Only its buttons change anything.
class FormParticioCursa : public platform::Window {
public:
    /// `stored` gets what the operator should look at.
    FormParticioCursa(
        std::shared_ptr<common::Race> race, const RaceSplit& split, platform::Reply<QString> stored, QWidget* opener);

protected:
    bool mayClose() override;

private:
    RaceSplit entered() const;
    void accept();
    void join();
    void finish(const QString& remark);

    std::shared_ptr<common::Race> race_;
    platform::Reply<QString> stored_;
    RaceSplit split_; ///< as it was proposed or stored
    std::array<common::Grup, 2> read_; ///< the two races as the window has opened on them
    bool dividesAnew_; ///< other categories were chosen than the races have
    std::vector<platform::NumberBox*> boxes_; ///< kilometres and laps of each race
    QCheckBox* halves_;
};

}
