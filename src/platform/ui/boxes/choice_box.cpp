#include "platform/ui/boxes/choice_box.h"

#include "platform/ui/boxes/enter_key.h"

#include <QAbstractItemView>
#include <QCoreApplication>
#include <QKeyEvent>

#include <utility>

namespace platform {

ChoiceBox::ChoiceBox(const QString& name, const QStringList& choices)
{
    setObjectName(name);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(8);
    setChoices(choices);
}

void ChoiceBox::setChoices(const QStringList& choices)
{
    const QString before = text();
    clear();
    addItems(choices);
    setText(before);
}

void ChoiceBox::setText(const QString& text)
{
    // What is not offered stands where otherwise a hint would.
    setPlaceholderText(text);
    setCurrentIndex(findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive));
}

QString ChoiceBox::text() const
{
    return currentIndex() < 0 ? placeholderText() : currentText();
}

void ChoiceBox::showPopup()
{
    view()->installEventFilter(this);
    QComboBox::showPopup();
}

/// The open list would keep Tab, and all that is typed behind it. It would also close as soon as an Enter or Esc is
/// announced: the key itself would reach the window behind, or what has opened by then.
bool ChoiceBox::eventFilter(QObject* list, QEvent* event)
{
    const bool isAnnounced = event->type() == QEvent::ShortcutOverride;
    if ((!isAnnounced && event->type() != QEvent::KeyPress) || std::exchange(isClosing_, false))
        return QComboBox::eventFilter(list, event);
    const auto* key = static_cast<QKeyEvent*>(event);
    if (isEnter(*key) || key->key() == Qt::Key_Escape) {
        event->accept();
        if (isAnnounced)
            return true;
        isClosing_ = true;
        QKeyEvent announced(QEvent::ShortcutOverride, key->key(), key->modifiers());
        QCoreApplication::sendEvent(list, &announced);
        return true;
    }
    if (isAnnounced || (key->key() != Qt::Key_Tab && key->key() != Qt::Key_Backtab))
        return QComboBox::eventFilter(list, event);
    pressEnter(static_cast<QWidget*>(list));
    hidePopup(); // where no entry could be chosen
    if (hasFocus())
        QCoreApplication::sendEvent(this, event);
    return true;
}

void ChoiceBox::keyPressEvent(QKeyEvent* event)
{
    const QString typed = event->text();
    const bool letter = typed.size() == 1 && typed[0].isPrint();
    const bool arrow = event->key() == Qt::Key_Up || event->key() == Qt::Key_Down;
    if (!letter && !arrow)
        return event->ignore();
    if (letter && ignoresLetters_)
        return;
    showPopup();
    if (letter && typed != " ")
        view()->keyboardSearch(typed);
}

void ChoiceBox::wheelEvent(QWheelEvent* event)
{
    event->ignore();
}

}
