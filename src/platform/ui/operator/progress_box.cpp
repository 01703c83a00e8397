#include "platform/ui/operator/progress_box.h"

#include "platform/texts.h"

#include <QPushButton>

namespace platform {

ProgressBox::ProgressBox(const QString& title, int steps, QWidget* window)
    : QProgressDialog(title, {}, 0, steps, window)
{
    setObjectName("progress");
    setWindowTitle(text::working);
    auto* stop = new QPushButton(text::cancel);
    stop->setAutoDefault(false);
    stop->setFocusPolicy(Qt::NoFocus);
    setCancelButton(stop);
}

}
