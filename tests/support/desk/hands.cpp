#include "support/desk/hands.h"

#include "platform/ui/windows/window.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QRadioButton>

#include <algorithm>

namespace test {

void show(QWidget& window)
{
    window.setAttribute(Qt::WA_DeleteOnClose, false);
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
}

QWidget& opened(const QString& name)
{
    // Some open only when the one before them is gone.
    QWidget* window = nullptr;
    waitUntil([&] {
        const auto all = QApplication::topLevelWidgets();
        const auto found = std::find_if(
            all.begin(), all.end(), [&](QWidget* each) { return each->isVisible() && each->objectName() == name; });
        window = found == all.end() ? nullptr : *found;
        return window != nullptr;
    });
    if (!window) {
        QStringList names;
        for (const QWidget* each : QApplication::topLevelWidgets())
            if (each->isVisible())
                names.append(each->objectName() + " \"" + each->windowTitle() + '"');
        throw std::runtime_error(
            "no open window " + name.toStdString() + "; there are: " + names.join(", ").toStdString());
    }
    window->activateWindow();
    // A window over an active one counts as active before it takes keys.
    waitUntil([window] { return QApplication::activeWindow() == window; });
    return *window;
}

QWidget* find(QWidget& window, const QString& name)
{
    if (auto* found = window.findChild<QWidget*>(name))
        return found;
    QStringList names;
    for (const QWidget* child : window.findChildren<QWidget*>())
        if (!child->objectName().isEmpty() && !child->objectName().startsWith("qt_"))
            names.append(child->objectName());
    names.sort();
    throw std::runtime_error("no control " + name.toStdString() + "; there are: " + names.join(' ').toStdString());
}

void type(QWidget& window, const QString& name, const QString& keys)
{
    QWidget* box = find(window, name);
    box->setFocus();
    if (auto* line = qobject_cast<QLineEdit*>(box))
        line->selectAll();
    typeOn(keys, box);
}

void typeOn(const QString& keys, QWidget* otherwise)
{
    for (const QChar key : keys) {
        QWidget* focus = QApplication::focusWidget() ? QApplication::focusWidget() : otherwise;
        if (!focus)
            throw std::runtime_error("nothing takes the keys");
        if (key == u'\n')
            QTest::keyClick(focus, Qt::Key_Return);
        else if (key.unicode() < 0x80)
            QTest::keyClick(focus, char(key.unicode()));
        else
            QTest::sendKeyEvent(QTest::Click, focus, Qt::Key_unknown, QString(key), Qt::NoModifier);
    }
}

void press(Qt::Key key, Qt::KeyboardModifiers modifiers)
{
    QWidget* focus = QApplication::focusWidget() ? QApplication::focusWidget() : QApplication::activeWindow();
    ASSERT_NE(focus, nullptr);
    QTest::keyClick(focus, key, modifiers);
}

void hold(Qt::Key key, const QString& text)
{
    static ulong moment = 0;
    moment += 10'000;
    for (const ulong milliseconds : {0, 500, 540, 580}) {
        const ulong stamp = moment + milliseconds;
        const bool isRepeated = milliseconds > 0;
        QWidget* focus = QApplication::focusWidget();
        ASSERT_NE(focus, nullptr);
        if (qt_sendShortcutOverrideEvent(focus, stamp, key, {}, text, isRepeated))
            continue;
        QKeyEvent press(QEvent::KeyPress, key, {}, text, isRepeated);
        press.setTimestamp(stamp);
        QSpontaneKeyEvent::setSpontaneous(&press); // as from the keyboard
        qApp->notify(focus, &press);
    }
}

void click(QWidget& window, const QString& name)
{
    // What has just appeared has its place only after that.
    QCoreApplication::processEvents();
    QWidget* control = find(window, name);
    // A box to tick takes clicks where it shows something: at its left.
    const bool ticks = qobject_cast<QCheckBox*>(control) || qobject_cast<QRadioButton*>(control);
    const QPoint place = ticks ? QPoint(control->height() / 2, control->height() / 2) : control->rect().center();
    QTest::mouseClick(control, Qt::LeftButton, {}, place);
}

void command(QWidget& window, const QString& name)
{
    if (auto* own = dynamic_cast<platform::Window*>(&window))
        own->commands().refresh(); // as when a menu opens
    auto* entry = window.findChild<QAction*>(name);
    if (!entry || !entry->isEnabled())
        throw std::runtime_error("not offered: " + name.toStdString());
    entry->trigger();
}

void choose(QWidget& window, const QString& name, const QString& entry)
{
    auto& box = control<QComboBox>(window, name);
    const int row = box.findText(entry);
    ASSERT_GE(row, 0) << name.toStdString() << " does not offer " << entry.toStdString();
    box.setFocus();
    QTest::keyClick(&box, Qt::Key_Down);
    box.view()->setCurrentIndex(box.model()->index(row, 0));
    QTest::keyClick(box.view(), Qt::Key_Return);
    // Without a desktop nobody gives the keys back when the list has closed.
    window.activateWindow();
}

void waitUntil(const std::function<bool()>& done)
{
    EXPECT_TRUE(QTest::qWaitFor(done, 30000));
}

}
