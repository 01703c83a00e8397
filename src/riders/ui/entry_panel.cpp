#include "riders/ui/entry_panel.h"

#include "platform/ui/window.h"

#include <QGridLayout>
#include <QLabel>

namespace riders {

namespace {

constexpr int columnsOfHalf = 2;

QLabel* captionFor(const platform::Text& caption, QWidget* control)
{
    QString text = caption.trimmed();
    while (text.endsWith(u':') || text.endsWith(u' '))
        text.chop(1);
    auto* label = platform::as("quiet", new QLabel(text));
    label->setBuddy(control);
    return label;
}

}

EntryPanel::EntryPanel(const platform::Text& title)
    : QGroupBox(title.trimmed())
    , grid_(new QGridLayout(this))
{
    grid_->setContentsMargins(12, 10, 12, 10);
    grid_->setHorizontalSpacing(10);
    grid_->setVerticalSpacing(6);
}

void EntryPanel::addField(int row, const platform::Text& caption, QWidget* control, int half)
{
    grid_->addWidget(captionFor(caption, control), row, half * columnsOfHalf);
    grid_->addWidget(control, row, half * columnsOfHalf + 1);
    grid_->setColumnStretch(half * columnsOfHalf + 1, 1);
}

void EntryPanel::addWide(int row, const platform::Text& caption, QWidget* control)
{
    grid_->addWidget(captionFor(caption, control), row, 0);
    grid_->addWidget(control, row, 1, 1, 2 * columnsOfHalf - 1);
}

void EntryPanel::addCommand(int row, QWidget* command)
{
    grid_->addWidget(command, row, 1, Qt::AlignRight);
}

QWidget* besides(const std::vector<QWidget*>& controls)
{
    auto* all = new QWidget;
    auto* row = new QHBoxLayout(all);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(6);
    for (QWidget* control : controls)
        row->addWidget(control, control == controls.front() ? 1 : 0);
    return all;
}

}
