#include "support/desk/clerk.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace test {

Clerk::~Clerk()
{
    platform::seat(nullptr);
    for (const auto* list : {&answers_, &texts_, &files_})
        for (const Expected& left : *list)
            ADD_FAILURE() << "Nobody asked: " << left.question.toStdString();
    for (const QString& left : messages_)
        ADD_FAILURE() << "Nobody said: " << left.toStdString();
}

void Clerk::answers(const platform::Text& question, platform::Answer answer)
{
    answers_.append({question, {}, answer});
}

void Clerk::enters(const platform::Text& question, const QString& text)
{
    texts_.append({question, text});
}

void Clerk::chooses(const platform::Text& question, const QString& realPath)
{
    files_.append({question, realPath});
}

void Clerk::reads(const QString& part)
{
    messages_.append(part);
}

std::optional<Clerk::Expected> Clerk::expected(QList<Expected>& list, const QString& question, const char* what)
{
    const auto found
        = std::find_if(list.begin(), list.end(), [&](const Expected& e) { return e.question == question; });
    if (found == list.end()) {
        ADD_FAILURE() << "Unexpected " << what << ": " << question.toStdString();
        return {};
    }
    const Expected result = *found;
    list.erase(found);
    return result;
}

platform::Answer Clerk::answer(QWidget*, const platform::Question& question)
{
    const auto found = expected(answers_, question.text, "question");
    return found ? found->answer : question.answers.back();
}

std::optional<QString> Clerk::enter(QWidget*, const platform::TextQuestion& question)
{
    const auto found = expected(texts_, question.text, "question for a text");
    return found && !found->reply.isNull() ? std::optional(found->reply) : std::nullopt;
}

std::optional<QString> Clerk::choose(QWidget*, const platform::FileQuestion& question)
{
    const auto found = expected(files_, question.text, "question for a file");
    return found ? std::optional(found->reply) : std::nullopt;
}

void Clerk::read(QWidget*, const QString& message)
{
    const auto found
        = std::find_if(messages_.begin(), messages_.end(), [&](const QString& part) { return message.contains(part); });
    if (found == messages_.end())
        ADD_FAILURE() << "Unexpected message: " << message.toStdString();
    else
        messages_.erase(found);
}

}
