#include "riders/ui/list/step_bar.h"

#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/grid.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"

#include <QHBoxLayout>
#include <QToolButton>

namespace riders {

using platform::named;

namespace {

const struct {
    const char* name;
    const char* picture;
    platform::Text tip;
    int (*row)(int current, int last);
} steps[] = {
    {"botoPrimerRegistre", "first", text::anarAlPrimerRegistre, [](int, int) { return 0; }},
    {"botoRegistreAtras", "previous", text::anarAlRegistreAnterior, [](int current, int) { return current - 1; }},
    {"botoRegistreAbant", "next", text::anarAlSeguentRegistre, [](int current, int) { return current + 1; }},
    {"botoUltimRegistre", "last", text::anarAUltimRegistre, [](int, int last) { return last; }},
};

}

StepBar::StepBar(platform::Grid* grid)
{
    auto* bar = new QHBoxLayout(this);
    bar->setContentsMargins({});
    bar->setSpacing(4);
    for (const auto& step : steps) {
        auto* button = named(new QToolButton, step.name);
        button->setIcon(QIcon(QString(":/pictures/%1.svg").arg(step.picture)));
        button->setToolTip(step.tip);
        button->setFocusPolicy(Qt::NoFocus);
        connect(button, &QToolButton::clicked, grid, [grid, &step] {
            grid->goTo(step.row(grid->currentRow(), grid->model()->rowCount() - 1));
            grid->setFocus();
        });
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
