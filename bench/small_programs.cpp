#include "capture/decoder/reads_store.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/database.h"
#include "support/drives.h"
#include "tools/spreadsheet/ordered_sheet.h"

#include <QCoreApplication>
#include <QEventLoop>

#include <benchmark/benchmark.h>
#include <xlsxwriter.h>

/// A workbook of 10,000 riders beside the bare library, and how far the stored passings lag behind the decoder.
namespace {

constexpr int riders = 10'000, fields = 38, textFields = 22;

std::vector<QStringList> riderList()
{
    std::vector<QStringList> rows(riders + 1);
    for (int rider = 0; rider <= riders; ++rider)
        for (int field = 0; field < fields; ++field)
            rows[size_t(rider)].append(
                field < textFields ? QString("Núria %1").arg(rider % (1 + field * 450)) : QString::number(rider % 90));
    return rows;
}

void workbook(benchmark::State& state)
{
    QStringList lines;
    for (const QStringList& row : riderList())
        lines.append(row.join(u','));
    const common::WorkbookOrder order{"C:\\riders.txt", {}, "C:\\riders.xlsx", {}, 0, "Inscripcion_2"};
    platform::writeLines(order.source, lines);
    for (auto _ : state)
        platform::writeFormattedWorkbook(order.target, tools::orderedSheet(order, tools::despatxarMode(order.mode)));
}
BENCHMARK(workbook)->UseRealTime()->Unit(benchmark::kMillisecond);

void bareWorkbook(benchmark::State& state)
{
    std::vector<QByteArray> cells;
    for (const QStringList& row : riderList())
        for (const QString& cell : row)
            cells.push_back(cell.toUtf8());
    for (auto _ : state) {
        lxw_workbook* book = workbook_new(platform::realPath("C:\\bare.xlsx").toUtf8().constData());
        lxw_worksheet* page = workbook_add_worksheet(book, nullptr);
        for (size_t cell = 0; cell < cells.size(); ++cell) {
            const auto row = lxw_row_t(cell / fields);
            const auto column = lxw_col_t(cell % fields);
            if (row > 0 && column >= textFields)
                worksheet_write_number(page, row, column, row % 90, nullptr);
            else
                worksheet_write_string(page, row, column, cells[cell].constData(), nullptr);
        }
        workbook_close(book);
    }
}
BENCHMARK(bareWorkbook)->UseRealTime()->Unit(benchmark::kMillisecond);

/// Five seconds of 200 passings each; "mostWaiting" stays small unless the store falls behind.
void passings(benchmark::State& state)
{
    const QString database = "C:\\reads.mdb";
    platform::Database::create(database, "lecturasTRANS");
    capture::ReadsStore store(database);
    int sent = 0, mostWaiting = 0;
    for (auto _ : state) {
        QEventLoop loop;
        QTimer decoder;
        decoder.setTimerType(Qt::PreciseTimer);
        QObject::connect(&decoder, &QTimer::timeout, [&] {
            store.entraCorredorNou({"AB-12345", common::RaceTime(5 * sent)});
            mostWaiting = std::max(mostWaiting, store.waiting());
            if (++sent == 1000)
                loop.quit();
        });
        decoder.start(5);
        loop.exec();
        if (!store.finish())
            state.SkipWithError("passings were left");
    }
    state.counters["mostWaiting"] = mostWaiting;
}
BENCHMARK(passings)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}

int main(int argc, char** argv)
{
    const test::Drives drives(test::Drives::Medium::disk);
    const QCoreApplication application(argc, argv);
    platform::makeFolder("C:\\");
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
