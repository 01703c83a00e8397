#include "road/ui/form_entrada.h"
#include "road/ui/form_entrada_class.h"
#include "platform/ui/application.h"
#include "support/clerk.h"
#include "support/hands.h"
#include "support/office.h"
namespace road {
class Look : public test::Office {};
TEST_F(Look, Shots)
{
    platform::setLanguage(platform::Language::spanish);
    static_cast<platform::Application*>(qApp)->dress("#FCFFC8");
    std::shared_ptr<common::Race> race = this->race(184, "Clàssica dels Ports");
    race->changeRecord([](common::RegistreCursa& r){ r.numGrups=4; for(int g=1;g<=4;++g) r.grup(g).categories="'ELITE','SUB23')";  r.clasMetesVolants="S"; r.clasMuntanya="S"; r.puntsMetesVolants="01410080604030201010101010101"; common::PassList l; l.passes={{"Ombradell",""},{"Puigdaura",""}}; r.metesVolants=l.text(common::PassList::Kind::plain); });
    FormEntrada window(race, {}, nullptr);
    window.resize(1280, 720);
    test::show(window);
    qApp->processEvents(); window.grab().save("/tmp/finish/e0.png");
    int bib = 4; QString time;
    for (int i = 0; i < 38; ++i) {
        test::type(window, "Text1(0)", QString::number(bib) + "\n");
        time = QString("0327%1").arg(20 + i);
        for (QChar c : time) QTest::keyClick(QApplication::focusWidget(), c.toLatin1());
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        bib += 3;
    }
    test::type(window, "Text1(0)", "5\n");
    qApp->processEvents(); window.grab().save("/tmp/finish/e1.png");
    test::press(Qt::Key_Escape);
    test::type(window, "Text1(0)", "777\n");
    qApp->processEvents(); window.grab().save("/tmp/finish/e2.png");
    test::click(window, "Toolbar1(11)");
    qApp->processEvents(); window.grab().save("/tmp/finish/e3.png");
    test::click(window, "Toolbar1(11)");
    window.findChild<QAction*>("Command12")->trigger(); QTest::qWait(50);
    qApp->processEvents();
    qApp->processEvents(); window.grab().save("/tmp/finish/e4.png");
    for (QWidget* w : window.findChildren<QWidget*>()) if (w->isVisible() && w->minimumSizeHint().width() > 200) printf("%s %s min %d\n", w->metaObject()->className(), qPrintable(w->objectName()), w->minimumSizeHint().width());
    printf("geometry %d %d\n", window.width(), window.height());
    printf("window %d, minimumWidth %d\n", window.minimumSizeHint().width(), window.minimumWidth());
    test::click(window, "Command13(2)");
    test::click(window, "Toolbar1(21)");
    auto& pass = test::opened("FormEntradaClass");
    test::type(pass, "Text1(1)", "12\n13\n");
    qApp->processEvents(); pass.grab().save("/tmp/finish/p1.png");
}
}
