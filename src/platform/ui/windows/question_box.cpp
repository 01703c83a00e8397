#include "platform/ui/windows/question_box.h"

#include "platform/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/band.h"
#include "platform/ui/windows/dialog_keys.h"
#include "platform/ui/windows/placement.h"
#include "platform/ui/windows/window.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDialog>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScreen>
#include <QScrollArea>

namespace platform {

namespace {

constexpr int usualWidth = 420;
constexpr int edge = 16;

QString captionOf(Answer answer, const QStringList& own)
{
    switch (answer) {
    case Answer::ok:
        return text::acceptar;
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

/// The opener's title above the question's own.
Band* bandOf(const QWidget* opener, const Question& question)
{
    const auto* window = dynamic_cast<const Window*>(opener);
    QStringList titles = {window ? window->title() : QString(), question.title.trimmed()};
    titles.removeAll({});
    titles.removeDuplicates();
    auto* band = new Band;
    band->setTitle(titles.value(0, QApplication::applicationName()), titles.value(1));
    return band;
}

class QuestionBox : public QDialog {
public:
    QuestionBox(
        QWidget* opener, const Question& question, const std::optional<QString>& proposed, std::optional<int> longest)
        : QDialog(opener)
        , answer_(question.answers.back())
    {
        setObjectName("question");
        setWindowTitle(QApplication::applicationName());
        auto* content = new QVBoxLayout;
        content->setContentsMargins(edge, 20, edge, edge);
        content->setSpacing(edge);
        auto* whole = new QVBoxLayout(this);
        whole->setContentsMargins({});
        whole->setSpacing(0);
        whole->addWidget(bandOf(opener, question));
        whole->addLayout(content, 1);

        content->addWidget(words(question.shown.isEmpty() ? QString(question.text) : question.shown), 1);
        if (proposed)
            content->addWidget(entry_ = named(new QLineEdit(*proposed), "answer"));
        addAnswers(content, question);
        if (entry_) {
            entry_->setMaxLength(longest.value_or(entry_->maxLength()));
            entry_->selectAll();
            entry_->setFocus();
        }
        if (question.needsChoice) {
            setFocusPolicy(Qt::StrongFocus);
            setFocus();
        }
        ensurePolished();
        const int width = std::max(usualWidth, whole->totalMinimumSize().width());
        setFixedSize(width, whole->hasHeightForWidth() ? whole->totalHeightForWidth(width) : sizeHint().height());
    }

    BoxReply reply() const { return {answer_, entry_ ? entry_->text() : QString()}; }

protected:
    /// After a slip to the Tab key the text goes on where it was.
    void keyPressEvent(QKeyEvent* event) override
    {
        if (hasFocus() && isSideways(*event))
            return goToAnswer(event->key());
        if (!entry_ || focusWidget() == entry_ || event->text().isEmpty() || !event->text()[0].isPrint())
            return QDialog::keyPressEvent(event);
        entry_->setFocus();
        QCoreApplication::sendEvent(entry_, event);
    }

    /// The answers stand side by side, and arrows stay among them. Whoever types Down and Enter expects a list, and
    /// must not come to "Yes" with it.
    bool eventFilter(QObject* button, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress)
            return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        if (isEnter(key))
            static_cast<QPushButton*>(button)->click();
        if (isSideways(key))
            goToAnswer(key.key());
        return isEnter(key) || isSideways(key) || key.key() == Qt::Key_Up || key.key() == Qt::Key_Down;
    }

private:
    static bool isSideways(const QKeyEvent& key) { return key.key() == Qt::Key_Left || key.key() == Qt::Key_Right; }

    /// The one beside. Where none has been gone to, Left goes to the first one and Right to the last, as they stand.
    void goToAnswer(int arrow)
    {
        const bool toTheRight = arrow == Qt::Key_Right;
        const qsizetype last = buttons_.size() - 1, now = buttons_.indexOf(focusWidget());
        const qsizetype next = now < 0 ? (toTheRight ? last : 0) : now + (toTheRight ? 1 : -1);
        buttons_[std::clamp<qsizetype>(next, 0, last)]->setFocus(Qt::TabFocusReason);
    }

    /// A long list scrolls, so that the answers stay on the screen.
    QWidget* words(const QString& text)
    {
        auto* label = as("question", named(new Label(text, this), "questionText"));
        label->setWordWrap(true);
        label->ensurePolished();
        const int room = screen()->availableSize().height() * 3 / 5;
        if (label->heightForWidth(usualWidth - 2 * edge) <= room)
            return label;
        auto* area = new QScrollArea;
        area->setWidget(label);
        area->setWidgetResizable(true);
        area->setFrameShape(QFrame::NoFrame);
        area->setMinimumSize(usualWidth * 3 / 2, room);
        return area;
    }

    /// At the right the answer that leaves and the one that accepts, equally wide; others at the left.
    void addAnswers(QBoxLayout* content, const Question& question)
    {
        auto* row = new QHBoxLayout;
        row->setSpacing(8);
        content->addLayout(row);
        const std::vector<Answer>& answers = question.answers;
        const auto add = [&](Answer answer, const char* role) {
            auto* button = as(role, new Button(captionOf(answer, question.captions)));
            row->addWidget(button);
            buttons_.append(button);
            button->installEventFilter(this);
            connect(button, &QPushButton::clicked, this, [this, answer] {
                answer_ = answer;
                accept();
            });
            button->setAutoDefault(!question.needsChoice);
            if (!question.needsChoice && answer == question.preset.value_or(answers.back())) {
                button->setDefault(true);
                button->setFocus();
            }
            return button;
        };
        for (size_t other = 1; other + 1 < answers.size(); ++other)
            add(answers[other], "quiet");
        row->addStretch(1);
        QPushButton* leaves = answers.size() > 1 ? add(answers.back(), "quiet") : nullptr;
        QPushButton* accepts = add(answers.front(), question.destroys ? "danger" : "main");
        makeEquallyWide(leaves ? leaves : accepts, accepts);
    }

    Answer answer_;
    QLineEdit* entry_ = nullptr;
    QList<QWidget*> buttons_; ///< from the left
};

}

BoxReply showQuestionBox(
    QWidget* opener, const Question& question, const std::optional<QString>& proposed, std::optional<int> longest)
{
    const QPointer<QWidget> window = opener ? opener->window() : nullptr;
    const QPointer<QWidget> front = windowInFront();
    // Not on the stack: it is deleted with its opener, should that go first.
    const QPointer<QuestionBox> box = new QuestionBox(window, question, proposed, longest);
    centreOverOpener(*box);
    takeKeysFromTheStart(*box);
    box->exec();
    const BoxReply reply = box ? box->reply() : BoxReply{question.answers.back(), {}};
    delete box;
    // A panel beside the opener that had the keys gets them back, and so does a question that is still open beneath.
    const bool isBeside = front && front->windowType() == Qt::Tool && front->parentWidget() == window;
    const bool isOpen = front && front == QApplication::activeModalWidget();
    returnFocusTo((isBeside && front->isVisible()) || isOpen ? front : window);
    return reply;
}

}
