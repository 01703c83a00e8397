#include "platform/files.h"

#include <gtest/gtest.h>

namespace platform {

TEST(Items, AreReadAsTheyWereWritten)
{
    const QStringList items = {"U.C. Riudecols", "Bar \"El Pi\", S.L.", "\"", " amb espais ", "", "2,5", "l'Hospitalet"};
    QString content;
    for (const QString& item : items)
        content += quotedItem(item) + ",";
    EXPECT_EQ(itemsOf(content), items);
}

TEST(Items, EndAtACommaOrWithTheLine)
{
    EXPECT_EQ(itemsOf(" 12 ,\"a,b\" , c\r\n\"\",\"\"\r\n\"open"), (QStringList{"12", "a,b", "c", "", "", "open"}));
}

}
