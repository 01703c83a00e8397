#include "common/ui/typed_ahead.h"
#include "platform/ui/windows/window.h"
#include "support/desk/hands.h"

#include <QLineEdit>

namespace common {

TEST(TypedAheadTest, RidersAreCollectedAsTheyWereTyped)
{
    const struct {
        const char* keys; ///< "´" is the key before its letter, "<" is Backspace
        QStringList entered;
        const char* begun;
        bool isOverList = false;
    } cases[] = {
        {"40\n41\n4", {"40", "41"}, "4"},
        {"Pere Sanz\n", {"Pere Sanz"}, ""},
        {"´Angel\nPu´<ig\n", {"Ángel", "Puig"}, ""},
        {"s\n", {}, ""},
        {"s\n", {"s"}, "", true},
    };
    platform::Window list("list");
    QLineEdit question, inList;
    list.body()->addWidget(&inList);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.keys);
        QLineEdit& box = each.isOverList ? inList : question;
        test::show(*box.window());
        QString begun;
        QStringList entered;
        const TypedAhead ahead(
            begun, [&](const QString& typed) { entered.append(typed); }, TypedAhead::Riders::byLicence);
        for (const QChar key : QString(each.keys))
            if (key == u'´')
                QTest::sendKeyEvent(QTest::Click, &box, Qt::Key_Dead_Acute, QString(), {});
            else if (key == u'<')
                test::press(Qt::Key_Backspace);
            else
                test::typeOn(key);
        EXPECT_EQ(entered, each.entered);
        EXPECT_EQ(begun, each.begun);
        EXPECT_EQ(box.text(), "");
    }
}

}
