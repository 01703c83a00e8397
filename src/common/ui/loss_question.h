#pragma once
#include "common/values/loss.h"
#include "platform/tables/database.h"
#include "platform/text/text.h"

#include <functional>
#include <optional>

class QWidget;

namespace common {

/// The question before something goes. Other computers go on under it, so whoever takes it away compares with what was
/// `agreed()`, and asks again when there is more by then.
class LossQuestion {
public:
    /// `agreed` when another question has named it already.
    LossQuestion(const platform::Text& question, const QString& title, std::function<Loss()> loss,
        std::optional<Loss> agreed = {})
        : question_(question)
        , title_(title)
        , loss_(std::move(loss))
        , agreed_(std::move(agreed))
    {
    }

    /// Asks unless the official has read all that would go now, and begins with what has come since.
    bool isAgreedTo(QWidget* window);
    const Loss& agreed() const { return *agreed_; }
    Loss now() const { return loss_(); }

private:
    platform::Text question_;
    QString title_;
    std::function<Loss()> loss_;
    std::optional<Loss> agreed_;
};

/// Runs `command` when the official agrees. It changes nothing in the database as long as more would go than he has
/// read. False when he does not agree.
bool takesAway(
    QWidget* window, const platform::Database& database, LossQuestion question, const std::function<void()>& command);

}
