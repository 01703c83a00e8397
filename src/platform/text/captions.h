#pragma once
#include <QString>

namespace platform {

/// A caption as it stands above or beside what it names: without the colon and the blanks of
/// the stored text.
inline QString caption(const QString& text)
{
    QString result = text.simplified();
    while (result.endsWith(u':') || result.endsWith(u' '))
        result.chop(1);
    return result;
}

}
