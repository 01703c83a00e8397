#include "platform/failure.h"
#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/tick_grid.h"
#include "platform/ui/windows/window.h"
#include "support/desk/hands.h"

#include <QAbstractItemModelTester>
#include <QBoxLayout>

namespace platform {

namespace {

Column<int> bibColumn()
{
    return {"Dorsal", 4, Qt::AlignRight, [](int bib) { return QString::number(bib); }};
}

}

TEST(GridTest, ItsModelKeepsQtsRulesAlsoWhenEmpty)
{
    Rows<int> rows({bibColumn()});
    Grid grid("DataGrid1");
    grid.setRows(&rows);
    TickGrid ticks("List1", TickGrid::Ticks::several, {{"Nom", 0, Qt::AlignLeft}});
    const QAbstractItemModelTester testers[] = {{&rows, QAbstractItemModelTester::FailureReportingMode::Fatal},
        {ticks.model(), QAbstractItemModelTester::FailureReportingMode::Fatal}};
    for (const size_t count : {0, 3, 5, 5, 2, 0}) {
        rows.show(std::vector<int>(count, 7));
        ticks.show(std::vector<TickGrid::Line>(count, {{"ELITE"}}));
        QTest::keyClick(&grid, Qt::Key_C, Qt::ControlModifier);
        QTest::keyClick(&ticks, Qt::Key_C, Qt::ControlModifier);
    }
    rows.setColumns({});
    rows.show({1});
    EXPECT_FALSE(rows.data({}, Qt::DisplayRole).isValid());
}

TEST(GridTest, ACellsLookLiesOverThatOfItsRow)
{
    Column<int> column = bibColumn();
    column.look = [](int bib) { return bib == 2 ? CellLook{.ink = Qt::red, .bold = true} : CellLook(); };
    Rows<int> rows({column});
    rows.setLook([](int) { return looks::attention; });
    rows.show({1, 2});
    EXPECT_EQ(rows.index(0, 0).data(Qt::ForegroundRole).value<QColor>(), looks::attention.ink);
    EXPECT_EQ(rows.index(1, 0).data(Qt::ForegroundRole).value<QColor>(), QColor(Qt::red));
    EXPECT_EQ(rows.index(1, 0).data(Qt::BackgroundRole).value<QColor>(), looks::attention.ground);
    EXPECT_TRUE(rows.index(1, 0).data(Qt::FontRole).value<QFont>().bold());
}

TEST(GridTest, ARowInSightStaysSoWhenAMessageMakesTheGridLower)
{
    Rows<int> rows({bibColumn()});
    Window window("FormProva");
    auto* grid = new Grid("DataGrid1");
    grid->setRows(&rows);
    window.body()->addWidget(grid);
    rows.show(std::vector<int>(100, 7));
    test::show(window);
    grid->goTo(60);
    window.say("El corredor ja està inscrit");
    QCoreApplication::processEvents();
    EXPECT_TRUE(grid->viewport()->rect().contains(grid->visualRect(grid->currentIndex())));
}

TEST(GridTest, AnEditedCellStaysWithItsEntryWhileRowsArriveAndAfterARefusal)
{
    QStringList stored;
    Column<int> column = bibColumn();
    column.editor = {[] { return new EntryBox("cell", EntryKind::digits); },
        [&](int bib, const QString& typed) {
            if (typed == "99")
                throw Failure("no està inscrit");
            stored << QString("%1>%2").arg(bib).arg(typed);
        }};
    Rows<int> rows({column});
    Window window("FormProva");
    auto* grid = new Grid("DataGrid1");
    grid->setRows(&rows);
    window.body()->addWidget(grid);
    rows.show({11, 12});
    test::show(window);
    grid->setFocus();
    grid->goTo(1);

    test::press(Qt::Key_F2);
    test::typeOn("99\n");
    EXPECT_EQ(window.said(), "no està inscrit");
    test::typeOn("5");
    rows.show({10, 11, 12});
    test::typeOn("7\n");
    EXPECT_TRUE(grid->hasFocus());

    test::press(Qt::Key_F2);
    test::typeOn("3");
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(window.isVisible() && !grid->isEditing());
    EXPECT_EQ(stored, QStringList{"12>57"});

    test::press(Qt::Key_F2);
    test::typeOn("99\t");
    EXPECT_TRUE(grid->isEditing());
    test::typeOn("8\t");
    EXPECT_FALSE(grid->isEditing());
    EXPECT_EQ(stored, QStringList({"12>57", "11>8"}));

    grid->setFocus();
    test::press(Qt::Key_F2);
    rows.showOther({21, 22, 23});
    EXPECT_FALSE(grid->isEditing());
    test::typeOn("4\n");
    EXPECT_EQ(stored.size(), 2) << "a row of another list took what was typed";
}

TEST(GridTest, ADoubleClickInACellThatEnterHasOpenedIsTypedOverAsAWhole)
{
    QString stored;
    Column<QString> column{"Temps", 8, Qt::AlignRight, [](const QString& time) { return time; }};
    column.editor
        = {[] { return new EntryBox("cell"); }, [&](const QString&, const QString& typed) { stored = typed; }};
    Rows<QString> rows({column});
    Window window("FormProva");
    auto* grid = new Grid("DataGrid1");
    grid->setRows(&rows);
    window.body()->addWidget(grid);
    rows.show({"00:52:38"});
    test::show(window);
    grid->editCell(0, 0);
    QWidget* cell = test::find(window, "cell");
    QTest::mouseDClick(cell, Qt::LeftButton);
    const QPointF beside = cell->rect().center() + QPointF(1, 0);
    QMouseEvent moved(
        QEvent::MouseMove, beside, cell->mapToGlobal(beside), Qt::NoButton, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(cell, &moved);
    test::typeOn("00:51:06\n");
    EXPECT_EQ(stored, "00:51:06");
}

TEST(GridTest, AnEditorEndsWhenTheFocusWasPutElsewhereUnderAQuestion)
{
    Column<int> column = bibColumn();
    column.editor = {[] { return new EntryBox("cell", EntryKind::digits); }, [](int, const QString&) {}};
    Rows<int> rows({column});
    Window window("FormProva");
    auto* grid = new Grid("DataGrid1");
    auto* bibs = new EntryBox("Text1", EntryKind::digits);
    grid->setRows(&rows);
    window.body()->addWidget(bibs);
    window.body()->addWidget(grid);
    rows.show({11, 12});
    test::show(window);
    grid->editCell(0, 0);
    {
        Window question("question");
        test::show(question);
        EXPECT_TRUE(grid->isEditing());
        bibs->setFocus();
    }
    test::show(window);
    EXPECT_FALSE(grid->isEditing());
}

TEST(TickGrid, EnterKeepsTheOneAnswerThatWasShown)
{
    TickGrid ticks("List1", TickGrid::Ticks::one, {{"Nom", 0, Qt::AlignLeft}});
    ticks.show({{{"CADET"}}, {{"ELITE"}, true}, {{"SUB23"}}});
    QTest::keyClick(&ticks, Qt::Key_Return);
    EXPECT_EQ(ticks.ticked(), std::vector{1});
    QTest::keyClick(&ticks, Qt::Key_Down);
    QTest::keyClick(&ticks, Qt::Key_Return);
    EXPECT_EQ(ticks.ticked(), std::vector{2});
}

}
