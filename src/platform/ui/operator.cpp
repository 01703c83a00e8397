#include "platform/ui/operator.h"

#include "platform/paths.h"
#include "platform/ui/question_box.h"

#include <QFileDialog>
#include <QFileInfo>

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

namespace {

/// A name typed without its ending gets that of the name proposed, so that the file is found again.
QString fileToWrite(QWidget* window, const FileQuestion& question)
{
    QFileDialog dialog(window, question.text, realPath(question.folder), question.filter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix(QFileInfo(question.name).suffix());
    dialog.selectFile(question.name);
    return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

}

std::optional<QString> Operator::choose(QWidget* window, const FileQuestion& question)
{
    const QString folder = realPath(question.folder);
    const QString proposed = question.name.isEmpty() ? folder : folder + u'/' + question.name;
    QString chosen;
    if (question.isFolder)
        chosen = QFileDialog::getExistingDirectory(window, question.text, folder);
    else if (question.toWrite)
        chosen = fileToWrite(window, question);
    else
        chosen = QFileDialog::getOpenFileName(window, question.text, proposed, question.filter);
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
