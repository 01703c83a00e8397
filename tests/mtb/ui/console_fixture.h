#pragma once
#include "mtb/lap_fixture.h"
#include "mtb/ui/console/form_ravod_btt.h"
#include "platform/ui/grids/grid.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"

#include <QLineEdit>

namespace mtb {

/// An event with its console open, worked with real keys.
class LapConsole : public LapEvent {
protected:
    void open()
    {
        const platform::Reply<common::NextJob> closed(
            &opener_, [this](const common::NextJob& next) { next_ = next.job; });
        window_ = std::make_unique<FormRavodBTT>(event_, closed, nullptr, clock_);
        test::show(*window_);
    }

    /// Enter starts the clock.
    void start(int riders, const racedata::LapSetup& setup)
    {
        prepare(riders, setup);
        open();
        test::press(Qt::Key_Return);
        started_ = clock_.steady();
    }

    /// All its takings stand in one list.
    void startTriathlon(int riders, int takings)
    {
        prepareTriathlon(riders, takings);
        open();
        test::press(Qt::Key_Return);
        started_ = clock_.steady();
        menu("mod1(1)");
    }

    /// "1@10:00 2@10:05": each bib is typed when the clock reads those minutes and seconds.
    void ride(const QString& story)
    {
        for (const QString& word : story.split(u' ')) {
            clock_.pass(
                started_ + std::chrono::milliseconds(at(word.section(u'@', 1)).thousandths()) - clock_.steady());
            test::typeOn(word.section(u'@', 0, 0) + u'\n');
        }
    }

    void menu(const QString& name) { test::command(*window_, name); }

    platform::Grid& grid(const QString& name) const { return test::control<platform::Grid>(*window_, name); }
    void selectPass(int place)
    {
        grid("MSFlexGrid1").setFocus();
        grid("MSFlexGrid1").goTo(place - 1);
    }

    /// The bibs of the list on the right.
    QString listed() const
    {
        const QAbstractItemModel& rows = *grid("DataGrid1").model();
        QStringList bibs;
        for (int row = 0; row < rows.rowCount(); ++row)
            bibs << rows.index(row, 2).data().toString();
        return bibs.join(u' ');
    }

    QString focus() const { return window_->focusWidget()->objectName(); }
    QString shown(const QString& name) const { return test::find(*window_, name)->property("text").toString(); }

    test::Clerk clerk_;
    QWidget opener_;
    std::optional<common::Job> next_;
    std::chrono::milliseconds started_{0};
    std::unique_ptr<FormRavodBTT> window_;
};

}
