#pragma once
#include <QStringList>

namespace platform {

/// Each on a line of its own, without the empty ones.
inline QString inLines(QStringList parts)
{
    parts.removeAll({});
    return parts.join(u'\n');
}

}
