#pragma once
#include "platform/ui/windows/window.h"
#include "track/tournament/tournament.h"

#include <QWidget>

namespace track {

/// The round in work, with the boxes for its results. Each round gets a new one.
class RoundPanel : public QWidget {
public:
    /// Shows the results as they are stored; what is being typed stays.
    virtual void display() = 0;
    /// Stores what was typed without Enter. False, with the reason at its box, when something is refused.
    virtual bool storeTyped() = 0;
    /// Says the problem at this match or line of a heat.
    virtual void refuse(size_t row, const QString& problem) = 0;
    virtual void takeFocus() = 0;

protected:
    RoundPanel(platform::Window& window, Tournament& tournament)
        : window_(window)
        , tournament_(tournament)
    {
    }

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
        auto* label = platform::as(role, new platform::Label(words));
        label->setAlignment(side | Qt::AlignVCenter);
        if (width > 0)
            label->setFixedWidth(width);
        else
            label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        return label;
    }

    platform::Window& window_;
    Tournament& tournament_;
};

}
