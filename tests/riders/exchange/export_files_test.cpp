#include "riders/exchange/exchange_fixture.h"
#include "riders/exchange/export_files.h"
#include "riders/listings/registration_list.h"
namespace riders {

TEST_F(Exchange, WhatOthersReadIsExact)
{
    run("UPDATE master SET competicion='P' WHERE id>1");
    run("UPDATE master SET codiUCI='XYZ19900115',sexe='F',federado='N',publicitat='A, "
        "B',categoria='JUNIO',llocsUCI=999,llocsUCIM=12,difTemps='0:05:00' WHERE id=1");
    common::RegistreCursa record;
    record.categoriaCursa = "OPENS";
    const auto linesOfFile = [&](RegistrationFile file) {
        return *platform::readLines(writeRegistrationFile(file, rows(), record, installation().folders()).source);
    };
    EXPECT_EQ(linesOfFile(RegistrationFile::federation),
        QStringList{"1,40000001,Oriol,Vidal Vidal,15/01/1990,JUNIOR,NO,\"A, B\",XYZ,M,,,OPENS,"});
    EXPECT_EQ(linesOfFile(RegistrationFile::uci), QStringList{"3,1,10000001,Vidal Vidal,Oriol,ESP,\"A, B\",W,"});
    EXPECT_EQ(linesOfFile(RegistrationFile::uciWithPoints),
        QStringList{"3,1,10000001,Vidal Vidal,Oriol,JUNIO,ESP,\"A, B\",W,0,0,12,0, 0, 0, 00:05:00"});
    run("UPDATE master SET difTemps='00:05:00' WHERE id=1");
    EXPECT_TRUE(linesOfFile(RegistrationFile::uciWithPoints).at(0).endsWith(", 00:05:00"));
    const QStringList participants = linesOfFile(RegistrationFile::participants);
    EXPECT_EQ(platform::csvFields(participants.at(0)).size(), 72);
    EXPECT_EQ(platform::csvFields(participants.at(1)).size(), 73);

    ListingSource list = ListingSource::of(RiderList(race_, master()), installation());
    list.riders = {rows().back()};
    EXPECT_EQ(registrationList(list, ListVariant::federated).at(7),
        "   1  Vidal Vidal,Oriol                 JUNIO  10000001      ESP  A, B                       -");
    run("UPDATE master SET cognom2='' WHERE id=1");
    list.riders = {rows().back()};
    EXPECT_TRUE(registrationList(list, ListVariant::federated).at(7).startsWith("   1  Vidal,Oriol "));
}

TEST_F(Exchange, FederationsLearnTheSexOfWhoWasGivenNoneFromHisCategory)
{
    const struct {
        RegistrationFile file;
        int field;
        const char* man;
        const char* woman;
    } cases[] = {{RegistrationFile::federation, 9, "H", "M"}, {RegistrationFile::uci, 7, "M", "W"},
        {RegistrationFile::uciWithPoints, 8, "M", "W"}, {RegistrationFile::participants, 6, "M", "F"}};
    run("UPDATE master SET sexe=''");
    for (const bool isWoman : {false, true}) {
        run(isWoman ? "UPDATE master SET categoria='F-ELI'" : "UPDATE master SET categoria='ELITE'");
        for (const auto& c : cases) {
            const auto order = writeRegistrationFile(c.file, rows(), {}, installation().folders());
            const QStringList fields = platform::csvFields(platform::readLines(order.source)->last());
            EXPECT_EQ(fields.at(c.field), isWoman ? c.woman : c.man) << int(c.file);
        }
    }
}

TEST_F(Exchange, FederationsGetNoHalfABirthDate)
{
    run("UPDATE master SET codiUCI='ESP19900000'");
    const auto lastRow = [&](RegistrationFile file) {
        const auto order = writeRegistrationFile(file, rows(), {}, installation().folders());
        return platform::csvFields(platform::readLines(order.source)->last());
    };
    EXPECT_EQ(lastRow(RegistrationFile::federation).at(4), "");
    EXPECT_EQ(lastRow(RegistrationFile::participants).at(5), "1990");
}

TEST_F(Exchange, MailsHaveNinetyRealAddresses)
{
    race_ = race(200, "Gran");
    run("UPDATE master SET eMail=CASE WHEN id>182 THEN ' ' ELSE id||'@example.org' END");
    const auto batches = llistesCorreu(race_->database());
    ASSERT_EQ(batches.size(), 3);
    EXPECT_EQ(batches[2], QStringList({"181@example.org", "182@example.org"}));
}

}
