#include "road/entry_notices.h"

namespace road {

void EntryNotices::quiet()
{
    problem.clear();
    remark.clear();
}

void EntryNotices::refuse(const Objection& objection, const QStringList& keyed)
{
    const auto& [dorsal, reason, isBarred] = objection;
    isBarred ? refusals.addBarred(dorsal, reason) : refusals.add(dorsal, reason);
    problem = reason;
    for (const QString& text : keyed)
        problem = refusals.addKeyed(text);
}

void EntryNotices::addRemark(const QString& more)
{
    remark = (remark + u' ' + more).trimmed();
}

}
