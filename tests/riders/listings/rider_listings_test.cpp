#include "riders/listings/rider_listings.h"
#include "support/office.h"
#include "support/series/season.h"

namespace riders {

using racedata::Status;

class RiderListingsTest : public test::Office {
protected:
    ListingSource listOf(const std::shared_ptr<common::Race>& race)
    {
        return ListingSource::of(RiderList(race, racedata::masterNamed(installation(), {})), installation());
    }
};

TEST_F(RiderListingsTest, WhoSignsOnForTheNextStageIsStillInTheRace)
{
    test::Season season(installation(), test::Season::Kind::stages);
    const auto notYet = [](int bib) { return test::unplaced(bib, Status::notArrived); };
    season.addRace({notYet(1), notYet(2), notYet(3)});
    season.addRace({notYet(1), test::unplaced(2, Status::withdrawn), notYet(3)});
    const auto signsOn = [&] {
        const SheetListing sheet = sheetOf(Printout::bibGrid, listOf(season.race(1)).atNextStart(), {});
        return sheet.listing.subject.title.trimmed() + ':' + sheet.listing.lines.value(1).remove(u'|').simplified();
    };
    EXPECT_TRUE(signsOn().startsWith("Cursa 1 ")) << signsOn().toStdString();
    EXPECT_TRUE(signsOn().endsWith(":1 2 3")) << signsOn().toStdString();

    season.race(1)->store(common::Change::finishes,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET retirat='' WHERE dorsal<>2"); });
    EXPECT_TRUE(signsOn().startsWith("Cursa 2 ")) << signsOn().toStdString();
    EXPECT_TRUE(signsOn().endsWith(":1 3")) << signsOn().toStdString();

    season.race(1)->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='F',etapaRet=1 WHERE dorsal=3");
    });
    EXPECT_TRUE(signsOn().endsWith(":1")) << "the general has not been made yet";

    const auto set = [&](int race, const char* values) {
        season.race(race)->store(common::Change::finishes, [&](platform::Transaction& transaction) {
            transaction.run(QString("UPDATE master SET %1 WHERE dorsal=3").arg(values));
        });
    };
    set(2, "retirat='R',etapaRet=1");
    EXPECT_TRUE(signsOn().endsWith(":1")) << "the general has handed it on";
    set(1, "retirat='',etapaRet=0");
    EXPECT_TRUE(signsOn().endsWith(":1 3")) << "he has come in after all";
    set(2, "IRM='DNS'");
    EXPECT_TRUE(signsOn().endsWith(":1")) << "he does not start";

    for (const int stage : {1, 2})
        set(stage, "retirat='F',etapaRet=1,IRM=''");
    season.race(2)->store(common::Change::finishes, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET retirat='' WHERE dorsal=1");
        transaction.run("UPDATE master SET etapaRet=1 WHERE dorsal=2");
    });
    EXPECT_TRUE(signsOn().endsWith(":1")) << "the next stage has not been created yet";
    EXPECT_TRUE(signsOn().startsWith("Copa de prova - ")) << signsOn().toStdString();
}

TEST_F(RiderListingsTest, WhoScoresInASpecialClassificationIsMarkedUnderItsName)
{
    const std::shared_ptr<common::Race> race = this->race(2);
    race->changeRecord([](common::RegistreCursa& record) { record.nomClas1 = "*Local"; });
    race->store(common::Change::riders,
        [](platform::Transaction& transaction) { transaction.run("UPDATE master SET clas1='*' WHERE dorsal=2"); });
    const QStringList lines
        = listingOf(RiderListing::scoring, listOf(race), printing::Output::print, {}, installation().folders()).lines;
    const qsizetype column = lines.value(5).indexOf("Local");
    EXPECT_GT(column, 0);
    EXPECT_EQ(lines.value(7).mid(column).trimmed(), "-");
    EXPECT_EQ(lines.value(8).mid(column).trimmed(), "*");
}

TEST_F(RiderListingsTest, APrintoutReplacesNoPdfOfTheOtherMenus)
{
    const ListingSource list = listOf(race(2));
    const auto pdf
        = [&](const printing::Listing& listing) { return printing::pdfOf(listing, installation().folders()); };
    const QString name = listingName("ACCESS inscripció");
    ASSERT_EQ(name, listingName("Imprimir inscripció"));
    EXPECT_NE(pdf(sheetOf(Printout::registration, list, name).listing),
        pdf(listingOf(RiderListing::registration, list, printing::Output::print, name, installation().folders())));
}

TEST_F(RiderListingsTest, AListOfSomeRidersReplacesNoPdfOfOthers)
{
    ListingSource list = listOf(race(2));
    QStringList pdfs;
    for (const char* filter : {"", "Categories: ELITE", "Categories: SUB23"}) {
        list.filter = filter;
        for (const printing::Listing& listing : {sheetOf(Printout::registration, list, "Inscripció").listing,
                 listingOf(RiderListing::registration, list, printing::Output::print, "Inscripció",
                     installation().folders())})
            pdfs << printing::pdfOf(listing, installation().folders());
    }
    EXPECT_EQ(pdfs.removeDuplicates(), 0) << pdfs.join('\n').toStdString();
}

TEST_F(RiderListingsTest, EachRaceOfAnEventHasAPdfOfItsRiders)
{
    const std::shared_ptr<common::Race> event = race(2);
    event->changeRecord([](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); });
    RiderList list(event, racedata::masterNamed(installation(), {}));
    ASSERT_EQ(list.races().size(), 3);
    QStringList pdfs;
    for (const int number : {0, 1, 2}) {
        list.showRace(number);
        pdfs << printing::pdfOf(
            sheetOf(Printout::registration, ListingSource::of(list, installation()), "Inscripció").listing,
            installation().folders());
    }
    EXPECT_EQ(pdfs.removeDuplicates(), 0) << pdfs.join('\n').toStdString();
}

}
