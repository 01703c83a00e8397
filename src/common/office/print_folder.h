#pragma once
#include "common/office/installation.h"

#include <QMap>

namespace common {

/// Stands in every document that the program makes. Other programs put their own mark in its place when they store it.
inline constexpr auto untouchedDocument = "{\\*\\generator Tascor;}";

/// Whose reports lie in the print folder, and which series has standings that are up to date: "clas.txt" and
/// "clasChall.txt" in the program folder say it. The series itself keeps it too, for when one of its races is chosen
/// again, here or on another computer.
class PrintFolder {
public:
    explicit PrintFolder(const Installation& installation);

    bool isOf(const QString& race) const;
    /// The number of the last race that counts in the standings of this series; 0 unless it is the series in work, and
    /// none of its races has been worked on since they were computed.
    int lastInStandings(const QString& series) const;

    /// Another race was chosen: the reports of the last one go. What the operator has made or worked on stays, and so
    /// does a live web page of today until the next race has one.
    void clearUnlessOf(const QString& race) const;
    /// The reports in the folder are this race's.
    void markAsOf(const QString& race) const;
    /// Notes that the reports in the folder are older than the race's data.
    void markOutdated() const;
    void markStandings(const QString& series, int lastRace) const;
    void markStandingsOutdated(const QString& series) const;
    /// The reports of the standings are gone, or about to be replaced, which cannot be done in one step with their
    /// rows. Until they are marked as made, whoever opens the standings makes them anew.
    void markReportsUnderWay() const;
    bool areReportsUnderWay() const;
    void markReportsMade() const;
    /// The race's folder, or the one around it, has a new name. The live web page goes on.
    void follow(const QString& from, const QString& to) const;
    /// The race, or the series around it, was deleted, replaced or given another title: the reports are not its own.
    void forget(const QString& folder) const;

    /// All files by their paths, and whose they are: a run that is given up half-way puts them back.
    using Content = QMap<QString, QByteArray>;
    Content content() const;
    void putBack(const Content& content) const;

private:
    QStringList reports() const;
    QString onThisDrive(const QString& path) const;
    QString race() const;
    QStringList standings() const;
    void forgetStandings(const QString& series) const;

    QString folder_;
    QString raceFile_;
    QString standingsFile_;
    QString livePageFile_;
};

}
