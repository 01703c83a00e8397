#pragma once
#include "platform/ui/windows/window.h"

#include <QListWidget>

namespace tools {

/// A list of lines with fixed columns, at least so many characters wide.
inline QListWidget* lineList(const QString& name, int characters)
{
    constexpr int widthOfCharacter = 9, frameAndScrollBar = 40;
    auto* list = platform::as("lines", platform::named(new QListWidget, name));
    list->setUniformItemSizes(true);
    list->setMinimumWidth(characters * widthOfCharacter + frameAndScrollBar);
    return list;
}

}
