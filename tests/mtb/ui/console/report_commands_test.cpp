#include "mtb/texts.h"
#include "mtb/ui/console_fixture.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/texts.h"
#include "road/arrival_book.h"

#include <QTabBar>

namespace mtb {

TEST_F(LapConsole, ALapThatIsNoneLeavesTheEarlierListAlone)
{
    start(4, oneGroup(3));
    ride("1@10:00");
    const QString file = platform::joined(installation().folders().impresio, "pasos.txt");
    platform::writeLines(file, {"earlier"});
    for (const QString typed : {"", "1234", "-1", "1,5"}) {
        clerk_.enters(text::entraLaVoltaQueVulguisLlistar, typed);
        menu("subedicio(0)");
        EXPECT_EQ(window_->said().isEmpty(), typed.isEmpty());
    }
    EXPECT_EQ(platform::readLines(file), QStringList{"earlier"});
}

TEST_F(LapConsole, ItsClassificationNamesWhomItLacks)
{
    start(4, twoGroups(2));
    ride("1@10:00 2@10:10");
    test::control<QTabBar>(*window_, "llistes").setCurrentIndex(1); // lists nobody by his result
    road::ArrivalBook(event_, 0).store({}, [](racedata::Arrivals& arrivals) {
        arrivals.posaArribada(4, {at("10:05")});
        arrivals.posaArribada(3, {at("10:15")}); // in the other race
    });
    const std::pair<const char*, const char*> papers[]
        = {{"subedicio(1)", "tiempos.txt"}, {"subedicio(4)", "Total-BTT.txt"}};
    for (const auto& [command, file] : papers) {
        menu(command);
        const QStringList lines
            = platform::readLines(platform::joined(installation().folders().impresio, file)).value();
        EXPECT_EQ(lines.last(), text::withoutCorrections.with(4)) << file;
    }
}

TEST_F(LapConsole, ABibTypedOverTheStatisticsIsAPass)
{
    start(20, oneGroup(3));
    ride("1@10:00");
    menu("Command9");
    test::opened("List1");
    test::typeOn("1");
    test::opened("FormRavodBTT");
    ride("2@10:05");
    EXPECT_EQ(passesOnDisk(1).last(), "12 10:05");
}

TEST_F(LapConsole, TheLapChartFindsOneBibAfterAnother)
{
    start(4, oneGroup(3));
    ride("1@10:00 3@10:05");
    menu("Command5(6)");
    QWidget& chart = test::opened("FormVoltes");
    test::typeOn("1\n3\n");
    EXPECT_TRUE(test::control<QLabel>(chart, "Label2(0)").text().endsWith("--2"));
    test::press(Qt::Key_Escape);
    test::opened("FormRavodBTT");
    EXPECT_EQ(focus(), "Text1");
}

}
