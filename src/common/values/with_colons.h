#pragma once
#include <QString>

namespace common {

/// "00:00:10:698" of the figures of a time that was typed into a box for bibs.
inline QString withColons(QString figures)
{
    for (const int colon : {2, 5, 8})
        if (figures.size() > colon)
            figures.insert(colon, u':');
    return figures;
}

}
