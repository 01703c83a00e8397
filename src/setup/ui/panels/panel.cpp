#include "setup/ui/panels/panel.h"

#include "platform/text/captions.h"
#include "platform/ui/windows/window.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QToolButton>
#include <QWhatsThis>

namespace setup {

using platform::named;

namespace {

/// Number boxes and ticks are as wide as they need, everything else fills its sheet.
Qt::Alignment sideOf(QWidget* control)
{
    const bool isShort = control->maximumWidth() < QWIDGETSIZE_MAX || qobject_cast<QCheckBox*>(control);
    return isShort ? Qt::AlignLeft : Qt::Alignment();
}

}

Panel::Panel(const QString& title)
    : QGroupBox(title.trimmed())
    , grid_(new QGridLayout(this))
{
    grid_->setContentsMargins(12, 10, 12, 10);
    grid_->setHorizontalSpacing(12);
    grid_->setVerticalSpacing(6);
    grid_->setColumnStretch(1, 1);
    grid_->setRowStretch(100, 1);
}

void Panel::addLine(const platform::Text& caption, QWidget* control)
{
    auto* label = platform::as("quiet", new QLabel(platform::caption(caption)));
    label->setBuddy(control);
    grid_->addWidget(label, lines_, 0);
    grid_->addWidget(control, lines_++, 1, sideOf(control));
}

void Panel::addLine(QWidget* control)
{
    grid_->addWidget(control, lines_++, 0, 1, 2, sideOf(control));
}

namespace {

QLabel* captionOf(QWidget* control)
{
    for (QLabel* label : control->parentWidget()->findChildren<QLabel*>(QString(), Qt::FindDirectChildrenOnly))
        if (label->buddy() == control)
            return label;
    return nullptr;
}

}

void Panel::showLine(QWidget* control, bool shown)
{
    control->setVisible(shown);
    if (QLabel* caption = captionOf(control))
        caption->setVisible(shown);
}

void Panel::setCaption(QWidget* control, const QString& caption)
{
    if (QLabel* label = captionOf(control))
        label->setText(caption);
}

QWidget* hint(const QString& name, int index, const QString& explanation)
{
    auto* ask = platform::as("hint", named(new QToolButton, name, index));
    ask->setText("?");
    ask->setFixedSize(22, 22);
    ask->setFocusPolicy(Qt::NoFocus);
    platform::on(ask, &QToolButton::clicked, ask,
        [ask, explanation] { QWhatsThis::showText(ask->mapToGlobal(QPoint(0, ask->height())), explanation, ask); });
    return ask;
}

QWidget* withHint(QWidget* control, int index, const platform::Text& explanation)
{
    auto* both = new QWidget;
    auto* row = new QHBoxLayout(both);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(4);
    row->addWidget(control, 1, sideOf(control));
    row->addWidget(hint("Picture3", index, explanation.trimmed()), 0, Qt::AlignVCenter);
    return both;
}

}
