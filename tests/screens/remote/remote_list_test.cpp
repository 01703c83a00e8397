#include "screens/remote/remote_list.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"

namespace screens {

namespace {

class RemoteListTest : public test::Office {
protected:
    /// The lap console has classified these bibs.
    void classify(std::initializer_list<int> bibs)
    {
        std::vector<racedata::Rider> ranked;
        for (const int bib : bibs) {
            racedata::Rider rider;
            rider.dorsal = bib;
            rider.cognom1 = "Vidal";
            rider.nom = "Pau";
            rider.categoria = bib % 2 ? "ELITE" : "SUB23";
            rider.temps = QString("01:00:0%1").arg(ranked.size());
            ranked.push_back(rider);
        }
        escriurePantalla(installation(), ranked);
    }
    void publish(const QString& categories)
    {
        race_ = race(1);
        DatPantalla{.title = "Copa", .avisActualitzar = true, .categoriesPantalla = categories}.write(
            installation(), race_->folder());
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

TEST_F(RemoteListTest, GrowsWithTheRaceAndBeginsAnewWhenTheOperatorSaysSo)
{
    const QString& folder = installation().folders().dades;
    list_.emplace(folder);
    EXPECT_FALSE(list_->poll());
    EXPECT_EQ(platform::fileNames(folder, "*antalla.dat"), QStringList()) << "looking makes no files";

    classify({3, 4});
    EXPECT_TRUE(list_->poll());
    classify({5, 3, 4});
    EXPECT_TRUE(list_->poll());
    EXPECT_EQ(bibs(), "1:3 2:4 3:4") << "rows that are shown stay";
    EXPECT_EQ(list_->table(true).rows[1].cells.last(), "+1");

    eraseRemoteRows(installation());
    classify({5, 3, 4, 7});
    publish("'ELITE')");
    EXPECT_TRUE(list_->poll());
    EXPECT_EQ(bibs(), "1:5 2:3 3:7");
    EXPECT_FALSE(DatPantalla::read(folder)->avisActualitzar);
    EXPECT_EQ(DatPantalla::read(folder)->categoriesPantalla, "'ELITE')");
    EXPECT_FALSE(list_->poll());
}

TEST_F(RemoteListTest, NeverHoldsRidersOfTwoRaces)
{
    list_.emplace(installation().folders().dades);
    const struct {
        const char* title;
        const char* shown;
    } next[] = {{"Copa", "1:5"}, {"Another event", "1:5 2:6"}};
    for (const auto& [title, shown] : next) {
        classify({1, 2, 3});
        publish("'ELITE')");
        list_->poll();
        beginRemoteList(installation(), race_->folder(), title);
        classify({5, 6});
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
