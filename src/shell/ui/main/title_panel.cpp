#include "shell/ui/main/title_panel.h"

#include "common/texts.h"
#include "platform/failure.h"
#include "platform/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/window.h"
#include "printing/texts.h"
#include "shell/texts.h"

#include <QCalendarWidget>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

namespace shell {

using platform::as;
using platform::named;

namespace {

/// The date follows the month and year shown, and Enter behind a year that was typed stays here.
class RaceDay : public QCalendarWidget {
public:
    RaceDay()
    {
        platform::on(this, &QCalendarWidget::currentPageChanged, this, [this](int year, int month) {
            const QDate date = selectedDate();
            setSelectedDate(date.addMonths(12 * (year - date.year()) + month - date.month()));
        });
    }

protected:
    void keyPressEvent(QKeyEvent* key) override
    {
        if (platform::isEnter(*key))
            setFocus();
        else
            QCalendarWidget::keyPressEvent(key);
    }
};

}

TitlePanel::TitlePanel()
    : explanation_(as("quiet", named(new QLabel, "Label34")))
    , titleBox_(new platform::EntryBox("Text7", platform::EntryKind::text))
    , dateCaption_(new platform::Label(text::data))
    , dateLabel_(named(new QLabel, "Label35"))
    , continueButton_(as("main", named(new platform::Button(text::continuar), "Command27", 0)))
    , cancelButton_(named(new platform::Button(text::cancel), "Command27", 1))
{
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    QGridLayout* sheet = platform::Window::sheet(layout, {});
    sheet_ = qobject_cast<QGroupBox*>(sheet->parentWidget());
    layout->addStretch(1);

    explanation_->setWordWrap(true);
    sheet->addWidget(explanation_, 0, 0, 1, 3);
    sheet->addWidget(new platform::Label(text::raceTitle), 1, 0);
    sheet->addWidget(titleBox_, 1, 1, 1, 2);
    sheet->addWidget(dateCaption_, 2, 0);
    sheet->addWidget(dateLabel_, 2, 1);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch(1);
    buttons->addWidget(cancelButton_);
    buttons->addWidget(continueButton_);
    sheet->addLayout(buttons, 4, 0, 1, 3);
    sheet->setColumnStretch(2, 1);

    platform::on(titleBox_, &platform::EntryBox::textChanged, this, [this](const QString& title) {
        continueButton_->setEnabled(!title.trimmed().isEmpty());
        Q_EMIT refused({}, titleBox_);
    });
    platform::on(titleBox_, &platform::EntryBox::entered, this, [this] { leadOn(); });
    platform::on(continueButton_, &QPushButton::clicked, this, [this] { accept(); });
    platform::on(cancelButton_, &QPushButton::clicked, this, [this] { Q_EMIT cancelled(); });
}

void TitlePanel::ask(TitleQuestion question)
{
    question_ = std::move(question);
    sheet_->setTitle(question_.title);
    explanation_->setText(question_.explanation);
    if (question_.withDate && !calendar_) {
        calendar_ = named(new RaceDay, "MonthView2");
        calendar_->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
        calendar_->setMinimumSize(300, 230);
        qobject_cast<QGridLayout*>(sheet_->layout())->addWidget(calendar_, 3, 1, 1, 2, Qt::AlignLeft);
        setTabOrder(titleBox_, calendar_);
        platform::on(calendar_, &QCalendarWidget::selectionChanged, this, [this] { showDate(); });
        platform::on(calendar_, &QCalendarWidget::activated, this, [this] { leadOn(); });
    }
    for (QWidget* widget : std::initializer_list<QWidget*>{dateCaption_, dateLabel_, calendar_})
        if (widget)
            widget->setVisible(question_.withDate);
    if (calendar_) {
        calendar_->setSelectedDate(QDate::currentDate());
        showDate();
    }
    titleBox_->setMaxLength(question_.longest);
    titleBox_->setText(question_.preset);
    titleBox_->selectAll();
    titleBox_->setFocus();
    continueButton_->setEnabled(!question_.preset.trimmed().isEmpty());
}

void TitlePanel::showDate()
{
    dateLabel_->setText(calendar_->selectedDate().toString("dd/MM/yyyy"));
}

void TitlePanel::leadOn()
{
    QWidget* next = titleBox_;
    if (continueButton_->isEnabled())
        next = continueButton_;
    next->setFocus();
}

void TitlePanel::accept()
{
    try {
        question_.accept(titleBox_->text(), question_.withDate ? calendar_->selectedDate() : QDate());
    } catch (const platform::Failure& failure) {
        Q_EMIT refused(failure.message(), titleBox_);
        titleBox_->setFocus();
    }
}

}
