#pragma once
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/timing/arrival_file.h"
#include "riders/changes/list_changes.h"
#include "setup/race/schools_event.h"
#include "support/office.h"

namespace riders {

using platform::joined;
using racedata::Rider;

/// Races of all kinds whose lists of riders are changed.
class ListChanges : public test::Office {
protected:
    static Rider rider(const QString& cognom1, const QString& llicencia, const QString& DNI)
    {
        Rider rider;
        rider.retirat = racedata::Status::notArrived;
        rider.cognom1 = cognom1;
        rider.llicencia = llicencia;
        rider.DNI = DNI;
        rider.categoria = "ELITE";
        rider.competicion = "C";
        return rider;
    }

    static void add(platform::Database& database, const std::vector<Rider>& riders)
    {
        platform::Transaction transaction(database);
        for (Rider one : riders)
            racedata::addRow(transaction, "master", one, racedata::entryColumns());
        transaction.commit();
    }

    /// In place of those who are there.
    static void readIn(const RiderTable& list, const std::vector<Rider>& riders)
    {
        list.store([&](platform::Transaction& transaction) {
            racedata::buidaInscrits(transaction, "master");
            for (Rider one : riders)
                racedata::addRow(transaction, "master", one, racedata::entryColumns());
        });
    }

    static QString shown(
        const platform::Database& database, const QString& column = "cognom1", const QString& table = "master")
    {
        QStringList values;
        for (const QString& value : database.read("SELECT " + column + " FROM " + table + " ORDER BY id", {},
                 [](const platform::Row& row) { return row.text(0); }))
            values.append(value);
        return values.join(u' ');
    }

    /// A stage race with so many stages; this is the first one.
    std::shared_ptr<common::Race> tour(int stages)
    {
        const QString folder = joined(installation().folders().volta, "001 Volta");
        platform::makeFolder(folder);
        platform::copyFile(
            joined(installation().folders().plantilles, "challenges.mdb"), joined(folder, "challenges.mdb"));
        std::shared_ptr<common::Race> first;
        for (int stage = stages; stage >= 1; --stage) {
            first = race(0, "Etapa");
            first->changeRecord([&](common::RegistreCursa& record) {
                record.tipusCompeticio = "VOLTES";
                record.numEtapa = stage;
            });
            first->letGoWhile([&] {
                const QString to = joined(folder, QString("0%1 Etapa").arg(stage));
                platform::move(first->folder(), to);
                return to;
            });
        }
        return first;
    }

    /// Bibs 3, 1, 4 and 99 were the first there.
    static void enterClimb(common::Race& race)
    {
        race.changeRecord([](common::RegistreCursa& record) {
            record.clasMuntanya = "S";
            record.passosMuntanya = common::PassList{{{"Coll", "3ª"}}}.text(common::PassList::Kind::mountain);
        });
        racedata::PassOrder{"Coll", {{"3", 9}, {"1", 8}, {"4", 7}, {"99", 6}}}.write(race.file("MU1 -  Coll.pas"));
    }
    /// The same riders came first there.
    static void enterSprint(const common::Race& race)
    {
        racedata::gravaEsprints(race.file(racedata::sprintFileOf(1)), {{racedata::Sprint{3, 1, 4, 99}}, 1});
    }
    static QString placesAtSprint(const common::Race& race)
    {
        QStringList bibs;
        const auto stored = racedata::llegeixEsprints(race.file(racedata::sprintFileOf(1)));
        for (const int bib : stored.esprints.at(0).value())
            bibs.append(platform::numberOrNothing(bib));
        return bibs.join(u' ');
    }

    using RaceType = common::RaceType;
    struct SchoolRace {
        RaceType type;
        QStringList categories;
    };
    static void divide(common::Race& schools, const std::vector<SchoolRace>& races)
    {
        setup::SchoolsEvent event;
        for (const auto& [type, categories] : races)
            event.curses.push_back({type, common::CategorySet(categories)});
        event.store(schools);
    }
    /// Two riders in each category, with bibs 1 and 2. Those of race 2 have had a sprint, which the second has won.
    std::shared_ptr<common::Race> schoolsEvent()
    {
        std::shared_ptr<common::Race> event = race(6);
        event->changeRecord([word = installation().word(common::RaceCategory::escoles)](
                                common::RegistreCursa& record) { record.categoriaCursa = word; });
        event->store(common::Change::riders, [](platform::Transaction& transaction) {
            transaction.run("UPDATE master SET dorsal=2-id%2,"
                            "categoria=CASE (id-1)/2 WHEN 0 THEN 'ALEVI' WHEN 1 THEN 'INFAN' ELSE 'BENJA' END");
        });
        divide(*event, {{RaceType::linea, {"ALEVI"}}, {RaceType::sprintsPerPunts, {"INFAN"}}});
        racedata::gravaEsprints(event->file(racedata::sprintFileOf(2)), {{racedata::Sprint{2, 1}}, 1});
        return event;
    }
    static void capture(const common::Race& race, const std::vector<racedata::RegistreArribada>& times)
    {
        racedata::arrivalFile(race, {}).rewrite(times);
    }
    static QString capturedBibs(const common::Race& race)
    {
        QStringList bibs;
        for (const racedata::RegistreArribada& time : racedata::arrivalFile(race, {}).read())
            bibs.append(QString::number(time.dorsalEntrada));
        return bibs.join(u' ');
    }
    static QString placesAtClimb(const common::Race& race)
    {
        QStringList bibs;
        const auto order = racedata::PassOrder::read(race.file("MU1 -  Coll.pas"));
        for (const auto& place : order->places)
            bibs.append(place.dorsal);
        return bibs.join(u' ');
    }

    QString stage(int number) const
    {
        return joined(
            joined(joined(installation().folders().volta, "001 Volta"), QString("0%1 Etapa").arg(number)), "cursa.mdb");
    }
};

}
