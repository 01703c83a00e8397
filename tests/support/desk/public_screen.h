#pragma once
#include "screens/ui/frame/screen_list.h"
#include "support/desk/hands.h"

#include <QApplication>

namespace test {

/// Null until it is there; it never becomes the active window.
inline QWidget* publicScreen(const QString& name)
{
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->objectName() == name && window->isVisible())
            return window;
    return nullptr;
}

/// What a public screen shows in its first list.
inline QStringList onScreen(const QString& name)
{
    QWidget* screen = publicScreen(name);
    return screen ? control<screens::ScreenList>(*screen, "DataGrid1").shown() : QStringList();
}

inline void waitForScreen(const QString& screen, const QStringList& rows)
{
    (void)QTest::qWaitFor([&] { return onScreen(screen) == rows; }, 10000);
    EXPECT_EQ(onScreen(screen), rows);
}

}
