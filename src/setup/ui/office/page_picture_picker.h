#pragma once
#include "platform/ui/controls/picture_view.h"
#include "printing/print_settings.h"

#include <QWidget>

class QButtonGroup;
class QLabel;
class QListWidget;

namespace setup {

/// Replaces the pictures at the top and at the foot of printed pages by others of their folder.
class PagePicturePicker : public QWidget {
public:
    /// Two windows hold this picker, and each has its own object names for these two labels.
    struct Names {
        const char* instruction;
        const char* place; ///< where the picture goes
    };

    /// With `kinds` headers and as many footers.
    PagePicturePicker(const common::Folders& folders, int kinds, const Names& names);

    /// Reads the folder again.
    void refresh();

private:
    QLayout* choices(int kinds);
    printing::PagePlace place() const;
    int kind() const;
    QString picked() const;
    void showStored();
    void store();

    const common::Folders folders_;
    QButtonGroup* slots_;
    QLabel* placeHint_;
    QListWidget* files_;
    platform::PictureView* preview_;
};

}
