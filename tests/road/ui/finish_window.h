#pragma once
#include "platform/ui/grids/grid.h"
#include "road/ui/form_entrada.h"
#include "support/desk/hands.h"
#include "support/office.h"

#include <QLineEdit>

namespace road {

/// A race with the window of its finish, worked with real keys.
class FinishWindow : public test::Office {
protected:
    using Answer = platform::Answer;
    using Type = common::RaceType;

    void open(int riders, const std::function<void(common::RegistreCursa&)>& settings = {})
    {
        race_ = race(riders);
        if (settings)
            race_->changeRecord(settings);
        openWindow();
    }
    void open(int riders, Type type)
    {
        open(riders, [&](common::RegistreCursa& record) { record.modalitat = installation().word(type); });
    }
    /// Bibs 1, 4, 7... ride in the first race, and 2, 5, 8... in the second. Nobody admits the others.
    void openEvent(int riders)
    {
        open(riders, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    }
    /// Of the race as it is now.
    void openWindow(const common::Handover& handed = {})
    {
        const platform::Reply<common::NextJob> closed(&opener_, [this](const common::NextJob& next) { next_ = next; });
        window_ = std::make_unique<FormEntrada>(race_, closed, nullptr, handed);
        test::show(*window_);
    }
    /// Then `next_` says where it leads.
    void leaveWith(const QString& button)
    {
        test::click(*window_, button);
        window_.reset();
        QCoreApplication::sendPostedEvents(qApp);
    }
    void menu(const QString& name) { test::command(*window_, name); }

    void sql(const QString& statement)
    {
        race_->store(common::Change::riders, [&](platform::Transaction& transaction) { transaction.run(statement); });
    }

    /// Keys go to whatever has the focus; "\n" is Enter.
    void keys(const QString& typed)
    {
        for (const QChar key : typed)
            test::press(key == u'\n' ? Qt::Key_Return : Qt::Key(key.unicode()));
    }
    /// It comes back when a question has been answered.
    static void waitForFocus()
    {
        test::waitUntil([] { return QApplication::focusWidget(); });
    }

    void clickRow(platform::Grid& list, int row)
    {
        QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, placeOf(list, row));
    }
    void clickRowTwice(platform::Grid& list, int row)
    {
        clickRow(list, row);
        QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, placeOf(list, row));
        QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, placeOf(list, row));
    }
    void clickArrival(int row) { clickRow(grid("DataGrid1"), row); }
    void clickArrivalTwice(int row) { clickRowTwice(grid("DataGrid1"), row); }

    /// "4 27:26, 11 27:26": who has arrived, with the end of this column.
    QString stored(const QString& column = "temps") const
    {
        QStringList bibs;
        race_->database().each("SELECT dorsal," + column + " FROM master WHERE retirat='' ORDER BY arribada", {},
            [&](const platform::Row& row) { bibs << row.text(0) + u' ' + row.text(1).right(5); });
        return bibs.join(", ");
    }
    QString focus() const { return window_->focusWidget()->objectName(); }
    QString typed(const QString& name) const { return test::control<QLineEdit>(*window_, name).text(); }
    platform::Grid& grid(const QString& name) const { return test::control<platform::Grid>(*window_, name); }

    QWidget opener_;
    std::shared_ptr<common::Race> race_;
    common::NextJob next_ = {common::Job::raceData};
    std::unique_ptr<FormEntrada> window_;

private:
    static QPoint placeOf(const platform::Grid& list, int row)
    {
        return list.visualRect(list.model()->index(row, 0)).center();
    }
};

}
