#pragma once
#include "platform/ui/operator/operator.h"

#include <QList>

namespace test {

/// Sits at the computer during a test and gives the answers it was told beforehand, by the
/// question's text. A box that nobody expected fails the test at once; so does an answer
/// that nobody asked for.
class Clerk : public platform::Operator {
public:
    Clerk() { platform::seat(this); }
    ~Clerk() override;

    void answers(const platform::Text& question, platform::Answer answer);
    /// A null text is Esc.
    void enters(const platform::Text& question, const QString& text);
    void chooses(const platform::Text& question, const QString& realPath);
    /// A message that holds this text will be shown.
    void reads(const QString& part);

    platform::Answer answer(QWidget* window, const platform::Question& question) override;
    std::optional<QString> enter(QWidget* window, const platform::TextQuestion& question) override;
    std::optional<QString> choose(QWidget* window, const platform::FileQuestion& question) override;
    void read(QWidget* window, const QString& message) override;

private:
    struct Expected {
        QString question;
        QString reply;
        platform::Answer answer = platform::Answer::cancel;
    };
    std::optional<Expected> expected(QList<Expected>& list, const QString& question, const char* what);

    QList<Expected> answers_;
    QList<Expected> texts_;
    QList<Expected> files_;
    QStringList messages_;
};

}
