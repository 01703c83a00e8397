#pragma once
#include "platform/ui/windows/window.h"
#include "track/results/result_book.h"

namespace track {

/// Hands the event in work to the windows in which it is ridden: time trial, tournament, points race.
class HandOver {
public:
    enum class Back { toEntry, toClassification };

    /// `back` is called when such a window has closed.
    HandOver(platform::Window& window, ResultBook& book, std::function<void(Back)> back)
        : window_(window)
        , book_(book)
        , back_(std::move(back))
    {
    }

    /// Each is shown with the kinds of event that it serves.
    std::vector<platform::Command> commands();

private:
    void qualify();
    void takeOver(const QString& flyingEvent);
    void openTimeTrial();
    void openTournament();
    void openPointsRace();
    /// What such a window calls when it has gone.
    platform::Reply<> thenBack(const std::function<Back()>& where);

    const Meeting& meeting() const { return book_.meeting(); }

    platform::Window& window_;
    ResultBook& book_;
    std::function<void(Back)> back_;
};

}
