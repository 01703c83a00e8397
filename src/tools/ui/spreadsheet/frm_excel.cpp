#include "tools/ui/spreadsheet/frm_excel.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/commands/handlers.h"
#include "platform/ui/operator/documents.h"
#include "platform/ui/operator/operator.h"
#include "tools/spreadsheet/ordered_sheet.h"
#include "tools/texts.h"

#include <QApplication>
#include <QScopeGuard>
#include <QTimer>
#include <QWindow>

namespace tools {

using namespace platform;
using Saving = WorkbookMode::Saving;

namespace {

struct Job {
    common::WorkbookOrder order;
    const WorkbookMode& mode;
    FormattedSheet sheet;
};

/// The source is read too before the next order may come, which may write it anew.
Job takeJob(const common::Folders& folders)
{
    const common::WorkbookHandOff handOff(folders.programa);
    const auto makeRoom = qScopeGuard([&] { guarded(nullptr, [&] { handOff.markRead(); }); });
    const common::WorkbookOrder order = handOff.read();
    const WorkbookMode& mode = despatxarMode(order.mode);
    return {order, mode, orderedSheet(order, mode)};
}

class InFront : public QObject {
public:
    using QObject::QObject;
    bool eventFilter(QObject* object, QEvent* event) override
    {
        if (event->type() == QEvent::PlatformSurface)
            if (auto* window = qobject_cast<QWindow*>(object))
                window->setFlag(Qt::WindowStaysOnTopHint);
        return false;
    }
};

std::optional<QString> askWhere(const Text& question, const QString& proposed, const char* filter)
{
    return askForFile(nullptr, {question, folderOf(proposed), filter, nameOf(proposed), true});
}

std::optional<QString> saveAsText(const FormattedSheet& sheet, const QString& proposed)
{
    const auto path = askWhere(text::saveAsSeparatedText, proposed, "EXCEL (*.CSV *.csv)");
    if (path)
        writeLines(*path, linesOfSheet(sheet));
    return path;
}

std::optional<QString> desarLlibre(const Job& job, const common::Folders& folders)
{
    const QString proposed = job.mode.fixedName ? joined(folders.copies, job.mode.fixedName) : job.order.target;
    if (job.mode.saving == Saving::askedAsText)
        return saveAsText(job.sheet, proposed);
    // The one of another race may have that name, with what was written into it since.
    const bool isNew = job.mode.saving == Saving::unasked && !exists(proposed);
    const auto path = isNew ? proposed : askWhere(text::saveAsWorkbook, proposed, "EXCEL (*.XLSX *.xlsx *.XLS *.xls)");
    if (!path)
        return {};
    writeFormattedWorkbook(*path, job.sheet);
    if (job.mode.saving == Saving::askedWithCopy)
        saveAsText(job.sheet, job.order.second);
    return path;
}

}

void stayInFront()
{
    qApp->installEventFilter(new InFront(qApp));
}

bool frmExcel(const common::Folders& folders)
{
    Job job = takeJob(folders);
    if (isOneLapTable(job.order, job.mode)
        && !agrees(
            nullptr, {text::listRiderCodes, {}, text::riderCodesTitle, {Answer::ok, Answer::cancel}, Answer::ok}))
        leaveOutRiderCodes(job.sheet);
    const auto saved = desarLlibre(job, folders);
    if (saved)
        openDocument(*saved);
    return saved.has_value();
}

void quitAfterOpening(bool hasOpened)
{
    constexpr int untilItIsKnown = 3000;
    auto* timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, qApp, [] {
        if (!QApplication::activeModalWidget())
            QApplication::quit();
    });
    timer->start(hasOpened ? untilItIsKnown : 0);
}

}
