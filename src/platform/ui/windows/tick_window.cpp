#include "platform/ui/windows/tick_window.h"

#include "platform/texts.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace platform {

TickWindow::TickWindow(const QString& name, QWidget* opener, TickGrid* list)
    : Window(name, opener)
    , aboveList_(new QHBoxLayout)
    , question_(named(new QLabel, "Label4"))
    , about_(as("quiet", named(new QLabel, "labelTitol")))
    , list_(list)
{
    for (QLabel* label : {question_, about_})
        label->setWordWrap(true);
    aboveList_->addWidget(question_, 1);
    body()->addLayout(aboveList_);
    body()->addWidget(about_);
    body()->addWidget(list_, 1);
    addButton("BotoCancelar", text::cancelar, Role::quiet, [this] { close(); });
    accept_ = addButton("BotoAceptar", text::acceptar, Role::main, [this] { accept(); });
    on(list_, &TickGrid::ticksChanged, this, [this] { accept_->setEnabled(isAnswered()); });
    on(list_, &TickGrid::entered, this, [this] { accept(); });
    accept_->setEnabled(false);
    list_->setFocus();
    resize(560, 560);
}

void TickWindow::ask(const QString& question, const QString& about)
{
    question_->setText(question.trimmed());
    about_->setText(about);
    about_->setVisible(!about.isEmpty());
}

void TickWindow::addAboveList(QWidget* command)
{
    aboveList_->addWidget(command);
}

void TickWindow::allowNone()
{
    mayBeNone_ = true;
    accept_->setEnabled(true);
}

void TickWindow::accept()
{
    if (!isAnswered())
        return;
    close();
    accepted();
}

}
