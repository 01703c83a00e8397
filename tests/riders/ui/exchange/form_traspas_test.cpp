#include "riders/ui/exchange/form_traspas.h"

#include "support/desk/hands.h"

#include <gtest/gtest.h>

namespace riders {

TEST(FormTraspasTest, HandsBackTheBibsToKeepUnlessLeft)
{
    platform::Window opener("FormProva");
    std::vector<DorsalsDelMaster> answers;
    const platform::Reply<DorsalsDelMaster> reply(&opener, [&](DorsalsDelMaster bibs) { answers.push_back(bibs); });
    for (const char* const button : {"Command1(0)", "Command1(1)"}) {
        FormTraspas window(reply, nullptr);
        test::show(window);
        test::click(window, "Option1(2)");
        test::click(window, button);
        EXPECT_FALSE(window.isVisible());
    }
    EXPECT_EQ(answers, std::vector{DorsalsDelMaster::tots});
}

}
