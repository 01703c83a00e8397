#pragma once
#include "platform/ui/grids/tick_grid.h"
#include "platform/ui/windows/window.h"

namespace platform {

/// A small window with a question and a list to tick the answer in. Esc and Cancel hand back nothing.
class TickWindow : public Window {
public:
    TickWindow(const QString& name, QWidget* opener, TickGrid* list);

    /// What is asked, and whom or what it is about.
    void ask(const QString& question, const QString& about = {});
    /// Puts a command for the list at its upper right.
    void addAboveList(QWidget* command);
    /// To have nothing ticked is an answer too.
    void allowNone();
    TickGrid& list() const { return *list_; }

    /// Called when the operator accepts what is ticked: at least one row, unless none is allowed.
    std::function<void()> accepted;

private:
    bool isAnswered() const { return mayBeNone_ || !list_->ticked().empty(); }
    void accept();

    QHBoxLayout* aboveList_;
    QLabel* question_;
    QLabel* about_;
    TickGrid* list_;
    QPushButton* accept_;
    bool mayBeNone_ = false;
};

}
