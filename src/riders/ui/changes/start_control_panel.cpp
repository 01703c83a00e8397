#include "riders/ui/changes/start_control_panel.h"

#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/text/dotted.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/commands/handlers.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/operator/operator.h"
#include "platform/ui/windows/window.h"
#include "riders/changes/start_control.h"
#include "riders/exchange/import.h"
#include "riders/texts.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QListWidget>

namespace riders {

using platform::named;

namespace {

class StartControlPanel : public platform::Window {
public:
    StartControlPanel(QWidget* opener, const RiderList& list)
        : Window("Frame9", opener)
        , control_(list)
        , folder_(list.table().race()->installation().folders().copies)
    {
        const common::Race* stage = control_.laterStage();
        QStringList race = {stage ? stage->record().titolCursa : list.setting().record.titolCursa};
        if (list.race().number > 0)
            race.append(list.race().name());
        setTitle(text::comprobacioControlSortidaInscripcio.caption(), platform::dotted(race));
        if (stage)
            setBandNote(text::leavesBeforeStage);
        auto* row = new QHBoxLayout;
        body()->addLayout(row, 1);
        const auto addList = [&](const platform::Text& title, QWidget* above, QListWidget* bibs) {
            auto* grid = sheet(row, title.caption(), 1);
            grid->addWidget(above, 0, 0);
            grid->addWidget(bibs, 1, 0);
        };
        addList(text::controlDeSortida, bib_, started_);
        addList(text::dorsalsInscritsQueNoHanSortit, absentCount_, absent_);
        addList(text::dorsalsHanSortitNoEstanInscrits, unknownCount_, unknown_);
        bib_->setLimits(0, racedata::highestBib);
        platform::on(bib_, &platform::EntryBox::entered, this, [this] { change([this] { takeBib(); }); });

        const auto add
            = [this](const char* name, const QString& caption, Role role, void (StartControlPanel::*work)()) {
                  return addButton(name, caption, role, [this, work] { change([&] { (this->*work)(); }); });
              };
        delete_ = add("Command24", text::startControlDelete, Role::danger, &StartControlPanel::deleteAbsent);
        add("Command23", text::zeroBib, Role::aside, &StartControlPanel::annul);
        add("Command25", text::startControlClear, Role::aside, &StartControlPanel::clear);
        add("Command22", text::startControlLoad, Role::aside, &StartControlPanel::load);
        addButton("Command21", text::sortida.caption(), Role::quiet, [this] { close(); });
        resize(980, 560);
        change([] {});
        every(std::chrono::seconds(1), [this] {
            if (control_.refresh())
                display();
        });
        platform::on(list.table().race().get(), &common::Race::changed, this, [this] {
            control_.refresh(); // what was noted follows the riders to other bibs
            display();
        });
    }

protected:
    bool mayClose() override
    {
        return attempt([this] { control_.storeWaiting(); })
            || platform::confirmsLoss(this, text::notedBibsWillBeLost, text::controlDeSortida.trimmed(),
                text::notedBibsWillBeLost.with(control_.waiting().join(u' ')));
    }

    /// Enter never leads away from the box for bibs.
    void keyPressEvent(QKeyEvent* event) override
    {
        if (!bib_->hasFocus() || !platform::isEnter(*event))
            return Window::keyPressEvent(event);
        if (!bib_->fault().isEmpty()) {
            say(bib_->fault(), bib_);
            bib_->selectAll();
        }
    }

private:
    void change(const std::function<void()>& work)
    {
        attempt(work);
        display();
        started_->scrollToBottom();
        bib_->setFocus();
    }

    void display()
    {
        const auto fill = [](QListWidget* list, const QStringList& bibs) {
            const int chosen = list->currentRow();
            const QString bib = chosen >= 0 ? list->item(chosen)->text() : QString();
            list->clear();
            list->addItems(bibs);
            if (chosen >= 0 && bibs.value(chosen) == bib)
                list->setCurrentRow(chosen);
            return QString::number(bibs.size());
        };
        fill(started_, control_.entries());
        absentCount_->setText(fill(absent_, control_.notStarted()));
        unknownCount_->setText(fill(unknown_, control_.notEntered()));
        delete_->setEnabled(absent_->count() > 0 && !control_.laterStage());
    }

    void takeBib()
    {
        const QString typed = bib_->text();
        bib_->clear();
        if (!typed.isEmpty())
            control_.note(typed);
    }

    void annul()
    {
        if (started_->currentRow() >= 0)
            control_.annul(started_->currentRow());
    }

    /// Other tables go on under a question: what was shown before it counts.
    void clear()
    {
        const QStringList seen = control_.entries();
        if (platform::confirmsLoss(
                this, text::compteContinuesBorrarasTotaLlistaNo, text::borratDeDorsalsControlDeSortida.trimmed()))
            control_.clear(seen);
    }

    void load()
    {
        if (const auto path = platform::askForFile(this, {text::entradaDeDorsals, folder_, "Texto (*.txt *.TXT)"})) {
            QStringList bibs = platform::itemsOf(foreignText(*path));
            bibs.removeAll({});
            const qsizetype others = bibs.removeIf([](const QString& item) { return !item[0].isDigit(); });
            control_.add(bibs);
            report(text::importLeftOut.with(int(bibs.size()), int(others)));
        }
    }

    void deleteAbsent()
    {
        const QSet<int> shown = control_.idsOfAbsent();
        if (platform::confirmsLoss(
                this, text::compteContinuesBorrarasTotsAquets, text::borratCorredorsInscritsNoHanSortit.trimmed()))
            say(control_.deleteNotStarted(shown));
    }

    StartControl control_;
    QString folder_;
    platform::EntryBox* bib_ = new platform::EntryBox("Text6", platform::EntryKind::whole);
    QListWidget* started_ = named(new QListWidget, "List2");
    QLabel* absentCount_ = named(new QLabel, "Label22");
    QListWidget* absent_ = named(new QListWidget, "List3");
    QLabel* unknownCount_ = named(new QLabel, "Label23");
    QListWidget* unknown_ = named(new QListWidget, "List4");
    QPushButton* delete_;
};

}

void showStartControl(QWidget* opener, const RiderList& list)
{
    platform::Window::open(new StartControlPanel(opener, list));
}

}
