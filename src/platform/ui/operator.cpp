#include "platform/ui/operator.h"

#include "platform/paths.h"
#include "platform/texts.h"

#include <QFileDialog>
#include <QInputDialog>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>

namespace platform {

namespace {

Operator* seated = nullptr;

QString caption(Answer answer, const QStringList& own)
{
    switch (answer) {
    case Answer::ok:
        return text::accept;
    case Answer::cancel:
        return text::cancel;
    case Answer::yes:
        return text::yes;
    case Answer::no:
        return text::no;
    default:
        return own.value(int(answer) - int(Answer::first));
    }
}

/// Shows the box. Whoever closes it goes on typing where he was, also where no window manager
/// sees to that.
void show(QDialog& box, QWidget* window)
{
    const QPointer<QWidget> opener(window);
    box.exec();
    if (opener)
        opener->window()->activateWindow();
}

QString titleOf(QWidget* window, const QString& title)
{
    return title.isEmpty() && window ? window->window()->windowTitle() : title;
}

}

Operator& theOperator()
{
    static Operator person;
    return seated ? *seated : person;
}

void seat(Operator* other)
{
    seated = other;
}

Answer Operator::answer(QWidget* window, const Question& question)
{
    QMessageBox box(QMessageBox::Question, titleOf(window, question.title),
        question.shown.isEmpty() ? QString(question.text) : question.shown, QMessageBox::NoButton, window);
    box.setTextFormat(Qt::PlainText);
    std::vector<QPushButton*> buttons;
    const Answer preset = question.preset.value_or(question.answers.back());
    for (const Answer answer : question.answers) {
        // The roles keep the order of the list on every platform.
        buttons.push_back(box.addButton(caption(answer, question.captions), QMessageBox::ActionRole));
        if (answer == preset)
            box.setDefaultButton(buttons.back());
    }
    box.setEscapeButton(buttons.back());
    show(box, window);
    for (size_t i = 0; i < buttons.size(); ++i)
        if (box.clickedButton() == buttons[i])
            return question.answers[i];
    return question.answers.back();
}

std::optional<QString> Operator::enter(QWidget* window, const TextQuestion& question)
{
    QInputDialog dialog(window);
    dialog.setWindowTitle(titleOf(window, question.title));
    dialog.setLabelText(question.shown.isEmpty() ? QString(question.text) : question.shown);
    dialog.setTextValue(question.preset);
    dialog.setOkButtonText(text::accept);
    dialog.setCancelButtonText(text::cancel);
    show(dialog, window);
    if (dialog.result() != QDialog::Accepted)
        return {};
    return dialog.textValue();
}

std::optional<QString> Operator::choose(QWidget* window, const FileQuestion& question)
{
    const QString folder = realPath(question.folder);
    const QString proposed = question.name.isEmpty() ? folder : folder + u'/' + question.name;
    QString chosen;
    if (question.isFolder)
        chosen = QFileDialog::getExistingDirectory(window, question.text, folder);
    else if (question.toWrite)
        chosen = QFileDialog::getSaveFileName(window, question.text, proposed, question.filter);
    else
        chosen = QFileDialog::getOpenFileName(window, question.text, proposed, question.filter);
    return chosen.isEmpty() ? std::nullopt : std::optional(chosen);
}

void Operator::read(QWidget* window, const QString& message)
{
    QMessageBox box(QMessageBox::Information, titleOf(window, {}), message, QMessageBox::NoButton, window);
    box.setTextFormat(Qt::PlainText);
    box.addButton(text::accept, QMessageBox::AcceptRole);
    show(box, window);
}

}
