#pragma once
#include "common/race/job.h"
#include "common/race/unfinished_work.h"
#include "mtb/classification/classification.h"
#include "mtb/classification/doubts.h"
#include "mtb/passes/typed_bibs.h"
#include "platform/ui/operator/operator.h"
#include "platform/ui/windows/window.h"

#include <QElapsedTimer>

namespace mtb {

/// What the panels and commands of the lap console share: its window, the model of the race, and the few steps that
/// several of them take.
class Desk : public QObject {
    Q_OBJECT

public:
    Desk(platform::Window& console, std::shared_ptr<common::Race> timedEvent, const platform::Clock& clock);

    platform::Window& window;
    const std::shared_ptr<common::Race> event;
    common::UnfinishedWork untilLeft{*event, common::Job::lapTiming};
    LapRace race;
    PassRegistration registration;
    TypedBibs typed;
    const QWidget* bibBox = nullptr; ///< in which passes are typed
    Classification classification;

    /// The pass that is selected in the list; its number is 0 while none is.
    Place selected;
    Doubts doubts{race};
    /// Whom the last paper with a list for each category leaves out, until somebody passes or another race is chosen.
    QString unlisted;
    /// The start of the race by which another timekeeper's clock goes, too: the official has said so of one of his
    /// files, and none has told otherwise since.
    std::optional<common::ClockStart> sharedStart;
    /// How long the last pass or classification took.
    std::chrono::milliseconds processTime{0};

    /// The list that is chosen, with new results. What could not be written afterwards is thrown as a Failure.
    void classify(Classification::Copies copies = Classification::Copies::none);
    /// `doubts` as the laps are now. Every classification does so, too.
    void findDoubts();
    /// Back to the lap in work, the general classification and the bib box. Bibs that wait are stored first.
    void refresh(Classification::Copies copies = Classification::Copies::none);
    /// Another list; only a ranking stores anything.
    void show(const View& view);

    /// Work that must not hold up the keys is done a moment later; the greater of two that are due.
    enum class Due { nothing, list, classification, classificationWithCopies };
    void soon(Due work);
    /// At once, for whoever goes by the results.
    void doWhatIsDue();

    /// After a pass of this bib: what the operator must know, and soon the places that follow from it.
    void passMade(int dorsal, Place place);
    /// Says the problem, and while the race runs that the next bibs are sought too: the box keeps the keys, whoever
    /// crosses the line.
    void answerSearch(const QString& problem = {});

    /// A Failure names those that still wait.
    void storeTypedBibs();
    /// Asks whether those that were typed while an earlier lap was shown have passed in the lap in work. False as long
    /// as the official has not decided.
    bool settleRefusedBibs();

    /// Another race of the event.
    void chooseRace(int number);
    /// Asks first, unless laps change by themselves.
    void changeLap();
    /// The same, but riders who wait pass in the new lap.
    void openNextLap();
    bool asksForNewLap(int place);
    /// A read asks at any moment: what was being corrected or sought then goes on under the question, and is no rider.
    platform::Answer chipAsks(const platform::Question& question);
    bool chipAsksForNewLap(int place);
    /// The official goes on typing bibs while the question stands; `storeTypedBibs` then takes them.
    bool confirmsWhileTyping(const platform::Text& question, const QString& title, const QString& shown = {},
        decltype(platform::confirms)* asks = platform::confirms);
    /// Riders who are typed under the question have passed before the answer counts.
    bool confirms(const platform::Text& question, const QString& title, const QString& shown = {},
        decltype(platform::confirms)* asks = platform::confirms);
    /// The same under a message.
    void tell(const QString& message);
    /// Asks whether passes are to be put right, and refreshes behind `work`. Riders who are typed meanwhile pass after
    /// it, and also when the answer is no.
    bool correct(const platform::Text& question, const QString& title, const QString& shown,
        const std::function<void()>& work, decltype(platform::confirms)* asks = platform::confirms);
    /// A rider arrives while that window is in front: he keeps the time, and passes when `storeTypedBibs` takes him.
    void await(platform::Window& front, const QString& dorsal);
    /// The same for all whose bibs are typed outside the boxes of that window. They pass when it closes.
    void awaitUnder(platform::Window& front);
    /// A tick of the options.
    platform::Command option(const QString& name, const QString& caption, const QString& tip, bool LapOptions::*which);

Q_SIGNALS:
    /// The next keys are to be bibs.
    void bibsWanted();
    /// A rider arrives whose bib was typed elsewhere than in its box.
    void bibTyped(int dorsal);
    /// No bib waits any more; `begun` are the first digits of the next one, typed under a question.
    void typedBibsStored(const QString& begun);
    /// The list is to select this pass, to take the keys for it too, or to open its bib for typing.
    void passChosen(mtb::Place place);
    void passInDoubt(mtb::Place place);
    void placeOpened(mtb::Place place);
    /// `doubts` has others, or none.
    void doubtsFound();
    /// Every pass list is to select this bib, if it has it.
    void bibSought(int dorsal);
    void leaving(common::Job next);

private:
    platform::Question newLapQuestion(int place) const;
    bool whileTyping(const std::function<bool()>& asks, bool takesBibs = true);
    void doNow(Due work);
    bool hasTyped() const { return !typed.isEmpty() || !begun_.isEmpty(); }

    QString begun_;
    bool isTypingBibs_ = false; ///< while a question stands
    Due due_ = Due::nothing;
    QTimer* later_;
    QElapsedTimer sinceDue_; ///< the first of the passes that they wait for
};

}
