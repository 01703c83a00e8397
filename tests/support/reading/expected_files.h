#pragma once
#include <QStringList>

#include <map>

namespace test {

using Files = std::map<QString, QStringList>;

/// Compares produced files, all of them, with those in `folder` below tests/, which are UTF-8.
/// With EXPECTED=write in the environment it stores them there instead: read them before you
/// commit them.
void expectFiles(const QString& folder, const Files& produced);

}
