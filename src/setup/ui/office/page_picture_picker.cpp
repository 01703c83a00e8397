#include "setup/ui/office/page_picture_picker.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/ui/controls/picture_view.h"
#include "platform/ui/windows/window.h"
#include "printing/texts.h"
#include "setup/texts.h"

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QImageReader>
#include <QLabel>
#include <QListWidget>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>

namespace setup {

using platform::as;
using platform::named;
using printing::PagePlace;

namespace {

/// All of one size, so that the names stand below each other.
QIcon thumbnailOf(const QString& path, QSize size)
{
    QImageReader reader(platform::realPath(path));
    reader.setScaledSize(reader.size().scaled(size, Qt::KeepAspectRatio));
    QPixmap thumbnail(size);
    thumbnail.fill(Qt::white);
    const QImage picture = reader.read();
    QPainter(&thumbnail).drawImage(0, (size.height() - picture.height()) / 2, picture);
    return thumbnail;
}

/// A small sheet with its picture at the top or at the foot.
QIcon sketchOf(PagePlace place)
{
    QPixmap sheet(48, 64);
    sheet.fill(Qt::white);
    QPainter painter(&sheet);
    painter.fillRect(QRect(6, place == PagePlace::header ? 6 : 48, 36, 10), QColor("#12306B"));
    painter.setPen(QPen(QColor("#B9C1CB"), 2));
    painter.drawRect(1, 1, 46, 62);
    for (int line = 24; line <= 40; line += 8)
        painter.drawLine(8, line, 40, line);
    return sheet;
}

}

PagePicturePicker::PagePicturePicker(const common::Folders& folders, int kinds, const Names& names)
    : folders_(folders)
    , slots_(new QButtonGroup(this))
    , placeHint_(as("quiet", named(new QLabel, names.place)))
    , files_(named(new QListWidget, "File1"))
    , preview_(new platform::PictureView("Image1", {620, 90}))
{
    auto* instruction = named(new platform::Label(text::triaCapsalPeuPaginaGravalPolsant), names.instruction);
    auto* folder = as("quiet", named(new QLabel(printing::pagePictureFolder(folders)), "Label3"));
    auto* save = named(new QPushButton(QIcon(":/pictures/save.svg"), text::desar.trimmed()), "Command7");
    save->setToolTip(text::graveCapcalPeuPaginaTriat);
    platform::on(save, &QPushButton::clicked, this, [this] { store(); });

    auto* chosen = new QHBoxLayout;
    chosen->addWidget(placeHint_, 1);
    chosen->addWidget(save);
    // Two choices fit above the pictures, six stand beside them.
    auto* lists = new QBoxLayout(kinds > 1 ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    lists->setSpacing(kinds > 1 ? 24 : 8);
    files_->setIconSize({140, 28});
    save->setEnabled(false);
    lists->addLayout(choices(kinds));
    lists->addWidget(files_, 1);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(instruction);
    layout->addLayout(lists, 1);
    layout->addWidget(folder);
    layout->addWidget(preview_);
    layout->addLayout(chosen);

    platform::on(slots_, &QButtonGroup::idClicked, this, [this] { showStored(); });
    platform::on(files_, &QListWidget::itemSelectionChanged, this, [this, save] {
        save->setEnabled(!picked().isEmpty());
        if (!picked().isEmpty())
            preview_->showFile(picked());
    });
    refresh();
}

/// A column for the headers and one for the footers; the choices are numbered through.
QLayout* PagePicturePicker::choices(int kinds)
{
    const QString captions[] = {text::capcalera1, text::capcalera2, text::capcalera3};
    const QString places[] = {text::capcaleraSuperior, text::peuDePagina};
    auto* columns = new QHBoxLayout;
    columns->setSpacing(24);
    for (int column = 0; column < 2; ++column) {
        auto* layout = new QVBoxLayout;
        if (kinds > 1)
            layout->addWidget(named(new QLabel(places[column]), "Label2", column));
        for (int kind = 0; kind < kinds; ++kind) {
            const int slot = column * printing::pagePictures + kind;
            auto* choice = named(new QRadioButton(kinds > 1 ? captions[kind] : places[column]), "Option1", slot);
            choice->setIcon(sketchOf(column == 0 ? PagePlace::header : PagePlace::footer));
            choice->setIconSize({24, 32});
            slots_->addButton(choice, slot);
            layout->addWidget(choice);
        }
        layout->addStretch(1);
        columns->addLayout(layout);
    }
    columns->addStretch(1);
    slots_->button(0)->setChecked(true);
    return columns;
}

PagePlace PagePicturePicker::place() const
{
    return slots_->checkedId() < printing::pagePictures ? PagePlace::header : PagePlace::footer;
}

int PagePicturePicker::kind() const
{
    return slots_->checkedId() % printing::pagePictures + 1;
}

QString PagePicturePicker::picked() const
{
    const auto selected = files_->selectedItems();
    return selected.isEmpty() ? QString()
                              : platform::joined(printing::pagePictureFolder(folders_), selected.first()->text());
}

void PagePicturePicker::refresh()
{
    files_->clear();
    const QString folder = printing::pagePictureFolder(folders_);
    for (const QString& name : platform::fileNames(folder, "*.jpg"))
        files_->addItem(new QListWidgetItem(thumbnailOf(platform::joined(folder, name), files_->iconSize()), name));
    showStored();
}

void PagePicturePicker::showStored()
{
    preview_->showFile(printing::pagePicture(folders_, place(), kind()));
    placeHint_->setText(
        place() == PagePlace::header ? text::capsalCollocaraPartSuperior : text::peuPaginaCollocaraPartInferior);
}

void PagePicturePicker::store()
{
    const QString path = picked();
    if (path.isEmpty())
        return;
    if (!preview_->showFile(path))
        throw platform::Failure(text::notAPicture.with(path));
    platform::copyFile(path, printing::pagePicture(folders_, place(), kind()));
    if (auto* owner = dynamic_cast<platform::Window*>(window()))
        owner->report(text::pagePictureStored.with(platform::nameOf(path)));
}

}
