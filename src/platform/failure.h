#pragma once
#include <QString>
#include <exception>

namespace platform {

/// Something did not work, told in the words that the operator needs. Every handler is
/// connected with `on` (platform/ui), which shows it; nobody else needs to catch it.
class Failure : public std::exception {
public:
    explicit Failure(const QString& message)
        : message_(message)
        , bytes_(message.toUtf8())
    {
    }
    const QString& message() const { return message_; }
    const char* what() const noexcept override { return bytes_.constData(); }

private:
    QString message_;
    QByteArray bytes_;
};

}
