#pragma once
#include <QByteArray>
#include <QLockFile>
#include <QString>

#include <optional>

namespace platform {

/// What is typed in a window that stores it as a whole when it is left. Until then it is kept beside the window's file,
/// so that neither a crash nor a power cut takes it: the next one on the same computer goes on with it.
class Draft {
public:
    /// `path` is the window's file.
    explicit Draft(const QString& path);
    /// The window was left: what was typed is stored, or the operator has dropped it.
    ~Draft();

    /// What the file held when the typing began. Another computer may have written it since.
    const QByteArray& before() const { return before_; }
    /// Nothing unless a program ended in the middle.
    const std::optional<QByteArray>& leftBehind() const { return leftBehind_; }

    /// Nothing when all that was typed is stored. A second window for the same file keeps none.
    void keep(const std::optional<QByteArray>& typed);

private:
    QString path_;
    QLockFile owner_;
    QByteArray before_;
    std::optional<QByteArray> leftBehind_;
    std::optional<QByteArray> kept_;
};

}
