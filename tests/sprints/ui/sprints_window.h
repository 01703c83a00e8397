#pragma once
#include "platform/files/files.h"
#include "sprints/ui/form_sprints.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QLineEdit>
#include <QScrollBar>

namespace sprints {

/// A points race with the window of its sprints, worked with real keys.
class SprintsWindow : public test::Office {
protected:
    using AllSprints = std::vector<std::optional<Sprint>>;
    using Answer = platform::Answer;

    void TearDown() override { window_.reset(); }

    void prepare(int riders, const AllSprints& stored = {})
    {
        window_.reset();
        event_ = race(riders);
        if (!stored.empty())
            gravaEsprints(event_->file(sprintFileOf(0)),
                {stored, int(std::ranges::count_if(stored, [](const auto& sprint) { return sprint.has_value(); }))});
    }
    void openWindow(
        const Contest& contest = racedata::EventRace{}, const platform::Clock& clock = platform::computerClock())
    {
        window_ = std::make_unique<FormSprints>(event_, contest, platform::Reply<>(), nullptr, clock);
        test::show(*window_);
    }
    void open(int riders, const AllSprints& stored = {})
    {
        prepare(riders, stored);
        openWindow();
    }
    /// How many places score, and the points of each.
    void scoreBy(const QStringList& points)
    {
        platform::writeLines(installation().folders().punts + "\\Sprints per punts.pts", points);
    }
    void sql(const QString& statement)
    {
        event_->store(
            common::Change::finishes, [&](platform::Transaction& transaction) { transaction.run(statement); });
    }

    /// From one sprint to another.
    void scroll(Qt::Key key)
    {
        test::control<QScrollBar>(*window_, "VScroll1").setFocus();
        test::press(key);
    }
    AllSprints sprints() const { return llegeixEsprints(event_->file(sprintFileOf(0))).esprints; }
    QString typed(int place) const
    {
        return test::control<QLineEdit>(*window_, platform::indexed("Text1", place)).text();
    }

    std::shared_ptr<common::Race> event_;
    std::unique_ptr<FormSprints> window_;
};

}
