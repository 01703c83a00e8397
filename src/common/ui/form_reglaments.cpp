#include "common/ui/form_reglaments.h"

#include "common/texts.h"
#include "platform/files/paths.h"
#include "platform/ui/operator/documents.h"

#include <QVBoxLayout>

namespace common {

FormReglaments::FormReglaments(const Installation& installation, QWidget* opener)
    : Window("FormReglaments", opener)
    , folder_(installation.folders().reglaments)
    , files_({{text::ruleBookHint, 0, Qt::AlignLeft, [](const QString& name) { return name; }}})
    , grid_(new platform::Grid("File1"))
{
    setTitle(text::reglaments, folder_);
    grid_->setRows(&files_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    const QStringList names = platform::fileNames(folder_);
    files_.show({names.begin(), names.end()});
    grid_->goTo(names.isEmpty() ? -1 : 0);
    body()->addWidget(grid_, 1);
    if (names.isEmpty())
        report(text::noRuleBooks.with(folder_));

    platform::on(grid_, &platform::Grid::chosen, this, [this](int row) {
        if (const QString* name = files_.at(row))
            platform::openDocument(platform::joined(folder_, *name));
    });
    addButton("Command1", text::continuar, Role::main, [this] { close(); });
    grid_->setFocus();
    resize(640, 480);
}

}
