#include "screens/remote/remote_list.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"

namespace screens {

namespace {

class RemoteListTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(1);
    }

    static std::vector<racedata::Rider> ranked(std::initializer_list<int> bibs)
    {
        std::vector<racedata::Rider> riders;
        for (const int bib : bibs) {
            racedata::Rider rider;
            rider.dorsal = bib;
            rider.cognom1 = "Vidal";
            rider.nom = "Pau";
            rider.categoria = bib % 2 ? "ELITE" : "SUB23";
            rider.temps = QString("01:00:0%1").arg(riders.size());
            riders.push_back(rider);
        }
        return riders;
    }
    /// The lap console has classified these bibs.
    void classify(std::initializer_list<int> bibs, const QString& title = "Copa")
    {
        escriurePantalla(installation(), race_->folder(), title, ranked(bibs));
    }
    void publish(const QString& categories, std::initializer_list<int> bibs)
    {
        beginRemoteList(
            installation(), race_->folder(), {.title = "Copa", .categoriesPantalla = categories}, ranked(bibs));
    }
    QString bibs()
    {
        QStringList bibs;
        for (const ScreenRow& row : list_->table(true).rows)
            bibs.append(row.cells[0] + ":" + row.cells[1]);
        return bibs.join(u' ');
    }

    std::shared_ptr<common::Race> race_;
    std::optional<RemoteList> list_;
};

TEST_F(RemoteListTest, IsFoundWhereTheOtherComputersWholeDriveIsShared)
{
    list_.emplace("R:\\", installation().folders().dades);
    classify({3, 4});
    EXPECT_TRUE(list_->poll());
    EXPECT_EQ(bibs(), "1:3 2:4");
}

TEST_F(RemoteListTest, GrowsWithTheRaceAndBeginsAnewWhereAResultHasChanged)
{
    const QString& folder = installation().folders().dades;
    list_.emplace(folder);
    EXPECT_FALSE(list_->poll());
    EXPECT_EQ(platform::fileNames(folder, "*antalla.dat"), QStringList()) << "looking makes no files";

    const struct {
        std::initializer_list<int> bibs;
        const char* shown;
        bool beginsAnew;
    } classifications[] = {
        {{3, 4}, "1:3 2:4", true},
        {{3, 4, 6}, "1:3 2:4 3:6", false},
        {{5, 3, 4, 6}, "1:5 2:3 3:4 4:6", true}, // he has begun the next lap
        {{5, 4, 6}, "1:5 2:4 3:6", true}, // a pass was deleted
        {{}, "", true},
    };
    for (const auto& [bibs, shown, beginsAnew] : classifications) {
        SCOPED_TRACE(shown);
        classify(bibs);
        EXPECT_EQ(DatPantalla::read(folder)->avisActualitzar, beginsAnew);
        EXPECT_TRUE(list_->poll());
        EXPECT_EQ(this->bibs(), shown);
        EXPECT_FALSE(DatPantalla::read(folder)->avisActualitzar);
        EXPECT_FALSE(list_->poll());
    }

    publish("'ELITE')", {4, 5, 3, 7});
    EXPECT_TRUE(list_->poll());
    EXPECT_EQ(bibs(), "1:5 2:3 3:7");
    EXPECT_EQ(list_->table(true).rows[1].cells.last(), "+1");
    EXPECT_EQ(DatPantalla::read(folder)->categoriesPantalla, "'ELITE')");
}

TEST_F(RemoteListTest, AnotherEventShowsAllItsCategories)
{
    list_.emplace(installation().folders().dades);
    const struct {
        const char* title;
        const char* shown;
    } next[] = {{"Copa", "1:5"}, {"Another event", "1:5 2:6"}};
    for (const auto& [title, shown] : next) {
        publish("'ELITE')", {1, 2, 3});
        list_->poll();
        classify({5, 6}, title);
        EXPECT_TRUE(list_->poll());
        EXPECT_EQ(bibs(), shown);
        EXPECT_EQ(list_->settings().title, title);
    }
}

TEST_F(RemoteListTest, KeepsWhatItShowsWhileTheDriveIsGone)
{
    const QString share = "Z:\\";
    platform::makeFolder(share + "x");
    classify({1, 2});
    platform::copyFile(remoteRows(installation().folders().dades).path(), remoteRows(share).path());
    list_.emplace(share);
    list_->poll();
    platform::removeFile(remoteRows(share).path());
    list_->poll();
    EXPECT_EQ(bibs(), "1:1 2:2");
    platform::copyFile(remoteRows(installation().folders().dades).path(), remoteRows(share).path());
    list_->poll();
    EXPECT_EQ(bibs(), "1:1 2:2");
}

}

}
