#pragma once
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/controls/cut_label.h"
#include "platform/ui/windows/window.h"
#include "track/tournament/tournament.h"

#include <QWidget>

namespace track {

/// The round in work, with the boxes for its results. Each round gets a new one.
///
/// Officials type without looking up. So what is refused stays in its box, and Enter leads on all the same: the next
/// result must not take its place.
class RoundPanel : public QWidget {
public:
    /// Shows the results as they are stored; what is being typed stays.
    virtual void display() = 0;
    /// Stores what was typed without Enter. False, with the focus in the box, when something is refused.
    bool storeTyped();
    /// Says the problem at this match or line of a heat.
    virtual void refuse(size_t row, const QString& problem) = 0;
    /// A round that was left half typed goes on behind its last result.
    void takeFocus();

protected:
    RoundPanel(platform::Window& window, Tournament& tournament)
        : window_(window)
        , tournament_(tournament)
    {
    }

    /// `store` says in the window's line why it refuses the text.
    void addBox(platform::EntryBox* box, std::function<bool()> store);
    /// Comes behind the last box, unless one is refused.
    QWidget* closingButton() const;
    /// What is typed next replaces what stands there.
    static void goTo(QWidget* control);

    /// A match or heat on its own ground.
    static QFrame* block(int index)
    {
        auto* frame = platform::as("match", new QFrame);
        frame->setProperty("odd", index % 2 == 1);
        return frame;
    }

    /// The columns of head and rows are aligned by their widths.
    static QLabel* cell(const char* role, const QString& words, int width, Qt::Alignment side = Qt::AlignCenter)
    {
        auto* label = platform::as(role, new platform::CutLabel(words.trimmed()));
        label->setAlignment(side | Qt::AlignVCenter);
        if (width > 0)
            label->setFixedWidth(width);
        else
            label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        return label;
    }

    platform::Window& window_;
    Tournament& tournament_;

private:
    struct Box {
        platform::EntryBox* box;
        std::function<bool()> store;
    };

    /// The first box that is refused, where it says why; none when everything is stored.
    platform::EntryBox* store();

    std::vector<Box> boxes_;
};

}
