#pragma once
#include "common/office/installation.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/windows/window.h"

namespace shell {

/// One team classification over several races, from the files that were gathered in a folder.
class SeasonTeamsWindow : public platform::Window {
public:
    SeasonTeamsWindow(const common::Installation& installation, QWidget* opener);

private:
    void chooseFolder();
    void showFolder(const QString& folder);
    void classify();

    QString folder_;
    platform::Label* shownFolder_;
    platform::NumberBox* minimum_;
    platform::NumberBox* discount_;
};

}
