#pragma once
#include <QString>

#include <functional>

namespace platform {

/// As `buildFolder`, where there may be a folder already: it stays whole until the new one takes its place.
void replaceFolder(const QString& folder, const std::function<void(const QString& aside)>& fill);

}
