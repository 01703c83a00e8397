#include "racedata/clubs/same_club.h"

#include "common/values/names.h"
#include "platform/text/codepage.h"

namespace racedata {

QString clubName(const QString& typed)
{
    return platform::withoutApostrophes(typed).trimmed().left(clubWidth).trimmed();
}

QString clubKey(const QString& club)
{
    return common::nameKey(clubName(club)).remove(u'.').remove(u' ');
}

bool sameClub(const QString& a, const QString& b)
{
    return a == b || clubKey(a) == clubKey(b);
}

}
