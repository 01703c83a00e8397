#pragma once
#include "platform/failure.h"

#include <QStringList>

namespace platform {

/// Runs a step whose failure must not keep the others from being done. False when it failed; `problems` says why, and
/// only once: a full disk says the same of every step.
template <class Step>
bool attempted(QStringList& problems, Step step)
{
    try {
        step();
        return true;
    } catch (const Failure& failure) {
        if (!problems.contains(failure.message()))
            problems.append(failure.message());
        return false;
    }
}

}
