#include "mtb/ui/console/pack_dialog.h"

#include "common/texts.h"
#include "common/ui/typed_ahead.h"
#include "mtb/texts.h"
#include "platform/ui/boxes/enter_key.h"
#include "timetrial/texts.h"

#include <QBoxLayout>
#include <QGridLayout>
#include <QKeyEvent>
#include <QListWidget>

namespace mtb {

using platform::Command;
using platform::named;

PackDialog::PackDialog(
    Place place, const std::vector<int>& notPassed, platform::Reply<std::vector<int>> picked, QWidget* opener)
    : Window("Frame7", opener)
    , picked_(std::move(picked))
{
    setTitle(QString("%1 %2").arg(text::insertaUnPilotAlLloc).arg(std::max(place.number, 1)),
        QString("%1 %2").arg(text::volta).arg(place.lap));
    auto* lists = new QHBoxLayout;
    body()->addLayout(lists, 1);
    waiting_ = side(lists, text::noPasen, "List5", 0);
    pack_ = side(lists, text::pilot, "List6", 1);
    body()->addWidget(platform::as("quiet", new platform::Label(text::howToPickAPack)));
    for (const int dorsal : notPassed)
        waiting_.list->addItem(QString::number(dorsal));

    addButton(Command("Command23", text::tots, [this] { takeAll(); }), Role::aside);
    addButton(Command("Command24(1)", text::sortida, [this] { close(); }));
    addButton(
        Command("Command24(0)", text::insertar, [this] { insert(); }).when([this] { return pack_.list->count() > 0; }),
        Role::main);
    waiting_.list->setCurrentRow(0);
    waiting_.list->setFocus();
    count();
    resize(440, 520);
}

PackDialog::Side PackDialog::side(QBoxLayout* into, const QString& title, const QString& name, int index)
{
    const Side made{named(new QListWidget, name), platform::as("figure", named(new platform::Label, "Label26", index))};
    QGridLayout* grid = sheet(into, title, 1);
    grid->addWidget(made.list, 0, 0);
    grid->addWidget(made.count, 1, 0, Qt::AlignRight);
    made.list->installEventFilter(this);
    platform::on(made.list, &QListWidget::doubleClicked, this, [this, list = made.list] { moveCurrent(list); });
    return made;
}

bool PackDialog::eventFilter(QObject* watched, QEvent* event)
{
    auto* list = qobject_cast<QListWidget*>(watched);
    if (list && event->type() == QEvent::FocusOut)
        typed_.clear();
    return list && event->type() == QEvent::KeyPress && takesKey(list, *static_cast<QKeyEvent*>(event));
}

/// A typed bib means that very bib. The list's own search would take 12 for 1, and stay on any row for one it lacks.
bool PackDialog::takesKey(QListWidget* list, const QKeyEvent& key)
{
    if (platform::isEnter(key)) {
        moveCurrent(list);
        return true;
    }
    if (common::isFigure(key)) {
        typed_ += key.text();
    } else if (key.key() == Qt::Key_Backspace) {
        typed_.chop(1);
    } else {
        typed_.clear();
        return false;
    }
    say({});
    list->setCurrentItem(list->findItems(QString::number(typed_.toInt()), Qt::MatchExactly).value(0));
    return true;
}

void PackDialog::moveCurrent(QListWidget* from)
{
    const QString typed = std::exchange(typed_, {});
    if (QListWidgetItem* item = from->takeItem(from->currentRow()))
        (from == pack_.list ? waiting_ : pack_).list->addItem(item);
    else if (!typed.isEmpty())
        say(text::bibIsNotInThisList.with(typed));
    count();
}

void PackDialog::takeAll()
{
    while (QListWidgetItem* item = waiting_.list->takeItem(0))
        pack_.list->addItem(item);
    count();
}

void PackDialog::count()
{
    for (const Side& each : {waiting_, pack_})
        each.count->setNum(each.list->count());
    commands().refresh();
}

void PackDialog::insert()
{
    std::vector<int> dorsals;
    for (int row = 0; row < pack_.list->count(); ++row)
        dorsals.push_back(pack_.list->item(row)->text().toInt());
    close();
    picked_(dorsals);
}

}
