#pragma once
#include "sprints/ui/sprint_desk.h"

#include <QGroupBox>

class QListWidget;

namespace sprints {

/// A lap that several riders gain or lose together: their bibs are collected first.
class GroupPanel : public QGroupBox {
public:
    explicit GroupPanel(const SprintDesk& desk);

    bool isCollecting() const { return mode_ != Mode::idle; }
    void cancel();
    /// Asks first when bibs wait for their lap.
    bool mayLeave() const;

private:
    enum class Mode { idle, gaining, losing };

    void setMode(Mode mode);
    /// False when the bib in the box is refused.
    bool collect();
    void apply();

    const SprintDesk& desk_;
    Mode mode_ = Mode::idle;
    std::vector<int> dorsals_;
    QStringList refused_; ///< stay said until the lap is given
    platform::EntryBox* bib_;
    QListWidget* list_;
};

}
