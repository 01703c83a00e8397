#pragma once
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "setup/race/store_race.h"
#include "support/office.h"

namespace setup {

using common::RaceCategory;
using common::RaceType;
using common::RegistreCursa;
using platform::joined;

/// Settings that are stored, of races on their own and in series.
class StoreRace : public test::Office {
protected:
    /// A new race gets the name of an earlier day; gives its folder.
    static QString asRidden(const common::Race& race)
    {
        const QString ridden = joined(race.folderAround(), "26-04-18 Primera");
        platform::move(race.folder(), ridden);
        return ridden;
    }
    /// A race whose settings nobody has seen yet, in a list of races or in a series.
    std::unique_ptr<common::Race> newRace(const QString& list, const QString& competition, int number = 1)
    {
        const QString made = race(2)->folder();
        const QString folder = joined(list, platform::nameOf(made));
        platform::makeFolder(list);
        if (folder != made)
            platform::move(made, folder);
        platform::removeFile(joined(folder, "volta.BAK"));
        RegistreCursa record;
        record.titolCursa = "Cursa de prova";
        record.dataCursa = "19/04/26";
        record.tipusCompeticio = competition;
        record.numEtapa = number;
        platform::writeBytes(joined(folder, "volta.dat"), record.writtenInto(RegistreCursa::empty()));
        return std::make_unique<common::Race>(installation(), folder);
    }
    /// Its settings once somebody has chosen this category in the window.
    static RaceEntries entriesAs(RaceCategory category, const common::Race& race)
    {
        RaceEntries entries = RaceEntries::of(race);
        entries.record.categoriaCursa = race.installation().word(category);
        return entries;
    }
    static void storeAll(common::Race& race, const RaceEntries& entries) { desaDadesCursa(race, entries); }
    QString tour()
    {
        const QString folder = joined(installation().folders().volta, "001 Volta");
        platform::makeFolder(folder);
        platform::copyFile(
            joined(installation().folders().plantilles, "challenges.mdb"), joined(folder, "challenges.mdb"));
        return folder;
    }
};

}
