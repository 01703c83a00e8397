#include "house/walk.h"

#include "platform/ui/grids/grid.h"
#include "support/desk/hands.h"
#include "support/drives.h"

#include <QApplication>
#include <QFile>

namespace house {

void Walk::SetUp()
{
    test::Drives::clear();
}

void Walk::startTheProgram()
{
    shell::open(common::tascor, installations_);
    test::opened("AAForm3");
    test::press(Qt::Key_Return);
    test::opened("Inici");
}

void Walk::endTheProgram()
{
    test::opened("Inici").close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void Walk::command(const char* window, const char* name)
{
    test::command(test::opened(window), name);
}

void Walk::fillInTheForm(const Entrant& rider)
{
    QWidget& form = test::opened("FormEntradaDades");
    test::type(
        form, "Texto(0)", QString("%1\n%2\n%3\n\n%4\n\n\n").arg(rider.bib, rider.name, rider.surname, rider.licence));
    test::typeOn("19980312\n\nc.c. vallverd\n\n");
    test::click(form, "botoValidarDades");
}

QStringList Walk::listOf(const char* window, std::initializer_list<int> columns)
{
    const QAbstractItemModel& rows = *test::control<platform::Grid>(test::opened(window), "DataGrid1").model();
    test::waitUntil([&] { return rows.rowCount() > 0; });
    QStringList lines;
    for (int row = 0; row < rows.rowCount(); ++row) {
        QStringList cells;
        for (const int column : columns)
            cells << rows.index(row, column).data().toString();
        lines << cells.join(' ');
    }
    return lines;
}

void Walk::print()
{
    test::click(test::opened("FormImpresioGeneral"), "botoImprimir");
    ASSERT_EQ(desktop_.opened.size(), 1);
    QFile sheet(desktop_.opened.front());
    EXPECT_TRUE(sheet.open(QFile::ReadOnly) && sheet.read(4) == "%PDF") << sheet.fileName().toStdString();
}

}
