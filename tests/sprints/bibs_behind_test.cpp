#include "sprints/bibs_behind.h"

#include <gtest/gtest.h>

namespace sprints {
namespace {

TEST(BibsBehind, ChangeSidesWhenTheSprintIsPutRight)
{
    const struct {
        const char* what;
        const char* places;
        std::optional<size_t> leftOut;
        const char* behind;
        const char* putRight;
        const char* forNext;
        const char* repeated;
    } cases[] = {
        {"nothing was wrong", "1 2 3 4", {}, "1 5", "1 2 3 4", "1 5", ""},
        {"a refused bib", "1 2 3 77", {}, "5 6", "1 2 3 4", "5 6", ""},
        {"typed again at once", "1 2 3 77", {}, "4", "1 2 3 4", "", "4"},
        {"a bib too many", "1 1 2 3", {}, "4 5 6", "1 2 3 4", "5 6", "4"},
        {"one is left out", "1 2 3 5", 3, "6 7 8", "1 2 3 4", "5 6 7 8", ""},
        {"two are left out", "1 2 5 6", 2, "7 8", "1 2 3 4", "5 6 7 8", ""},
        {"the first of two is put right", "1 2 5 6", 2, "7 8", "1 2 3 6", "5 7 8", ""},
        {"one is left out further in front", "1 3 4 5", 3, "6", "1 2 3 4", "5 6", ""},
        {"one is left out, and the last of this sprint wins the next", "7 2 5 5", 3, "10 1 15", "7 2 12 5", "5 10 1 15",
            ""},
        {"only an Enter too many, and a refused bib behind it", "1 2 77 4", 1, "5", "1 2 3 4", "5", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const auto bibs = [](const char* text) { return QString(text).split(u' ', Qt::SkipEmptyParts); };
        BibsBehind behind;
        for (const QString& bib : bibs(c.behind)) {
            behind.type(bib, bibs(c.places), c.leftOut);
            behind.end();
        }
        EXPECT_EQ(behind.forNext(bibs(c.putRight)), bibs(c.forNext));
        EXPECT_EQ(behind.repeated(bibs(c.putRight)), bibs(c.repeated));
    }
}

TEST(BibsBehind, ABibWithoutItsEnterIsBegunAnewAndThoseThatHaveGivenWayStay)
{
    const QStringList before{"1", "2", "3", "5"}, now{"1", "2", "3", "4"};
    BibsBehind behind;
    behind.type("1", before, 3);
    behind.dropBegun();
    behind.type("1", now);
    behind.type("2", now);
    EXPECT_EQ(behind.forNext(now), (QStringList{"5", "12"}));
}

}
}
