#include "common/ui/loss_question.h"

#include "platform/ui/operator/operator.h"

namespace common {

bool LossQuestion::isAgreedTo(QWidget* window)
{
    const Loss now = loss_();
    const QStringList more = agreed_ ? now.beyond(*agreed_) : QStringList();
    const bool isKnown = agreed_ && more.isEmpty();
    const QString shown = more.isEmpty() ? now.question : MoreWouldGo(more).message() + "\n\n" + now.question;
    if (!isKnown && !now.question.isEmpty() && !platform::confirmsLoss(window, question_, title_, shown))
        return false;
    agreed_ = now;
    return true;
}

bool takesAway(
    QWidget* window, const platform::Database& database, LossQuestion question, const std::function<void()>& command)
{
    while (question.isAgreedTo(window)) {
        bool isChecked = false; // what else the command stores may follow from its first change
        const platform::CheckedChanges agreed(database, [&] {
            if (!isChecked)
                question.now().demandNoMoreThan(question.agreed());
            isChecked = true;
        });
        try {
            command();
            return true;
        } catch (const MoreWouldGo&) {
        }
    }
    return false;
}

}
