#pragma once
#include <QObject>

#include <chrono>
#include <functional>

namespace common {

/// A figure that follows the last one within this time belongs to the same bib, whatever was touched between them.
constexpr std::chrono::milliseconds pauseBetweenBibs{1500};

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
