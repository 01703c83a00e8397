#pragma once
#include <QObject>

#include <functional>

namespace mtb {

/// While it lives, bibs that are typed reach nothing else. The official who goes on typing under a question loses no
/// rider, and the Enter behind a bib does not answer the question.
class TypedAhead : public QObject {
public:
    explicit TypedAhead(std::function<void(int dorsal)> entered);

    /// Of a bib that still lacks its Enter.
    const QString& digits() const { return digits_; }

    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    std::function<void(int dorsal)> entered_;
    QString digits_;
};

}
