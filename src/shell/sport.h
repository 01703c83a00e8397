#pragma once
#include "common/office/installation.h"

#include <QDate>

#include <vector>

namespace shell {

/// What the windows call a sport, and the shield that stands for it.
struct SportRules {
    common::Sport sport;
    platform::Text caption; ///< to choose it by
    platform::Text startTitle;
    platform::Text title; ///< of the main window
    const char* shield;
};
const std::vector<SportRules>& sports();
inline const SportRules& rulesOf(common::Sport sport)
{
    return sports()[size_t(sport)];
}

/// Stores the sport for the next time that the installation is opened, with its shield.
void chooseSport(const common::Folders& folders, common::Sport sport);
QString shieldInUse(const common::Folders& folders);

}
