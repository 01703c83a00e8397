#pragma once
#include "platform/failure.h"

#include <QStringList>

namespace common {

/// What a command takes away.
struct Loss {
    QString question = {}; ///< as the official reads it before; empty when he need not be asked
    QStringList going = {}; ///< all of it in words, where the question names only the first or counts them

    QStringList beyond(const Loss& agreed) const;
    /// Before anything goes: a MoreWouldGo when that is more than was `agreed` to.
    void demandNoMoreThan(const Loss& agreed) const;
};

/// Another computer has stored something that would go too, and that nobody was asked about.
class MoreWouldGo : public platform::Failure {
public:
    explicit MoreWouldGo(const QStringList& more);
};

/// For a question about many: the first of them, a line each, and how many more there are.
QStringList firstOf(const QStringList& many);

}
