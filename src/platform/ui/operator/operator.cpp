#include "platform/ui/operator/operator.h"

#include "platform/files/own_files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"
#include "platform/ui/operator/file_dialog.h"
#include "platform/ui/windows/placement.h"
#include "platform/ui/windows/question_box.h"

#include <QRegularExpression>

namespace platform {

namespace {

Operator* seated = nullptr;

/// The first ending of a filter such as "Text (*.txt);;Text (*.rtf)", for a name without any. That of "Copa 1.2" is
/// none.
QString missingEnding(const QString& name, const QString& filter)
{
    static const QRegularExpression ending("\\.[A-Za-z]\\w{1,4}$"), first("\\*(\\.\\w+)");
    return ending.match(name).hasMatch() ? QString() : first.match(filter).captured(1);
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
    return showQuestionBox(window, question).answer;
}

std::optional<QString> Operator::enter(QWidget* window, const TextQuestion& question)
{
    const BoxReply reply = showQuestionBox(window,
        {question.text, question.shown, question.title, {Answer::ok, Answer::cancel}, Answer::ok}, question.preset,
        question.longest);
    return reply.answer == Answer::ok ? std::optional(reply.typed) : std::nullopt;
}

std::optional<QString> Operator::choose(QWidget* window, const FileQuestion& question)
{
    const auto chosen = showFileDialog(window, question);
    returnFocusTo(window);
    return chosen;
}

std::optional<QString> askForFile(QWidget* window, const FileQuestion& question)
{
    const auto chosen = theOperator().choose(window, question);
    if (!chosen)
        return {};
    const QString ending = question.toWrite ? missingEnding(*chosen, question.filter) : QString();
    const QString whole = storedPath(*chosen + ending);
    // The dialog has asked only about the name without the ending.
    if (!ending.isEmpty() && exists(whole)
        && !confirmsLoss(window, text::replacesFile, {}, text::replacesFile.with(nameOf(whole))))
        return {};
    if (question.toWrite)
        leaveToOperator(whole);
    return whole;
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
