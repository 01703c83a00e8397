#include "platform/text.h"
#include "platform/ui/application.h"
#include "support/desktop.h"
#include "support/drives.h"

#include <gtest/gtest.h>

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const test::Drives drives;
    platform::Application application(argc, argv);
    const test::Desktop desktop;
    platform::setLanguage(platform::Language::catalan);
    return RUN_ALL_TESTS();
}
