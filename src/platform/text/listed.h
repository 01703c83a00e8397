#pragma once
#include "platform/text/numbers.h"

namespace platform {

/// "3, 17, 40"; a list that would be too long for a message ends in "…".
QString listed(const QStringList& words);

template <class Numbers>
QString listed(const Numbers& numbers)
{
    return listed(textsOf(numbers));
}

}
