#include "platform/files/replace_folder.h"

#include "platform/files/paths.h"

namespace platform {

void replaceFolder(const QString& folder, const std::function<void(const QString& aside)>& fill)
{
    if (!exists(folder)) {
        buildFolder(folder, fill);
        return;
    }
    const auto hidden = [&](const char* ending) { return joined(folderOf(folder), '.' + nameOf(folder) + ending); };
    const QString fresh = hidden(".fresh"), former = hidden(".former");
    removeFolder(fresh);
    buildFolder(fresh, fill);
    removeFolder(former);
    try {
        move(folder, former);
        move(fresh, folder);
    } catch (...) {
        if (!exists(folder))
            move(former, folder);
        removeFolder(fresh);
        throw;
    }
    removeFolder(former);
}

}
