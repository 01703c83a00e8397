#pragma once
#include "common/office/installation.h"

#include <QMap>

namespace common {

/// Stands in every document that the program makes. Other programs put their own mark in its place when they store it.
inline constexpr auto untouchedDocument = "{\\*\\generator Tascor;}";

/// Whose reports lie in the print folder, and whether the standings of its challenge are those
/// after this race: "clas.txt" and "clasChall.txt" in the program folder say it.
class PrintFolder {
public:
    explicit PrintFolder(const Installation& installation);

    bool isOf(const QString& race) const;
    bool hasStandings() const;

    /// Another race was chosen: the reports of the last one go. What the operator has made or worked on stays.
    void clearUnlessOf(const QString& race) const;
    /// The reports in the folder are this race's.
    void markAsOf(const QString& race) const;
    /// Notes that the reports in the folder are older than the race's data.
    void markOutdated() const;
    void markStandings(bool computed) const;
    /// Reports and rows cannot be replaced in one step. Until the standings are marked again as computed, whoever opens
    /// them makes their reports anew: after a power cut they may disagree.
    void markReportsUnderWay() const;
    bool areReportsUnderWay() const;
    /// The race's folder, or the one around it, has a new name.
    void follow(const QString& from, const QString& to) const;
    /// The race, or the series around it, was deleted, replaced or given another title: the reports are not its own.
    void forget(const QString& folder) const;

    /// All files by their paths, and whose they are: a run that is given up half-way puts them back.
    using Content = QMap<QString, QByteArray>;
    Content content() const;
    void putBack(const Content& content) const;

private:
    QStringList reports() const;
    QString race() const;
    QString standingsMark() const;
    bool isOfRaceIn(const QString& folder) const;

    QString folder_;
    QString raceFile_;
    QString standingsFile_;
};

}
