#pragma once
#include "capture/reads/reads_poll.h"

#include <functional>

class QTimer;

namespace platform {
class Window;
}

namespace capture {

/// What a timing window does beside taking reads: it looks for them once a second, and says what is wrong until that is
/// over.
class ReadsWatch {
public:
    /// `take` is called between the keys.
    ReadsWatch(platform::Window& window, std::function<void()> look, std::function<void()> take);
    ~ReadsWatch();

    void start();
    /// What has come is still taken.
    void pause();
    void stop();

    void look(ReadsPoll& poll, std::chrono::milliseconds now);
    void takeSoon();
    /// It stands in the window's message line until all is well again.
    void say(const QString& problem);

private:
    platform::Window& window_;
    QTimer* looking_;
    QTimer* taking_;
    QString problem_ = {}; ///< as it was said
};

}
