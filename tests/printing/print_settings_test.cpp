#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/print_settings.h"
#include "support/office.h"

namespace printing {

class PrintSettingsTest : public test::Office {
protected:
    const common::Folders& folders() const { return installation().folders(); }
    QString file() const { return platform::joined(folders().dades, "nLineas.dat"); }
    void store(const QStringList& lines) { platform::writeLines(file(), lines); }
};

TEST_F(PrintSettingsTest, LinesFollowTheFooterAndWhatTheCallerProposes)
{
    const struct {
        const char* lines;
        int footer;
        int proposed;
        int shown;
        int withFooter;
        int withoutFooter;
    } cases[] = {
        {"65", 4, 0, 65, 63, 65},
        {"63", 1, 0, 63, 63, 65}, // not two lines less at each print
        {"50", 1, 61, 59, 59, 61},
        {"50", 3, 61, 61, 59, 61},
        {"0", 4, 0, 65, 63, 65},
        {"x", 0, 85, 85, 83, 85},
    };
    for (const auto& c : cases) {
        store({c.lines, " 2 ", " 2 ", " 2 ", QString(" %1 ").arg(c.footer), " 2 "});
        PrintOptions options(folders(), {.linesPerPage = c.proposed});
        EXPECT_EQ(options.settings.linesPerPage, c.shown);
        EXPECT_EQ(options.settings.header, 2);
        EXPECT_TRUE(!options.settings.bold && !options.settings.landscape);
        options.chooseFooter(2);
        EXPECT_EQ(options.settings.linesPerPage, c.withFooter);
        options.chooseFooter(noPicture);
        EXPECT_EQ(options.settings.linesPerPage, c.withoutFooter);
    }
}

TEST_F(PrintSettingsTest, OrdinaryPrintsAreRememberedTheOfficialReportIsNot)
{
    PrintOptions official(folders(), {.linesPerPage = 56, .official = true});
    EXPECT_EQ(official.settings.header, 3);
    EXPECT_EQ(official.settings.footer, 3);
    EXPECT_EQ(official.settings.linesPerPage, 56);
    const auto before = platform::readBytes(file());
    official.remember();
    EXPECT_EQ(platform::readBytes(file()), before);

    platform::removeFile(file());
    PrintOptions ordinary(folders(), {});
    ordinary.settings.header = noPicture;
    ordinary.settings.landscape = true;
    ordinary.remember();
    EXPECT_EQ(platform::readBytes(file()), "65\r\n 2 \r\n 4 \r\n 4 \r\n 4 \r\n 2 \r\n");
    EXPECT_EQ(PrintOptions(folders(), {}).settings.header, noPicture);
}

}
