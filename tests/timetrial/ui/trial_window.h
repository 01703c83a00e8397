#pragma once
#include "platform/ui/grids/grid.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "timetrial/trial_fixture.h"
#include "timetrial/ui/form_ravod.h"

#include <QComboBox>
#include <QPointer>

namespace timetrial {

using namespace std::chrono_literals;
using test::click;
using test::press;
using test::type;
using test::typeOn;

/// A time trial with its window, worked with real keys.
class TrialWindow : public TrialFixture {
protected:
    using Answer = platform::Answer;

    void TearDown() override { window_.reset(); }

    void show(std::optional<TimedEvent> track = {})
    {
        window_
            = std::make_unique<FormRavod>(race_, platform::Reply<common::NextJob>(), nullptr, std::move(track), hour_);
        test::show(*window_);
    }
    /// With its start order, before the start.
    void showDrawn(int riders, Type type = Type::contrarrellotgeIndividual)
    {
        makeRace(riders, type);
        begin();
        show();
    }
    void showRunning(int riders)
    {
        showDrawn(riders);
        click(*window_, "Command8");
    }

    void command(const QString& name) { test::command(*window_, name); }
    void clickStarter(Qt::MouseButton button, int row = 0)
    {
        auto& starts = grid("MSFlexGrid1");
        const QPoint cell = starts.visualRect(starts.model()->index(row, 0)).center();
        QTest::mouseClick(window_->windowHandle(), button, {}, starts.viewport()->mapTo(window_.get(), cell));
    }
    static void closeMenu() { QApplication::activePopupWidget()->close(); }
    QWidget& openStartData()
    {
        command("Command3");
        return test::opened("Frame2");
    }
    QWidget& openDelayOf(int dorsal, const QString& gap)
    {
        typeOn(QString::number(dorsal));
        command("submodif3(1)");
        QWidget& dialog = test::opened("Frame8");
        typeOn(gap);
        return dialog;
    }
    /// Presses a button of a side window, and waits until it has closed and the keys are back.
    void finishWith(QWidget& dialog, const QString& button)
    {
        const QPointer<QWidget> closing = &dialog;
        click(dialog, button);
        test::waitUntil([&] { return !closing || !closing->isVisible(); });
        test::opened("FormRavod");
    }
    void connectTimy()
    {
        click(*window_, "Option12");
        QWidget& dialog = test::opened("Frame26");
        test::control<QComboBox>(dialog, "Combo2").setCurrentIndex(2);
        click(dialog, "Option10(0)");
        finishWith(dialog, "Command45");
    }
    static QString saidIn(QWidget& dialog) { return dynamic_cast<platform::Window&>(dialog).said(); }

    platform::Grid& grid(const QString& name) { return test::control<platform::Grid>(*window_, name); }
    int rowsOf(const QString& name) { return grid(name).model()->rowCount(); }
    QString column(const QString& name, int index)
    {
        QStringList cells;
        for (int row = 0; row < rowsOf(name); ++row)
            cells << grid(name).model()->index(row, index).data().toString();
        return cells.join(u' ');
    }
    QString textOf(const QString& name) { return test::find(*window_, name)->property("text").toString(); }
    QString focus() const { return QApplication::focusWidget()->objectName(); }

    test::Clerk clerk_;
    std::unique_ptr<FormRavod> window_;
};

}
