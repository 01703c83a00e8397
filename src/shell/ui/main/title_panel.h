#pragma once
#include "platform/ui/boxes/entry_box.h"

#include <QDate>
#include <QWidget>

#include <functional>
#include <optional>

class QCalendarWidget;
class QGroupBox;
class QLabel;
class QPushButton;

namespace shell {

struct TitleQuestion {
    QString title;
    QString explanation;
    int longest; ///< title that is stored whole
    QString preset = {};
    bool withDate = false;
    /// Does what the title is for. A Failure leaves the panel open, with the title in the box.
    std::function<void(const QString& title, QDate date)> accept;
};

/// Asks for the title of a race or series, and for the day of a new race.
class TitlePanel : public QWidget {
    Q_OBJECT

public:
    TitlePanel();
    void ask(TitleQuestion question);

Q_SIGNALS:
    void cancelled();
    /// What is wrong with the title; empty when nothing is.
    void refused(const QString& problem, QWidget* box);

private:
    void accept();
    /// To the button, but not without a title.
    void leadOn();
    void showDate();

    TitleQuestion question_;
    QGroupBox* sheet_;
    QLabel* explanation_;
    platform::EntryBox* titleBox_;
    QLabel* dateCaption_;
    QLabel* dateLabel_;
    QCalendarWidget* calendar_ = nullptr;
    QPushButton* continueButton_;
    QPushButton* cancelButton_;
};

}
