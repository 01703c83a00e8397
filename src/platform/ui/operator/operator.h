#pragma once
#include "platform/text/text.h"

#include <QStringList>

#include <optional>
#include <vector>

class QWidget;

/// Everything that waits for an answer of the person at the computer goes through here, so
/// that a test can answer beforehand and a box that nobody expected fails it.
namespace platform {

enum class Answer { ok, cancel, yes, no, first, second, third };

struct Question {
    Text text; ///< also names the question for tests
    QString shown = {}; ///< the text with its values; the bare text when empty
    QString title = {};
    std::vector<Answer> answers = {Answer::yes, Answer::no};
    /// What Enter gives. For questions that can destroy something leave it: the last one.
    std::optional<Answer> preset = {};
    /// Captions of first, second and third, where yes and no would not say enough.
    QStringList captions = {};
    bool destroys = false; ///< the first answer does, and is drawn so
    /// Each answer changes something else, so Enter gives none before one has been gone to.
    bool needsChoice = false;
};

struct TextQuestion {
    Text text;
    QString preset = {};
    QString title = {};
    QString shown = {}; ///< the text with its values; the bare text when empty
    std::optional<int> longest = {}; ///< letters that the box takes
};

struct FileQuestion {
    Text text; ///< what the file is for
    QString folder = {}; ///< where to begin, a path as files hold them
    QString filter = {}; ///< "Excel (*.xlsx);;Text (*.txt)"
    QString name = {}; ///< proposed for the file
    bool toWrite = false;
    bool isFolder = false;
    QString shown = {}; ///< the text with its values; the bare text when empty
};

class Operator {
public:
    virtual ~Operator() = default;
    virtual Answer answer(QWidget* window, const Question& question);
    virtual std::optional<QString> enter(QWidget* window, const TextQuestion& question);
    /// The real path of the file.
    virtual std::optional<QString> choose(QWidget* window, const FileQuestion& question);
    virtual void read(QWidget* window, const QString& message);
};

/// The real one unless a test sits at the computer.
Operator& theOperator();
void seat(Operator* other);

inline Answer ask(QWidget* window, const Question& question)
{
    return theOperator().answer(window, question);
}
inline bool agrees(QWidget* window, const Question& question)
{
    const Answer answer = ask(window, question);
    return answer == Answer::yes || answer == Answer::ok;
}
/// The question before a step that is not easily undone: "Acceptar" goes on, Enter and Esc cancel. `shown` is
/// the text with its values, where it has any.
bool confirms(QWidget* window, const Text& question, const QString& title = {}, const QString& shown = {});
/// The same before something is deleted or written over.
bool confirmsLoss(QWidget* window, const Text& question, const QString& title = {}, const QString& shown = {});

inline std::optional<QString> askForText(QWidget* window, const TextQuestion& question)
{
    return theOperator().enter(window, question);
}
/// Its path as it can be stored. A file to write gets the first ending of the filter when its name has none.
std::optional<QString> askForFile(QWidget* window, const FileQuestion& question);
/// Only for what must be read before going on; everything else is said in the window's line.
inline void tell(QWidget* window, const QString& message)
{
    theOperator().read(window, message);
}

}
