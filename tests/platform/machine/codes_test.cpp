#include "platform/machine/codes.h"

#include "platform/failure.h"
#include "support/printed.h"
#include "support/reading/readers.h"

#include <gtest/gtest.h>

namespace platform {

TEST(Codes, AreReadBackByAnotherDecoder)
{
    for (const QString& content : {QString("Año 1\nhttps://example.org/?a=1&b=ç"), QString(700, u'€')})
        EXPECT_EQ(test::scanned(qrCode(content, 254)), content);
    const QImage bars = barCode("ES-0012345x");
    EXPECT_EQ(test::scanned(bars.scaled(bars.width() * 3, 60)), "ES-0012345x");

    EXPECT_THROW(qrCode({}, 254), Failure);
    EXPECT_THROW(barCode("Ñ"), Failure);
}

}
