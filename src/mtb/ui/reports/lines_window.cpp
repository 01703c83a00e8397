#include "mtb/ui/reports/lines_window.h"

#include "capture/texts.h"
#include "common/ui/typed_ahead.h"
#include "platform/ui/boxes/enter_key.h"

#include <QKeyEvent>
#include <QListWidget>
#include <QStyledItemDelegate>
#include <QVBoxLayout>

namespace mtb {

namespace {

/// The list has the keys for scrolling, but none of its lines is chosen.
class PlainLine : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        option->state &= ~QStyle::State_HasFocus;
    }
};

}

LinesWindow::LinesWindow(
    const QString& name, const QString& title, const QStringList& lines, platform::Reply<QString> left, QWidget* opener)
    : Window(name, opener)
    , left_(std::move(left))
{
    setTitle(title);
    auto* list = platform::as("lines", platform::named(new QListWidget, "lines"));
    list->setSelectionMode(QAbstractItemView::NoSelection);
    list->addItems(lines);
    list->setItemDelegate(new PlainLine(list));
    list->installEventFilter(this);
    platform::on(list, &QListWidget::clicked, this, [this] { leave(); });
    body()->addWidget(list, 1);
    addButton(platform::Command("leave", text::sortir, [this] { leave(); }), Role::main);
    list->setFocus();
    resize(1040, 680);
}

bool LinesWindow::eventFilter(QObject*, QEvent* event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto* key = static_cast<QKeyEvent*>(event);
    if (common::isFigure(*key))
        leaveWith(key->text());
    else if (key->key() == Qt::Key_Space || platform::isEnter(*key))
        leave();
    else
        return false;
    return true;
}

void LinesWindow::leaveWith(const QString& typed)
{
    close();
    left_(typed);
}

}
