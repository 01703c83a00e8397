#include "platform/ui/operator.h"

#include "platform/paths.h"
#include "platform/ui/placement.h"
#include "platform/ui/question_box.h"

#include <QFileDialog>

namespace platform {

namespace {

Operator* seated = nullptr;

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
    return showQuestionBox(window, question).answer;
}

std::optional<QString> Operator::enter(QWidget* window, const TextQuestion& question)
{
    const BoxReply reply = showQuestionBox(window,
        {question.text, question.shown, question.title, {Answer::ok, Answer::cancel}, Answer::ok}, question.preset);
    return reply.answer == Answer::ok ? std::optional(reply.typed) : std::nullopt;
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
    returnFocusTo(window);
    return chosen.isEmpty() ? std::nullopt : std::optional(chosen);
}

void Operator::read(QWidget* window, const QString& message)
{
    showQuestionBox(window, {.text = {0, u"", u""}, .shown = message, .answers = {Answer::ok}});
}

bool confirms(QWidget* window, const Text& question, const QString& title, const QString& shown)
{
    return agrees(window, {question, shown, title, {Answer::ok, Answer::cancel}});
}

bool confirmsLoss(QWidget* window, const Text& question, const QString& title, const QString& shown)
{
    return agrees(window,
        {.text = question, .shown = shown, .title = title, .answers = {Answer::ok, Answer::cancel}, .destroys = true});
}

}
