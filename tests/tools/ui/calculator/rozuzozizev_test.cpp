#include "tools/ui/calculator/rozuzozizev.h"

#include "support/desk/hands.h"
#include "support/office.h"
#include "tools/texts.h"

#include <QLineEdit>

namespace tools {

using namespace test;

using TimeCalculator = Office;

TEST_F(TimeCalculator, CalculatesFromTheKeyboardAlone)
{
    const struct {
        bool thousandths;
        const char* firstBox;
        const char* keys;
        const char* resultBox;
        const char* result;
    } cases[] = {
        {false, "Text1(1)", "004530\n30\n\n", "Text3", "39.56"},
        {false, "Text1(1)", "000000\n30\n\n", "Text3", ""},
        {false, "Text1(2)", "032540\n8\n\n", "Text6", "03:42:07"},
        {false, "Text1(2)", "040000\n101\n\n", "Text5", ""},
        {false, "Text1(3)", "004500\n013000\n\n", "Text7", "-00:45:00"},
        {false, "Text1(3)", "123\t\t\n", "Text7", "12:03:00"},
        {false, "Text1(5)", "990000\n020000\n\t\n", "Text8", "101:00:00"},
        {false, "Text1(5)", "3:27:41\n0:5:00\n\n", "Text8", "03:32:41"},
        {false, "Text1(5)", "3:27:4:1\n0:5:00\n\n", "Text8", "03:32:41"},
        {true, "Text1(5)", "3:27:4:500\n0:5:00:250\n\n", "Text8", "03:32:04:750"},
        {true, "Text1(2)", "032540500\n8\n\n", "Text5", "00:16:27"},
        {true, "Text1(2)", "032540500\n8\n\n", "Text6", "03:42:07:740"},
        {true, "Text1(3)", "0130002509004500\n500\n\n", "Text7", "00:44:59:750"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.keys);
        Rozuzozizev window(installation().folders());
        show(window);
        if (c.thousandths)
            click(window, "Check1");
        type(window, c.firstBox, c.keys);
        EXPECT_EQ(control<QLineEdit>(window, c.resultBox).text(), c.result);
    }
}

TEST_F(TimeCalculator, ARefusedTimeStaysToBeCorrected)
{
    Rozuzozizev window(installation().folders());
    show(window);
    click(window, "Check1");
    const QLineEdit& box = control<QLineEdit>(window, "Text1(3)");
    type(window, "Text1(3)", "120075000\n");
    EXPECT_EQ(window.said(), text::aboveFiftyNine);
    typeOn("\t\t\n");
    EXPECT_TRUE(box.hasFocus());
    EXPECT_EQ(control<QLineEdit>(window, "Text7").text(), "");

    typeOn("\b\b\b\b\b\b59001\n");
    EXPECT_EQ(box.text(), "12:00:59:001");
    EXPECT_EQ(window.said(), "");
    type(window, "Text1(3)", "");
    EXPECT_EQ(box.text(), "");
}

TEST_F(TimeCalculator, AResultGoesWhenItsTimesChange)
{
    Rozuzozizev window(installation().folders());
    show(window);
    type(window, "Text1(3)", "013000\n004500\n\n");
    const QLineEdit& result = control<QLineEdit>(window, "Text7");
    EXPECT_EQ(result.text(), "00:45:00");
    type(window, "Text1(4)", "009900\n");
    EXPECT_EQ(result.text(), "");
}

}
