#include "riders/ui/exchange/import_report.h"

#include "capture/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/windows/window.h"
#include "riders/texts.h"

#include <QGridLayout>
#include <QListWidget>

namespace riders {

namespace {

class ImportReportWindow : public platform::Window {
public:
    ImportReportWindow(QWidget* opener, const QString& file, const QString& purpose, const ImportReport& report,
        platform::Reply<> closed)
        : Window("Frame3", opener)
        , closed_(std::move(closed))
    {
        setTitle(report.outcome(), purpose);
        const QStringList details = report.details();
        auto* lines = platform::named(new QListWidget, "List6");
        lines->setUniformItemSizes(true);
        lines->addItems(details);
        const bool beginsWithLeftOut = report.undone.empty() && !report.leftOut.empty();
        const platform::Text& heading = beginsWithLeftOut ? text::importNotTaken : text::importToCheck;
        sheet(body(), heading, 1)->addWidget(lines, 0, 0);
        addButton("Command8", text::importSaveList, Role::aside, [this, file, details] {
            platform::writeLines(file, details);
            this->report(text::fileWritten.with(file));
        });
        addButton("Command9", text::sortir.caption(), Role::main, [this] { close(); })->setFocus();
        resize(900, 480);
    }

    ~ImportReportWindow() override { closed_(); }

private:
    platform::Reply<> closed_;
};

}

void showImportReport(QWidget* opener, const common::Folders& folders, const QString& purpose,
    const ImportReport& report, platform::Reply<> closed)
{
    platform::Window::open(new ImportReportWindow(
        opener, platform::joined(folders.copies, "No Inscrits.txt"), purpose, report, std::move(closed)));
}

}
