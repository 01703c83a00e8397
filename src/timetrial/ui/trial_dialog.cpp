#include "timetrial/ui/trial_dialog.h"

#include "common/ui/loss_question.h"
#include "platform/failure.h"
#include "platform/text/captions.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/operator/operator.h"
#include "timetrial/texts.h"
#include "timetrial/under_way.h"

#include <QGridLayout>

#include <algorithm>

namespace timetrial {

using common::TimeBox;
using platform::as;
using platform::Command;

namespace {

constexpr int boxWidth = 120;

}

TrialDialog::TrialDialog(const QString& name, const QString& title, Trial& trial, QWidget* opener)
    : Window(name, opener)
    , trial_(trial)
    , form_(sheet(body(), {}, 1))
{
    setTitle(title, trial.race().record().titolCursa);
    form_->setHorizontalSpacing(16);
    form_->setColumnStretch(1, 1);
    setMinimumWidth(520);
}

void TrialDialog::place(const QString& caption, QWidget* control)
{
    if (caption.isEmpty()) {
        form_->addWidget(control, rows_++, 0, 1, 2);
        return;
    }
    form_->addWidget(as("caption", new QLabel(platform::caption(caption))), rows_, 0);
    form_->addWidget(control, rows_++, 1, Qt::AlignLeft);
}

QLabel* TrialDialog::addValue(const QString& caption, const QString& name, const QString& value)
{
    return addRow(caption, as("heading", platform::named(new QLabel(value), name)));
}

TimeBox* TrialDialog::addTime(
    const QString& caption, const QString& name, Precision precision, std::optional<RaceTime> time)
{
    TimeBox* box = addRow(caption, new TimeBox(name, precision));
    box->setFixedWidth(boxWidth);
    box->setTime(time);
    return box;
}

platform::NumberBox* TrialDialog::addCount(const QString& caption, const QString& name, int count)
{
    constexpr int highest = 9999;
    auto* box = addRow(caption, new platform::NumberBox(name, platform::NumberBox::Kind::whole, highest));
    box->setFixedWidth(boxWidth);
    box->setNumber(count);
    return box;
}

void TrialDialog::addAdvice(const QString& words)
{
    addWide(as("caption", new platform::Label(words)))->setWordWrap(true);
}

void TrialDialog::addLeave(const QString& name, const QString& caption)
{
    addButton(Command(name, caption, [this] { close(); }));
}

QPushButton* TrialDialog::addAccept(const QString& name, const QString& caption, std::function<void()> work, Role role)
{
    const auto workAndClose = [this, work = std::move(work)] {
        work();
        close();
    };
    return addButton(Command(name, caption, workAndClose), role);
}

std::optional<SeenStarts> TrialDialog::mayReplaceStarts()
{
    using platform::Answer;
    const auto wasSeen = [this](const Row& starter) { return starter->hasStarted(trial_.serieActual()); };
    if (const auto seen = std::ranges::count_if(trial_.startList(), wasSeen); seen > 0) {
        const Answer answer = platform::ask(this,
            {.text = text::startsWereSeen,
                .shown = text::startsWereSeen.with(int(seen)),
                .title = title(),
                .answers = {Answer::first, Answer::second, Answer::cancel},
                .captions = {text::keepSeenStarts, text::replaceSeenStarts}});
        if (answer == Answer::cancel)
            return {};
        return answer == Answer::first ? SeenStarts::stay : SeenStarts::replaced;
    }
    const bool may = isUnderWay(trial_)
        ? platform::confirmsLoss(this, text::startsWillBeReplaced, title())
        : areStartsAtIntervals(trial_) || platform::confirmsLoss(this, text::startsByHandWillGo, title());
    return may ? std::optional(SeenStarts::stay) : std::nullopt;
}

bool TrialDialog::takesAway(const platform::Text& question, const platform::Text& title,
    const std::function<Losers()>& losers, const std::function<void()>& command)
{
    const auto loss = [&] {
        trial_.refresh(); // another computer may have timed somebody
        const Losers riders = losers();
        if (!riders)
            return common::Loss();
        const QString lost = riders->isEmpty() ? QString() : "\n\n" + text::resultsWillBeLost.with(int(riders->size()));
        return common::Loss{question.trimmed() + lost, *riders};
    };
    return common::takesAway(this, trial_.race().database(), {question, title, loss}, command);
}

std::optional<RaceTime> TrialDialog::timeIn(TimeBox* box)
{
    try {
        return wholeTimeIn(*box);
    } catch (const platform::Failure&) {
        box->setFocus();
        box->selectAll();
        throw;
    }
}

TimeBox::Precision precisionOf(const Trial& trial)
{
    return trial.keepsThousandths() ? TimeBox::Precision::thousandths : TimeBox::Precision::hundredths;
}

std::optional<RaceTime> wholeTimeIn(const TimeBox& box)
{
    if (box.text().isEmpty())
        return {};
    if (!box.time() || box.text().size() < box.form().size())
        throw platform::Failure(text::timeIsIncomplete.with(box.form()));
    return box.time();
}

}
