#include "riders/ui/entry/entry_panel.h"

#include "platform/ui/windows/window.h"

#include <QComboBox>
#include <QGridLayout>
#include <QLabel>

namespace riders {

namespace {

constexpr int columnsOfHalf = 2;
constexpr int betweenHalves = 8;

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
    QLabel* label = captionFor(caption, control);
    label->setContentsMargins(half * betweenHalves, 0, 0, 0);
    grid_->addWidget(label, row, half * columnsOfHalf);
    grid_->addWidget(control, row, half * columnsOfHalf + 1);
    grid_->setColumnStretch(half * columnsOfHalf + 1, 1);
}

void EntryPanel::addWide(int row, const platform::Text& caption, QWidget* control)
{
    grid_->addWidget(captionFor(caption, control), row, 0);
    grid_->addWidget(control, row, 1, 1, 2 * columnsOfHalf - 1);
}

void EntryPanel::alignWith(EntryPanel& other)
{
    int widest = 0;
    for (const QGridLayout* grid : {grid_, other.grid_})
        for (int row = 0; row < grid->rowCount(); ++row)
            if (const QLayoutItem* caption = grid->itemAtPosition(row, 0))
                widest = std::max(widest, caption->sizeHint().width());
    for (QGridLayout* grid : {grid_, other.grid_})
        grid->setColumnMinimumWidth(0, widest);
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

QComboBox* openChoice(const QString& name, const QString& column, const QStringList& choices)
{
    auto* box = platform::named(new QComboBox, name);
    box->setEditable(true);
    box->setLineEdit(
        new platform::EntryBox({}, platform::EntryKind::capitals, racedata::findColumn<Rider>(column)->width));
    box->setInsertPolicy(QComboBox::NoInsert);
    box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    box->addItems(choices);
    box->setCurrentIndex(-1);
    return box;
}

void setMark(QString& column, const QString& mark, bool marked)
{
    if ((column.trimmed() == mark) != marked)
        column = marked ? mark : QString();
}

}
