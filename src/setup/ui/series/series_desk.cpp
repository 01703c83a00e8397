#include "setup/ui/series/series_desk.h"

#include "platform/files/paths.h"
#include "setup/series/series_selections.h"
#include "setup/series/store_series.h"
#include "setup/texts.h"
#include "setup/ui/categories/form_fer_clas.h"
#include "setup/ui/panels/panel.h"

#include <QCheckBox>
#include <QGridLayout>

namespace setup {

using platform::Command;

SeriesDesk::SeriesDesk(platform::Window& itsWindow, std::shared_ptr<common::Race> itsRace)
    : window(itsWindow)
    , race(std::move(itsRace))
    , folder(race->folderAround())
{
}

Command SeriesDesk::change(const QString& name, const QString& caption, std::function<void()> work)
{
    return {name, caption, [this, work = std::move(work)] {
                work();
                display();
            }};
}

Command SeriesDesk::toggle(const QString& name, const QString& caption, bool& entry)
{
    return change(name, caption, [&entry] { entry = !entry; }).ticked([&entry] { return entry; });
}

platform::NumberBox* SeriesDesk::numberBox(const QString& name, int& entry, int maximum)
{
    auto* box = new platform::NumberBox(name, platform::NumberBox::Kind::whole, maximum);
    box->setNumber(entry);
    platform::on(box, &QLineEdit::textChanged, &window, [box, &entry] {
        if (box->problem().isEmpty())
            entry = box->whole();
    });
    numbers_.push_back(box);
    return box;
}

platform::EntryBox* SeriesDesk::textBox(const QString& name, QString& entry, platform::EntryKind kind, int width)
{
    auto* box = new platform::EntryBox(name, kind, width);
    platform::on(box, &QLineEdit::textChanged, &window, [&entry](const QString& typed) { entry = typed; });
    onDisplay([box, &entry] { box->setText(QString(entry)); });
    return box;
}

void SeriesDesk::leadOn(QCheckBox* tick, QLineEdit* box)
{
    platform::on(tick, &QCheckBox::clicked, box, [box] { box->setFocus(Qt::TabFocusReason); });
}

QGridLayout* SeriesDesk::sheet(QBoxLayout* into, const QString& title, int index, const QString& explanation)
{
    constexpr int farRight = 9;
    QGridLayout* grid = platform::Window::sheet(into, title);
    grid->setColumnStretch(0, 1);
    if (!explanation.isEmpty())
        grid->addWidget(hint("Picture2", index, explanation.trimmed()), 0, farRight, Qt::AlignTop);
    return grid;
}

void SeriesDesk::showWhen(QWidget* control, Condition holds)
{
    onDisplay([=] { control->setVisible(holds()); });
}

void SeriesDesk::enableWhen(QWidget* control, Condition holds)
{
    onDisplay([=] { control->setEnabled(holds()); });
}

void SeriesDesk::display()
{
    for (const auto& show : displays_)
        show();
    window.commands().refresh();
}

common::Series& SeriesDesk::series()
{
    if (!series_)
        series_.emplace(race->installation(), folder);
    comprovaCategories(*series_);
    return *series_;
}

Command SeriesDesk::selection(const QString& name, SelectionFiles::Which which)
{
    return {name, text::chooseCategories, [this, which] {
                const auto files = selectionFor(entries, storedEntries, *race, which);
                takeSelectionBack(folder, platform::nameOf(files.own), entries);
                platform::Window::open(new FormFerClas(series().database(), {files, entries.category, {}, true},
                    {&window, [this] { display(); }}, &window));
            }};
}

}
