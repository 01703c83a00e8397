#include "setup/ui/office/page_headers.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/ui/controls/picture_view.h"
#include "platform/ui/windows/window.h"
#include "printing/texts.h"
#include "setup/texts.h"
#include "setup/ui/office/page_picture_picker.h"

#include <QGridLayout>
#include <QListWidget>
#include <QPushButton>

namespace setup {

using platform::joined;
using platform::named;

namespace {

constexpr auto shieldInUse = "escudo-elegido.jpg";

}

PageHeaders::PageHeaders(const common::Folders& folders, platform::Reply<> shieldStored)
    : folders_(folders)
    , shieldStored_(std::move(shieldStored))
    , pictures_(new PagePicturePicker(folders, printing::pagePictures, {"Label5", "Label6"}))
    , shields_(named(new QListWidget, "File2"))
    , shield_(new platform::PictureView("Image5", {120, 120}))
{
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(16);
    platform::Window::sheet(layout, text::headerAndFooter, 1)->addWidget(pictures_);

    auto* save = named(new QPushButton(QIcon(":/pictures/save.svg"), {}), "Command9");
    save->setToolTip(text::gravaEscutTriat);
    auto* folder = platform::as("quiet", named(new QLabel(shieldFolder()), "Label9"));
    auto* grid = platform::Window::sheet(layout, text::shield);
    grid->addWidget(shields_, 0, 0, 1, 2);
    grid->addWidget(folder, 1, 0, 1, 2);
    grid->addWidget(shield_, 2, 0);
    grid->addWidget(save, 2, 1, Qt::AlignRight | Qt::AlignBottom);
    pictures_->setToolTip(text::opcioPermetElegirEncapcalamentsPeus);
    shields_->setToolTip(text::opcioPermetPersonalitzarEscutIniciEscuts);

    platform::on(save, &QPushButton::clicked, this, [this] { storeShield(); });
    platform::on(shields_, &QListWidget::itemSelectionChanged, this, [this] {
        if (!pickedShield().isEmpty())
            shield_->showFile(pickedShield());
    });
    refresh();
}

void PageHeaders::refresh()
{
    pictures_->refresh();
    shields_->clear();
    shields_->addItems(platform::fileNames(shieldFolder(), "escudo-*.jpg"));
    shield_->showFile(joined(shieldFolder(), shieldInUse));
}

QString PageHeaders::shieldFolder() const
{
    return joined(folders_.dades, "escudos");
}

QString PageHeaders::pickedShield() const
{
    const auto selected = shields_->selectedItems();
    return selected.isEmpty() ? QString() : joined(shieldFolder(), selected.first()->text());
}

void PageHeaders::storeShield()
{
    const QString path = pickedShield();
    if (path.isEmpty())
        return;
    if (!shield_->showFile(path))
        throw platform::Failure(text::notAPicture.with(path));
    platform::copyFile(path, joined(shieldFolder(), shieldInUse));
    shieldStored_();
}

}
