#pragma once
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"

#include <QKeyEvent>

namespace tools {

/// The greatest that has its place in the lines.
constexpr int greatestBib = 9999;

/// A bib of the stopwatch. A double click is Enter, and after Enter it keeps the focus for the next rider.
class BibBox : public platform::EntryBox {
public:
    explicit BibBox(const QString& name)
        : EntryBox(name, platform::EntryKind::signedDecimal)
    {
        setAlignment(Qt::AlignCenter);
        platform::enterAtDoubleClick(this);
    }

    int bib() const { return int(std::clamp(platform::leadingNumber(text()), -1e9, 1e9)); }

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        EntryBox::keyPressEvent(event);
        if (platform::isEnter(*event))
            event->accept();
    }
};

}
