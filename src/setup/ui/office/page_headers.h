#pragma once
#include "common/office/installation.h"
#include "platform/ui/commands/handlers.h"
#include "platform/ui/controls/picture_view.h"

class QListWidget;

namespace setup {

class PagePicturePicker;

/// The part of the general settings for what stands around the results: headers and footers of
/// printed pages, and the shield of the main window. What is chosen is stored at once.
class PageHeaders : public QWidget {
public:
    /// `shieldStored` lets the main window show the new shield.
    PageHeaders(const common::Folders& folders, platform::Reply<> shieldStored);

    /// Shows again what is stored.
    void refresh();

private:
    QString shieldFolder() const;
    QString pickedShield() const;
    void storeShield();

    const common::Folders folders_;
    const platform::Reply<> shieldStored_;
    PagePicturePicker* pictures_;
    QListWidget* shields_;
    platform::PictureView* shield_;
};

}
