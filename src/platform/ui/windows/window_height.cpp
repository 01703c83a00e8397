#include "platform/ui/windows/window_height.h"

#include <QLayout>
#include <QResizeEvent>
#include <QWidget>

#include <algorithm>

namespace platform {

namespace {

class RoomForLines : public QObject {
public:
    explicit RoomForLines(QWidget* content)
        : QObject(content)
        , content_(content)
    {
        content->installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::LayoutRequest || event->type() == QEvent::Resize) {
            const QLayout* layout = content_->layout();
            content_->setMinimumHeight(
                layout->hasHeightForWidth() ? layout->totalMinimumHeightForWidth(content_->width()) : 0);
        }
        return false;
    }

private:
    QWidget* content_;
};

class FormerHeight : public QObject {
public:
    explicit FormerHeight(QWidget* window)
        : QObject(window)
        , window_(window)
    {
        window->installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Resize && window_->isVisible())
            noteGrowth(static_cast<const QResizeEvent&>(*event).oldSize().height());
        else if (event->type() == QEvent::LayoutRequest && window_->height() == grown_)
            QMetaObject::invokeMethod(this, &FormerHeight::giveBack, Qt::QueuedConnection); // once it is laid out
        return false;
    }

private:
    void noteGrowth(int before)
    {
        if (before >= window_->minimumHeight())
            return;
        if (before != grown_)
            former_ = before;
        grown_ = window_->height();
    }

    void giveBack()
    {
        const int height = std::max(former_, window_->minimumHeight());
        if (window_->height() == grown_ && height < grown_)
            window_->resize(window_->width(), grown_ = height);
    }

    QWidget* window_;
    int former_ = 0;
    int grown_ = 0;
};

}

void keepRoomForLines(QWidget& content)
{
    new RoomForLines(&content);
}

void giveHeightBack(QWidget& window)
{
    new FormerHeight(&window);
}

}
