#include "platform/text/listed.h"

namespace platform {

QString listed(const QStringList& words)
{
    constexpr qsizetype most = 12;
    return (words.size() > most ? words.first(most) << "…" : words).join(", ");
}

}
