#pragma once
#include <QString>

#include <vector>

/// The lists of clubs and sponsors in the masters folder ("*.csv"), from which other registrations take them.
namespace shell {

struct ListedClub {
    QString club;
    QString publicitat;
    QString line = {}; ///< as the file has it: what else stands there stays
};

std::vector<ListedClub> readClubList(const QString& path);
void writeClubList(const QString& path, const std::vector<ListedClub>& clubs);

/// The same line with another club or sponsor, as long as the riders' columns are.
ListedClub changed(const ListedClub& listed, const QString& club, const QString& publicitat);

}
