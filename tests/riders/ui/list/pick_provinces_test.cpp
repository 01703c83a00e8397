#include "riders/ui/list/pick_provinces.h"

#include "platform/ui/grids/tick_grid.h"
#include "platform/ui/windows/window.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace riders {

class PickProvincesTest : public test::Office { };

TEST_F(PickProvincesTest, TheyAreThoseOfTheRiders)
{
    const auto race = this->race(3);
    race->store({}, [](platform::Transaction& transaction) {
        transaction.run("UPDATE master SET federacio='Tarvenca' WHERE dorsal<3");
        transaction.run("UPDATE master SET federacio='Àlber' WHERE dorsal=3");
    });
    platform::Window opener("FormProva");
    test::show(opener);
    QStringList picked;
    pickProvinces(&opener, race->database(), "master", {&opener, [&](const QStringList& list) { picked = list; }});
    auto& list = test::control<platform::TickGrid>(test::opened("FormTriaProvincia"), "ComboCategories");
    EXPECT_EQ(list.lines().size(), 2u);
    list.setFocus();
    for (const int line : {1, 0}) {
        list.goTo(line);
        test::press(Qt::Key_Space);
    }
    test::press(Qt::Key_Return);
    EXPECT_EQ(picked, QStringList({"Àlber", "Tarvenca"}));
}

}
