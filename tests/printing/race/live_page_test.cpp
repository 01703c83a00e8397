#include "printing/race/live_page.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"

namespace printing {

namespace {

racedata::Rider ranked(int place, const QString& time, const QString& surname = "Vidal")
{
    racedata::Rider rider;
    rider.clasificacio = rider.dorsal = place;
    rider.cognom1 = surname;
    rider.temps = rider.tempsGen = time;
    return rider;
}

QString words(const QStringList& lines)
{
    return lines.join(u'\n');
}

TEST(LivePageTest, ShowsGapsOnlyBetweenTimes)
{
    const struct {
        const char* time;
        const char* gap; ///< without one there are no cells
    } cases[] = {
        {"01:00:00", "<em></em>"}, {"01:00:05", "<em>05</em>"}, {"01:01:05", "<em>01:05</em>"},
        {"02:01:05", "<em>1:01:05</em>"}, {"13:01:05", "<em>12:01:05</em>"}, {"", nullptr}, {"99:99:99", nullptr},
        {"00:59:00", nullptr}, // a lap behind
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.time);
        const QString page = words(paginaWebClassificacio({.riders = {ranked(1, "01:00:00"), ranked(2, each.time)}}));
        EXPECT_EQ(page.count("<em>"), each.gap ? 2 : 0);
        if (each.gap)
            EXPECT_TRUE(page.contains(each.gap));
    }
}

TEST(LivePageTest, TellsHowManyLapsSomebodyIsBehindTheFirstOfHisGroup)
{
    LivePage page{
        .riders = {ranked(1, "01:00:00"), ranked(2, "01:00:07"), ranked(1, "00:40:00"), ranked(2, "00:41:05")}};
    page.riders[1].voltes = 1;
    const QString html = words(paginaWebClassificacio(page));
    EXPECT_TRUE(html.contains("<em>1</em>") && html.contains("<em>Vt.</em>"));
    EXPECT_TRUE(html.contains("<em>01:05</em>"));
    EXPECT_FALSE(html.contains("<em>07</em>"));
}

TEST(LivePageTest, WhoIsLessThanASecondBehindIsNotInTheSameTime)
{
    LivePage page{.riders = {ranked(1, "01:00:00"), ranked(2, "01:00:00")}, .withThousandths = true};
    EXPECT_TRUE(words(paginaWebClassificacio(page)).contains(" mt."));
    page.riders[1].centesimes = 990;
    EXPECT_FALSE(words(paginaWebClassificacio(page)).contains(" mt."));
}

TEST(LivePageTest, TellsTheLapOnlyWhereThereAreSeveral)
{
    const auto page = [](std::optional<int> lap, std::optional<int> laps) {
        return words(paginaWebClassificacio({.volta = lap, .voltes = laps}));
    };
    EXPECT_TRUE(page(3, 5).contains("3 - VOLTA"));
    EXPECT_TRUE(page(5, 5).contains("FINAL CURSA"));
    for (const QString& without : {page({}, {}), page(1, 1)})
        EXPECT_FALSE(without.contains("VOLTA") || without.contains("FINAL"));
    EXPECT_TRUE(page(3, 5).contains("Tiempo"));
}

TEST(LivePageTest, WhatIsTypedCannotBecomeATag)
{
    const QString page
        = words(paginaWebClassificacio({.title = "<b>Copa", .riders = {ranked(1, "01:00:00", "<script>Güell")}}));
    EXPECT_FALSE(page.contains("<script>") || page.contains("<b>Copa"));
    EXPECT_TRUE(page.contains("&#60;script&#62;G&#252;ell"));
}

using LivePageInOffice = test::Office;

TEST_F(LivePageInOffice, LiesWhereTheUploadTakesItOnlyOncePublished)
{
    const common::Folders& folders = installation().folders();
    writeLivePage(folders, {.file = LivePage::File::general}, true);
    writeLivePage(folders, {}, false);
    EXPECT_TRUE(platform::exists(platform::joined(folders.impresio, "GeneralWEB.htm")));
    EXPECT_FALSE(platform::exists(platform::joined(folders.impresio, "ClasificacioWEB.htm")));
    EXPECT_TRUE(platform::exists(folders.programa + "\\correos\\ClasificacioWEB.htm"));
}

}

}
