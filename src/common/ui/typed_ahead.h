#pragma once
#include <QObject>

#include <chrono>
#include <functional>
#include <optional>

class QKeyEvent;

namespace common {

bool isFigure(const QKeyEvent& key);

/// A figure that comes soon after the last one belongs to the same bib, whatever was touched between them.
class BibUnderWay {
public:
    void goOn();
    void end() { last_ = {}; }
    bool isTyped() const;

private:
    std::optional<std::chrono::milliseconds> last_;
};

/// While it lives, bibs that are typed reach nothing else. The official who goes on typing under a question loses no
/// rider, and the Enter behind a bib does not answer the question.
class TypedAhead : public QObject {
public:
    /// `digits` are those of a bib that still lacks its Enter, before and after.
    TypedAhead(QString& digits, std::function<void(const QString& digits)> entered);

    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    QString& digits_;
    std::function<void(const QString& digits)> entered_;
};

}
