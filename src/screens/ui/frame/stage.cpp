#include "screens/ui/frame/stage.h"

#include <QBoxLayout>

#include <algorithm>

namespace screens {

Stage::Stage()
{
    setObjectName("stage");
    setMinimumSize(320, 180);
}

void Stage::fit(QBoxLayout* layout, QMargins margins, int spacing)
{
    std::erase_if(fitted_, [](const Fitted& fitted) { return !fitted.layout; });
    fitted_.push_back({layout, margins, spacing});
    apply(fitted_.back());
}

void Stage::magnify(double times)
{
    times_ = times;
    fitAll();
}

void Stage::resizeEvent(QResizeEvent* event)
{
    fitAll();
    QFrame::resizeEvent(event);
}

void Stage::fitAll()
{
    scale_ = std::min(width() / 1920.0, height() / 1080.0) * times_;
    for (const Fitted& fitted : fitted_)
        apply(fitted);
    for (QWidget* part : findChildren<QWidget*>())
        part->updateGeometry();
}

void Stage::apply(const Fitted& fitted) const
{
    if (!fitted.layout)
        return;
    fitted.layout->setContentsMargins(fitted.margins * scale_);
    fitted.layout->setSpacing(int(fitted.spacing * scale_));
}

}
