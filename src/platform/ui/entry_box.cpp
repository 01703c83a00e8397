#include "platform/ui/entry_box.h"

#include "platform/ui/window.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>

namespace platform {

EntryBox::EntryBox(const QString& name, EntryKind kind, int width)
    : kind_(kind)
{
    setObjectName(name);
    if (width > 0)
        setMaxLength(width);
}

void EntryBox::setLimits(double minimum, double maximum)
{
    minimum_ = minimum;
    maximum_ = maximum;
}

QString EntryBox::fault() const
{
    return faultOfEntry(text(), kind_, minimum_, maximum_);
}

void EntryBox::takeFiltered(const QString& typed)
{
    for (const QChar sign : typed) {
        QString rest = text();
        rest.remove(selectionStart() < 0 ? rest.size() : selectionStart(), selectedText().size());
        if (const auto taken = comprovaTecla(sign, kind_, rest))
            insert(*taken);
    }
}

void EntryBox::keyPressEvent(QKeyEvent* event)
{
    auto* window = dynamic_cast<Window*>(this->window());
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        if (const QString problem = fault(); !problem.isEmpty()) {
            if (window)
                window->say(problem, this);
            selectAll();
            return;
        }
        if (window)
            window->say({});
        Q_EMIT entered();
        // Whoever listened may have moved the focus on; otherwise the window does.
        if (hasFocus())
            event->ignore();
        return;
    }
    if (event->matches(QKeySequence::Paste)) {
        takeFiltered(QApplication::clipboard()->text());
        return;
    }
    const QString typed = event->text();
    const bool command = event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    if (!command && !isReadOnly() && typed.size() == 1 && typed[0].isPrint()) {
        takeFiltered(typed);
        return;
    }
    QLineEdit::keyPressEvent(event);
}

}
