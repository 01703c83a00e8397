#pragma once
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/desk/hands.h"

namespace test {

/// The draft that a window keeps in the folder lies there again after `close`, as if the program had not come to close
/// the window.
inline void afterACrash(const QString& folder, const std::function<void()>& close)
{
    const auto drafts = [&] { return platform::fileNames(folder, "*-esborrany-*"); };
    waitUntil([&] { return !drafts().isEmpty(); });
    const QString draft = platform::joined(folder, drafts().first());
    const QByteArray kept = *platform::readBytes(draft);
    close();
    ASSERT_TRUE(drafts().isEmpty());
    platform::writeBytes(draft, kept);
}

}
