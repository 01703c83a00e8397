#include "common/ui/typed_ahead.h"

#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/window.h"

#include <QCoreApplication>
#include <QHash>
#include <QKeyEvent>
#include <QLineEdit>

namespace common {

using namespace std::chrono_literals;

bool isFigure(const QKeyEvent& key)
{
    return key.text().size() == 1 && key.text()[0].isDigit();
}

BibUnderWay::BibUnderWay(const platform::Clock& clock)
    : KeysUnderWay(1500ms, clock)
{
}

EnterUnderWay::EnterUnderWay(const platform::Clock& clock)
    : KeysUnderWay(300ms, clock)
{
}

void KeysUnderWay::goOn()
{
    last_ = clock_->steady();
}

bool KeysUnderWay::isTyped() const
{
    return last_ && clock_->steady() - *last_ < longestPause_;
}

void RefusedJustNow::add(const QString& refused)
{
    refused_ = all() + QStringList(refused);
    soon_.goOn();
}

void RefusedJustNow::forget(const QString& beginning)
{
    refused_.removeIf([&](const QString& refused) { return refused.startsWith(beginning); });
}

namespace {

/// Only a box makes one letter of "´" and "o". Lists and questions get both keys.
QString accentOf(const QKeyEvent& key)
{
    static const QHash<int, QChar> accents
        = {{Qt::Key_Dead_Grave, u'\u0300'}, {Qt::Key_Dead_Acute, u'\u0301'}, {Qt::Key_Dead_Circumflex, u'\u0302'},
            {Qt::Key_Dead_Tilde, u'\u0303'}, {Qt::Key_Dead_Diaeresis, u'\u0308'}, {Qt::Key_Dead_Cedilla, u'\u0327'}};
    const auto accent = accents.constFind(key.key());
    return accent == accents.cend() ? QString() : QString(*accent);
}

}

TypedAhead::TypedAhead(
    QString& begun, std::function<void(const QString& typed)> entered, Riders riders, const platform::Clock& clock)
    : begun_(begun)
    , entered_(std::move(entered))
    , riders_(riders)
    , clock_(clock)
    , enter_(clock)
{
    QCoreApplication::instance()->installEventFilter(this);
}

void TypedAhead::endAtPause()
{
    untilPause_.emplace(clock_).goOn();
}

bool TypedAhead::eventFilter(QObject* receiver, QEvent* event)
{
    const bool scans = riders_ == Riders::byLicence;
    if (event->type() == QEvent::WindowActivate && scans)
        enter_.goOn();
    if (event->type() != QEvent::KeyPress || !receiver->isWidgetType())
        return false;
    if (leavesBoxes_ && qobject_cast<QLineEdit*>(receiver))
        return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    if (untilPause_ && begun_.isEmpty() && !untilPause_->isTyped())
        return false;
    if (const QString accent = accentOf(key); scans && !accent.isEmpty()) {
        accent_ = accent;
        return true;
    }
    // A name may have two words; else a space presses the button of a question.
    const bool isLetter
        = key.text().size() == 1 && key.text()[0].isPrint() && (begun_.size() > 1 || !key.text()[0].isSpace());
    if (isFigure(key) || (scans && isLetter)) {
        begun_ += (key.text() + std::exchange(accent_, {})).normalized(QString::NormalizationForm_C);
    } else if (key.key() == Qt::Key_Backspace) {
        if (std::exchange(accent_, {}).isEmpty())
            begun_.chop(1);
    } else if (platform::isEnter(key)) {
        accent_.clear();
        const bool isList = dynamic_cast<platform::Window*>(static_cast<QWidget*>(receiver)->window());
        if (begun_.size() == 1 && !begun_[0].isDigit() && !isList)
            begun_.clear(); // somebody who answers a question with "s" or "n"
        if (begun_.isEmpty())
            return enter_.isTyped();
        if (scans)
            enter_.goOn();
        entered_(std::exchange(begun_, {}));
    } else {
        return false;
    }
    if (untilPause_)
        untilPause_->goOn();
    return true;
}

}
