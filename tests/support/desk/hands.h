#pragma once
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

/// Real keys and clicks on the controls of a window, found by their object names.
namespace test {

/// Shows the window and waits until it is active. It is not deleted when it closes.
void show(QWidget& window);

/// The window of this name that another one opens, once it is active.
QWidget& opened(const QString& name);

QWidget* find(QWidget& window, const QString& name);

/// A name that does not exist fails the test and prints those that do.
template <class Control>
Control& control(QWidget& window, const QString& name)
{
    auto* found = qobject_cast<Control*>(find(window, name));
    if (!found)
        throw std::runtime_error("not of this kind: " + name.toStdString());
    return *found;
}

/// Puts the focus there and types; "\n" is Enter. What stood there is written over.
void type(QWidget& window, const QString& name, const QString& keys);
/// The same, wherever the focus is; `otherwise` takes the keys where there is none.
void typeOn(const QString& keys, QWidget* otherwise = nullptr);
/// To whatever has the focus, or to the window in front.
void press(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier);
/// Until the keyboard has repeated it three times, wherever the focus is by then.
void hold(Qt::Key key, const QString& text = {});
void click(QWidget& window, const QString& name);
/// Chooses an entry of the menus, or a tool, that is offered now.
void command(QWidget& window, const QString& name);
/// Opens a list and chooses the entry with this text, by keys.
void choose(QWidget& window, const QString& name, const QString& entry);

/// Lets the windows go on until `done()`, for work in the background; fails after ten seconds.
void waitUntil(const std::function<bool()>& done);

}
