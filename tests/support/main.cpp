#include "platform/text/text.h"
#include "platform/ui/windows/application.h"
#include "support/desk/desktop.h"
#include "support/drives.h"

#include <QTemporaryFile>

#include <gtest/gtest.h>

/// No screen but a made-up one: the smallest on which windows must be whole.
static void sitAtASmallLaptop(QTemporaryFile& screen)
{
    if (screen.open())
        screen.write(R"({"screens": [{"name": "laptop", "x": 0, "y": 0, "width": 1366, "height": 768,
            "logicalDpi": 96, "logicalBaseDpi": 96, "dpr": 1}]})");
    screen.close();
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + screen.fileName().toUtf8());
}

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    QTemporaryFile screen;
    sitAtASmallLaptop(screen);
    const test::Drives drives;
    platform::Application application(argc, argv);
    const test::Desktop desktop;
    platform::setLanguage(platform::Language::catalan);
    return platform::Application::endWith(RUN_ALL_TESTS());
}
