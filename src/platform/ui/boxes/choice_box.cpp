#include "platform/ui/boxes/choice_box.h"

#include <QAbstractItemView>
#include <QKeyEvent>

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

void ChoiceBox::keyPressEvent(QKeyEvent* event)
{
    const QString typed = event->text();
    const bool letter = typed.size() == 1 && typed[0].isPrint();
    const bool arrow = event->key() == Qt::Key_Up || event->key() == Qt::Key_Down;
    if (!letter && !arrow)
        return event->ignore();
    showPopup();
    if (letter && typed != " ")
        view()->keyboardSearch(typed);
}

void ChoiceBox::wheelEvent(QWheelEvent* event)
{
    event->ignore();
}

}
