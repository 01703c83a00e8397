#include "platform/failure.h"
#include "riders/changes/bulk_changes.h"
#include "riders/changes/leaving.h"
#include "riders/changes/list_changes_fixture.h"
#include "riders/entry/rider_entry.h"
#include "riders/texts.h"

namespace riders {

TEST_F(ListChanges, OnlyWhoWasPickedChangesWhoeverHasTheSameNumbers)
{
    std::shared_ptr<common::Race> race = this->race(0);
    add(race->database(), {rider("A", "", ""), rider("B", "", ""), rider("C", "7", "9"), rider("D", "7", "9")});
    const RiderTable table(race);
    const auto riders = ridersOf(*race);

    posa(table, riders[0], "dorsal", 5);
    posa(table, riders[2], "dorsal", 6);
    EXPECT_EQ(shown(race->database(), "dorsal"), "5 0 6 0");
    commuta(table, listMarks()[1], riders[3].id, 0);
    EXPECT_EQ(shown(race->database(), "fecha"), "   *");
    cambiaXip(table, riders[2], "X");
    EXPECT_EQ(shown(race->database(), "nTransponder"), "  X ");
    sanciona(table, riders[3], QDate(2026, 5, 1));
    EXPECT_EQ(shown(race->database(), "hora"), "   01/05/2026");

    RiderEntry entry(table, installation());
    entry.begin({riders[3].id});
    entry.typed.DNI = "10";
    entry.store();
    EXPECT_EQ(shown(race->database(), "DNI"), "  9 10");

    EXPECT_TRUE(esborraCorredors(table, {riders[0], riders[2]}).isEmpty());
    EXPECT_EQ(shown(race->database()), "B D");
}

TEST_F(ListChanges, ARaceNumberGoesRoundAndAMarkTurnsOver)
{
    std::shared_ptr<common::Race> race = this->race(0);
    add(race->database(), {rider("A", "1", "1")});
    const RiderTable table(race);
    const int id = ridersOf(*race).front().id;
    const auto turned = [&](const char* column, int times) {
        QStringList values;
        for (const ListMark& mark : listMarks())
            if (mark.column == QLatin1String(column))
                for (int i = 0; i < times; ++i) {
                    commuta(table, mark, id, 3);
                    values.append(u'\'' + shown(race->database(), column) + u'\'');
                }
        return values.join(u' ');
    };
    EXPECT_EQ(turned("numCursa", 4), "'1' '2' '3' '1'");
    EXPECT_EQ(turned("copa", 2), "'*' ' '");
    EXPECT_EQ(turned("federado", 2), "'F' 'N'");
    EXPECT_EQ(turned("preinscrito", 2), "'X' ''");
}

TEST_F(ListChanges, WhoeverIsDeletedLeavesEveryStage)
{
    const auto race = tour(3);
    platform::Database second(stage(2)), master(joined(platform::folderOf(race->folder()), "challenges.mdb"));
    for (platform::Database* database : {&race->database(), &second, &master})
        add(*database, {rider("Vidal", "1", "11"), rider("Roca", "2", ""), rider("Puig", "3", "33")});
    platform::writeBytes(stage(3), "no database");

    const auto riders = ridersOf(*race);
    const QStringList unreached = esborraCorredors(RiderTable(race), {riders[0], riders[1]});
    EXPECT_EQ(unreached.size(), 1);
    for (const platform::Database* database :
        {&std::as_const(*race).database(), &std::as_const(second), &std::as_const(master)})
        EXPECT_EQ(shown(*database), "Puig");
}

TEST_F(ListChanges, WhatIsTypedForSomebodyWhoWasDeletedMeanwhileIsRefused)
{
    const std::shared_ptr<common::Race> race = this->race(2);
    const RiderList list(race, racedata::masterOf(*race));
    const RiderTable& table = list.table();
    const Rider rider = ridersOf(*race)[0];
    esborraCorredors(table, {rider});
    const std::pair<const char*, std::function<void()>> entries[] = {
        {"bib", [&] { cambiaDorsal(list, rider, "9", Leg::asBefore); }},
        {"category", [&] { canviaCategoria(list, rider, "JUNIO"); }},
        {"chip", [&] { cambiaXip(table, rider, "77"); }},
        {"sanction", [&] { sanciona(table, rider, QDate(2026, 10, 4)); }},
        {"column", [&] { posa(table, rider, "preinscrito", "X"); }},
    };
    for (const auto& [entry, store] : entries)
        EXPECT_THROW(store(), platform::Failure) << entry;
}

TEST_F(ListChanges, WhoeverIsDeletedIsNoLongerCountedAsClassified)
{
    std::shared_ptr<common::Race> race = this->race(3);
    race->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='' WHERE dorsal<3"); });
    const auto counted = [&] {
        leaveList(RiderTable(race), QDate::currentDate());
        return std::pair(race->record().inscrits, race->record().classificats);
    };
    EXPECT_EQ(counted(), std::pair(3, 2));
    const auto riders = ridersOf(*race);
    EXPECT_TRUE(bulk::deleteNotPreRegistered.lossIn(RiderTable(race), {})
                    .question.endsWith(text::deletionTakesResults + u'\n' + common::bibAndFullName(riders[0]) + u'\n'
                        + common::bibAndFullName(riders[1])));
    esborraCorredors(RiderTable(race), {riders[0]});
    EXPECT_EQ(counted(), std::pair(2, 1));
}

}
