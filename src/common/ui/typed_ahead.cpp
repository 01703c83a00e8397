#include "common/ui/typed_ahead.h"

#include "platform/machine/clock.h"
#include "platform/ui/controls/enter_key.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace common {

bool isFigure(const QKeyEvent& key)
{
    return key.text().size() == 1 && key.text()[0].isDigit();
}

void BibUnderWay::goOn()
{
    last_ = platform::computerClock().steady();
}

bool BibUnderWay::isTyped() const
{
    constexpr std::chrono::milliseconds pauseBetweenBibs{1500};
    return last_ && platform::computerClock().steady() - *last_ < pauseBetweenBibs;
}

TypedAhead::TypedAhead(QString& digits, std::function<void(const QString& digits)> entered)
    : digits_(digits)
    , entered_(std::move(entered))
{
    QCoreApplication::instance()->installEventFilter(this);
}

bool TypedAhead::eventFilter(QObject* receiver, QEvent* event)
{
    if (event->type() != QEvent::KeyPress || !receiver->isWidgetType())
        return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    if (key.key() >= Qt::Key_0 && key.key() <= Qt::Key_9)
        digits_ += QChar(key.key());
    else if (key.key() == Qt::Key_Backspace)
        digits_.chop(1);
    else if (platform::isEnter(key) && !digits_.isEmpty())
        entered_(std::exchange(digits_, {}));
    else
        return false;
    return true;
}

}
