#include "riders/ui/list/step_bar.h"

#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"
#include "riders/ui/entry/step_commands.h"

#include <QHBoxLayout>
#include <QToolButton>

namespace riders {

using platform::named;

StepBar::StepBar(platform::Grid* grid, platform::Commands& commands)
{
    auto* bar = new QHBoxLayout(this);
    bar->setContentsMargins({});
    bar->setSpacing(4);
    const auto show = [grid](int row) {
        grid->goTo(row);
        grid->setFocus();
    };
    for (const platform::Command& step :
        stepCommands([grid] { return grid->currentRow(); }, [grid] { return grid->model()->rowCount(); }, show)) {
        QToolButton* button = commands.toolButton(step);
        button->setToolButtonStyle(Qt::ToolButtonIconOnly);
        button->setFocusPolicy(Qt::NoFocus);
        bar->addWidget(button);
    }
    bar->addWidget(search_ = bibSearch());
}

void StepBar::keyPressEvent(QKeyEvent* event)
{
    if (!platform::isEnter(*event))
        QWidget::keyPressEvent(event);
}

QWidget* StepBar::bibSearch()
{
    auto* box = new platform::EntryBox("Text1", platform::EntryKind::digits, 4);
    box->setPlaceholderText(text::busquedaDeDorsal.trimmed());
    box->setToolTip(text::busquedaDeDorsal);
    box->setFixedWidth(180);
    const auto seek = [this, box] {
        const QString bib = box->text();
        box->clear();
        Q_EMIT bibSought(bib);
    };
    connect(box, &platform::EntryBox::entered, this, seek);
    QAction* glass = box->addAction(QIcon(":/pictures/search.svg"), QLineEdit::TrailingPosition);
    glass->setToolTip(box->toolTip());
    connect(named(glass, "Picture1"), &QAction::triggered, this, seek);
    return box;
}

}
