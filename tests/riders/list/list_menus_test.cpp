#include "riders/changes/bulk_changes.h"
#include "riders/changes/list_changes.h"
#include "riders/list/list_menus.h"
#include "support/office.h"

namespace riders {

class ListMenusTest : public test::Office {
protected:
    static void each(const std::vector<MenuEntry>& entries, const std::function<void(const MenuEntry&)>& take)
    {
        for (const MenuEntry& entry : entries)
            if (!entry.isLine()) {
                take(entry);
                each(entry.entries, take);
            }
    }

    static bool isOpen(const MenuEntry& entry, const ListState& state)
    {
        return (entry.isMenu() || entry.action != ListAction::none) && state.has(entry.needs);
    }

    QStringList names(const ListSetting& setting) const
    {
        QStringList names;
        each(listMenus(setting, installation().raceCategories()), [&](const MenuEntry& entry) {
            names.append(entry.index < 0 ? QString(entry.name) : QString("%1(%2)").arg(entry.name).arg(entry.index));
        });
        return names;
    }
};

TEST_F(ListMenusTest, EachListHasItsOwnEntriesOnceAndWithACaption)
{
    std::shared_ptr<common::Race> race = this->race(0);
    race->changeRecord([](common::RegistreCursa& record) {
        record.nomClas2 = "*Muntanya";
        record.tipusLlicencies = "P";
    });
    ListSetting ofSeries;
    ofSeries.mode = ListSetting::Mode::master;
    ofSeries.master = "Master_Challenge";
    ofSeries.table = "master";
    const std::pair<const char*, ListSetting> settings[] = {
        {"race", ListSetting::of(*race, racedata::masterOf(*race))},
        {"principal master", ListSetting::ofMaster(racedata::masterNamed(installation(), "Master_Principal"))},
        {"federation", ListSetting::ofMaster(racedata::masterNamed(installation(), "MasterTORV"))},
        {"kind of race", ListSetting::ofMaster(racedata::masterNamed(installation(), "Master_BTT"))},
        {"series", ofSeries},
    };
    struct Expected {
        const char* name;
        const char* in; ///< r, p, f, k, s
    };
    const Expected entries[] = {{"Masteract", "r"}, {"directors", "r"}, {"SubmenuMaster(2)", "pf"},
        {"SubmenuMaster(1)", ""}, {"MenuActualitzarMaster2", "f"}, {"actualM3(1)", "rpfs"}, {"actualM3(4)", "rpfks"},
        {"actualM(2)", "p"}, {"subMasPass(0)", "p"}, {"menuActualitzar3", "rfks"}, {"SepMenuSAncio", "ps"},
        {"menuEdicioFiltro(13)", "pfks"}, {"menuEdicioFiltro(10)", "r"}, {"menuEdicioFiltro(9)", ""},
        {"SubMenuModifEsp2(13)", "r"}, {"menu1(1)", ""}, {"SupMenuEdicio(8)", "r"}, {"subMenuModif(8)", "rpfks"}};
    for (const auto& [title, setting] : settings) {
        SCOPED_TRACE(title);
        const QStringList there = names(setting);
        EXPECT_EQ(QSet<QString>(there.begin(), there.end()).size(), there.size());
        for (const Expected& entry : entries)
            EXPECT_EQ(there.contains(entry.name), QString(entry.in).contains(QChar(title[0]))) << entry.name;
        each(listMenus(setting, installation().raceCategories()), [](const MenuEntry& entry) {
            EXPECT_FALSE(entry.said().isEmpty()) << entry.name << entry.index;
            EXPECT_TRUE(entry.isMenu() || entry.action != ListAction::none) << entry.name << entry.index;
            EXPECT_EQ(entry.action == ListAction::bulkChange, std::holds_alternative<BulkChange>(entry.subject))
                << entry.name << entry.index;
        });
    }
}

TEST_F(ListMenusTest, NoMarkForACupTakesThePlaceOfALegOfARelay)
{
    std::shared_ptr<common::Race> race = this->race(0);
    for (const auto type : {common::RaceType::linea, common::RaceType::teamRelay}) {
        race->changeRecord([&](common::RegistreCursa& record) { record.modalitat = installation().word(type); });
        ListSetting setting = ListSetting::of(*race, racedata::masterOf(*race));
        setting.record.tipusCompeticio = "CHALLENGE";
        const bool isRelay = type == common::RaceType::teamRelay;
        EXPECT_EQ(names(setting).contains("MenuModifMarcarCopas"), !isRelay);
        EXPECT_EQ(holds(listMarks().front().when, setting), !isRelay) << "by double click";
    }
}

TEST_F(ListMenusTest, WhatIsOpenFollowsTheStateOfTheList)
{
    std::shared_ptr<common::Race> race = this->race(0);
    const std::pair<char, ListState> states[] = {{'u', {}}, {'e', {.hasRiders = false}}, {'f', {.isFiltered = true}},
        {'a', {.awaitsRace = true}}, {'s', {.marksSanctions = true}}};
    const struct {
        const char* name;
        int index;
        const char* openIn; ///< usual, empty, filtered, awaiting a race, marking sanctions
    } cases[] = {{"subMenuModif", 1, "ufa"}, {"subMenuModif", 2, "ua"}, {"subMenuModif", 8, "uea"},
        {"SubMenuModifDorsales", 1, "ufa"}, {"directors", -1, "uea"}, {"directors1", 0, "uefa"},
        {"menuEdicio", -1, "ue"}, {"menuEdicioFiltro", 4, "ua"}, {"actualM3", 3, "uefa"},
        {"supmenuimpresion", 5, "ufa"}, {"menuWord", -1, "uea"}, {"pegar", -1, "uefa"}, {"MenuArchivo", -1, "uefas"}};
    const auto menus = listMenus(ListSetting::of(*race, racedata::masterOf(*race)), installation().raceCategories());
    for (const auto& c : cases) {
        QString openIn;
        each(menus, [&](const MenuEntry& entry) {
            for (const auto& [letter, state] : states)
                if (QString(entry.name) == c.name && entry.index == c.index && isOpen(entry, state))
                    openIn += QChar(letter);
        });
        EXPECT_EQ(openIn, c.openIn) << c.name << c.index;
    }
    const auto principal = ListSetting::ofMaster(racedata::masterNamed(installation(), "Master_Principal"));
    each(listMenus(principal, installation().raceCategories()), [](const MenuEntry& entry) {
        if (QString(entry.name) == "SepMenuSAncio")
            EXPECT_TRUE(isOpen(entry, {.marksSanctions = true}));
    });
}

TEST_F(ListMenusTest, BulkChangesReachTheirRiders)
{
    std::shared_ptr<common::Race> race = this->race(0);
    race->changeRecord([](common::RegistreCursa& record) { record.categoriesRepetides = "S"; });
    const auto menus = listMenus(ListSetting::of(*race, racedata::masterOf(*race)), installation().raceCategories());
    ListedRider current;
    current.categoria = "CADET";
    const auto after = [&](const char* name, int index) {
        QStringList rows;
        race->store({}, [&](platform::Transaction& transaction) {
            transaction.run("DELETE FROM master");
            transaction.run("INSERT INTO master (cognom1,categoria,numCursa,preinscrito,federado,hora) VALUES"
                            " ('A','PROM2',1,'X','F','01/01/2099'), ('B','CADET',2,' ','N','')");
        });
        each(menus, [&](const MenuEntry& entry) {
            if (QString(entry.name) == name && entry.index == index)
                changeMany(RiderTable(race), std::get<BulkChange>(entry.subject), current);
        });
        for (const racedata::Rider& rider : ridersOf(*race))
            rows.append(rider.cognom1 + rider.categoria + QString::number(rider.numCursa) + rider.competicion);
        return rows.join(u' ');
    };
    EXPECT_EQ(after("subMenuModif", 7), "APROM21");
    EXPECT_EQ(after("BorraNoEqui", -1), "APROM21");
    EXPECT_EQ(after("menu1", 1), "BCADET2");
    EXPECT_EQ(after("menu1", 4), "APROM20 BCADET0");
    EXPECT_EQ(after("Macros1", 0), "APROM21");
    EXPECT_EQ(after("Menu3", -1), "APRBEN1 BCADET2");
    EXPECT_EQ(after("marcar1", 5), "APROM21C BCADET2P");
}

}
