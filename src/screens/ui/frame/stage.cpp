#include "screens/ui/frame/stage.h"

#include <QBoxLayout>

#include <algorithm>

namespace screens {

Stage::Stage()
{
    setObjectName("stage");
    setMinimumSize(320, 180);
}

void Stage::fit(QBoxLayout* layout, int margin, int spacing)
{
    fitted_.push_back({layout, margin, spacing});
    apply(fitted_.back());
}

void Stage::resizeEvent(QResizeEvent* event)
{
    scale_ = std::min(width() / 1920.0, height() / 1080.0);
    for (const Fitted& fitted : fitted_)
        apply(fitted);
    for (QWidget* part : findChildren<QWidget*>())
        part->updateGeometry();
    QFrame::resizeEvent(event);
}

void Stage::apply(const Fitted& fitted) const
{
    if (!fitted.layout)
        return;
    const int margin = int(fitted.margin * scale_);
    fitted.layout->setContentsMargins(margin, margin, margin, margin);
    fitted.layout->setSpacing(int(fitted.spacing * scale_));
}

}
