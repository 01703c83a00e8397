#pragma once
#include <QObject>
#include <QThreadPool>

#include <functional>

namespace platform {

/// Does what may have to wait, for a server or a locked file, one piece after the other beside the
/// windows and without showing itself. Declare it after the members that its work uses: it waits
/// for the piece in hand when it goes, and drops the others.
class Worker {
public:
    Worker();
    ~Worker();

    /// `done` runs in the caller's thread with the message of what `work` threw, empty when all went well.
    void run(std::function<void()> work, std::function<void(const QString& failure)> done);
    /// Waits for all pieces and runs their `done`.
    void finish();

private:
    QObject home_;
    QThreadPool thread_;
};

}
