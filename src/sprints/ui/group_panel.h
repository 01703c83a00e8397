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
    /// Esc wipes away what was refused; false when there was nothing.
    bool forget();
    /// Asks first when bibs wait for their lap.
    bool mayLeave() const;

private:
    enum class Mode { idle, gaining, losing };

    void setMode(Mode mode);
    /// False when the bib in the box is refused.
    bool collect();
    void apply();
    QString problem() const;

    const SprintDesk& desk_;
    Mode mode_ = Mode::idle;
    std::vector<int> dorsals_;
    QStringList refused_;
    platform::EntryBox* bib_;
    QListWidget* list_;
};

}
