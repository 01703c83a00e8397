#include "platform/ui/controls/double_click.h"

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
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        QCoreApplication::sendEvent(box, &enter);
        return true;
    }
};

}

void enterAtDoubleClick(QWidget* box)
{
    box->installEventFilter(new DoubleClickFilter(box));
}

}
