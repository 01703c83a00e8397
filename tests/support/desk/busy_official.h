#pragma once
#include "platform/ui/operator/operator.h"
#include "support/desk/hands.h"

#include <QApplication>
#include <QTimer>

namespace test {

/// Works on under each question that is really shown, and then agrees.
class BusyOfficial : public platform::Operator {
public:
    /// One piece of work for each question.
    explicit BusyOfficial(std::vector<std::function<void()>> work)
        : work_(std::move(work))
    {
        platform::seat(this);
    }
    ~BusyOfficial() override { platform::seat(nullptr); }

    /// The questions so far.
    const QStringList& asked() const { return asked_; }

    platform::Answer answer(QWidget* window, const platform::Question& question) override
    {
        workUnder(question.shown.isEmpty() ? QString(question.text) : question.shown);
        return Operator::answer(window, question);
    }
    void read(QWidget* window, const QString& message) override
    {
        workUnder(message);
        Operator::read(window, message);
    }

private:
    void workUnder(const QString& question)
    {
        const size_t number = size_t(asked_.size());
        asked_.append(question);
        QTimer::singleShot(0, [this, number] {
            QWidget& box = *QApplication::activeModalWidget(); // another question may be open beneath it
            waitUntil([&] { return QApplication::activeWindow() == &box; });
            if (number < work_.size())
                work_[number]();
            EXPECT_TRUE(box.isVisible()) << asked_.last().toStdString();
            for (QPushButton* button : box.findChildren<QPushButton*>())
                if (button->property("role") == "main" || button->property("role") == "danger")
                    return button->click();
        });
    }

    std::vector<std::function<void()>> work_;
    QStringList asked_;
};

}
