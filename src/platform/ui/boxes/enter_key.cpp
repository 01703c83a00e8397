#include "platform/ui/boxes/enter_key.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QWidget>

namespace platform {

namespace {

class DoubleClickFilter : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* box, QEvent* event) override
    {
        if (event->type() != QEvent::MouseButtonDblClick || !static_cast<QWidget*>(box)->isEnabled())
            return false;
        pressEnter(static_cast<QWidget*>(box));
        return true;
    }
};

}

bool isEnter(const QKeyEvent& key)
{
    return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

void pressEnter(QWidget* box)
{
    QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
    QCoreApplication::sendEvent(box, &enter);
}

void enterAtDoubleClick(QWidget* box)
{
    box->installEventFilter(new DoubleClickFilter(box));
}

}
