#include "platform/ui/windows/application.h"
#include "shell/ui/main/inici.h"
#include "support/drives.h"

#include <QLabel>
#include <QProcess>
#include <QTimer>

#include <benchmark/benchmark.h>

/// From the start of the process to a painted main window, beside a Qt window with one word.
/// Each start is a process of its own.
namespace {

/// Ends the program once the window is there.
class Watcher : public QObject {
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Paint)
            QTimer::singleShot(0, qApp, &QCoreApplication::quit);
        return false;
    }
};

int showUntilPainted(QWidget& window)
{
    Watcher watcher;
    window.installEventFilter(&watcher);
    window.setAttribute(Qt::WA_DeleteOnClose, false);
    window.show();
    return QApplication::exec();
}

int startEmpty(int argc, char** argv)
{
    const QApplication application(argc, argv);
    QMainWindow window;
    window.resize(1280, 720);
    window.setCentralWidget(new QLabel("Tascor"));
    return showUntilPainted(window);
}

int startMain(int argc, char** argv)
{
    platform::Application application(argc, argv);
    platform::setLanguage(common::tascor.language);
    application.dress(common::tascor.tint);
    const auto installation = common::Installation::open(common::tascor);
    shell::Inici window(installation);
    return showUntilPainted(window);
}

void start(benchmark::State& state, const char* which)
{
    for (auto _ : state)
        if (QProcess::execute("/proc/self/exe", {which}) != 0)
            state.SkipWithError("the window did not open");
}
BENCHMARK_CAPTURE(start, emptyWindow, "--empty")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(start, mainWindow, "--main")->UseRealTime()->Unit(benchmark::kMillisecond);

}

int main(int argc, char** argv)
{
    const std::string first = argc > 1 ? argv[1] : "";
    if (first == "--empty")
        return startEmpty(argc, argv);
    if (first == "--main")
        return startMain(argc, argv);
    const test::Drives drives(test::Drives::Medium::disk);
    common::Installation::open(common::tascor);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
