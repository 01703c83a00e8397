#pragma once
#include <QStringList>

namespace platform {

/// "ELITE  ·  C.C. Vallverd", without what is unknown.
inline QString dotted(QStringList parts)
{
    parts.removeAll({});
    return parts.join("  ·  ");
}

}
