#pragma once
#include "platform/ui/windows/window.h"

namespace mtb {

/// Lines of text to be looked at for a moment while the race goes on. A click, Space, Enter and Esc close it; so does a
/// digit, which is handed back as the beginning of the next bib.
class LinesWindow : public platform::Window {
public:
    LinesWindow(const QString& name, const QString& title, const QStringList& lines, platform::Reply<QString> left,
        QWidget* opener);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void leave() override { leaveWith({}); }

private:
    void leaveWith(const QString& typed);

    platform::Reply<QString> left_;
};

}
