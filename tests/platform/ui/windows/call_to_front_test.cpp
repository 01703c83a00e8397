#include "platform/ui/windows/call_to_front.h"

#include "support/desk/hands.h"

#include <QApplication>
#include <QWidget>

#include <future>

#include <gtest/gtest.h>

namespace platform {

TEST(CallToFront, ReachesTheProgramOfThatInstallation)
{
    QWidget window;
    window.showMinimized();
    comeToFrontWhenCalled("C:\\Brunvel");
    EXPECT_FALSE(callToFront("D:\\Brunvel"));

    auto call = std::async(std::launch::async, [] { return callToFront("C:\\Brunvel"); });
    test::waitUntil([&] { return call.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    EXPECT_TRUE(call.get());
    EXPECT_FALSE(window.isMinimized());
    EXPECT_EQ(QApplication::activeWindow(), &window);
}

}
