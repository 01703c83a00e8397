#pragma once
#include <QStringList>

#include <vector>

/// The lists of clubs and sponsors in the masters folder, from which other registrations take them: those that the
/// rider list exports ("*.pbl"), and those of spreadsheets ("*.csv"). Each is stored as it came.
namespace shell {

struct ListedClub {
    QString club;
    QString publicitat;
    QString line = {}; ///< as a spreadsheet has it: what else stands there stays
};

/// The names of the files.
QStringList clubListsIn(const QString& folder);
std::vector<ListedClub> readClubList(const QString& path);
void writeClubList(const QString& path, const std::vector<ListedClub>& clubs);

/// The same line with another club or sponsor, as long as the riders' columns are.
ListedClub changed(const ListedClub& listed, const QString& club, const QString& publicitat);

}
