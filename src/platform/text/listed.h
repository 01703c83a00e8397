#pragma once
#include <QStringList>

namespace platform {

/// "3, 17, 40"; a list that would be too long for a message ends in "…".
QString listed(const QStringList& words);

}
