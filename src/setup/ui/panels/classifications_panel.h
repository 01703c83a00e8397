#pragma once
#include "setup/ui/panels/panel.h"

#include <array>
#include <functional>

class QCheckBox;
class QPushButton;

namespace setup {

/// Which classifications the race has besides the general one.
class ClassificationsPanel : public Panel {
public:
    ClassificationsPanel();

    void display(const RaceEntries& entries, const Offer& offer) override;
    void collect(RaceEntries& entries) const override;

    static constexpr int ofPasses = 5; ///< mountain, sprints, special sprints, inter-lap, one of the race's own
    static constexpr int ofMarks = 4;
    /// Opens the window of the passes of a classification.
    QPushButton* passesButton(int classification) const { return passesButtons_[size_t(classification)]; }
    /// Opens the choice of the categories that are classified by themselves.
    QPushButton* selectionButton() const { return selection_; }

    /// Whether the race's lists are to be printed in Basque: names then are asked for in two languages.
    std::function<bool()> printsBasque;

private:
    void switchPasses(int classification);
    void switchMarks(int classification);
    void showMarks(int classification, const QString& name);

    std::array<QCheckBox*, ofPasses> passes_;
    std::array<QPushButton*, ofPasses> passesButtons_;
    QWidget* passesBlock_;
    std::array<QCheckBox*, ofMarks> marks_;
    QPushButton* selection_;
};

}
