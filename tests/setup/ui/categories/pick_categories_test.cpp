#include "setup/ui/categories/pick_categories.h"

#include "platform/files/paths.h"
#include "platform/ui/grids/tick_grid.h"
#include "platform/ui/windows/window.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace setup {

using common::CategorySet;

/// A race for elite riders and those under 23, with the categories that every new race gets.
class PickCategoriesTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(3);
        const platform::Database masters(platform::joined(installation().folders().masters, "masters.mdb"));
        auto categories = racedata::readRows<racedata::Category>(masters, "categorias");
        platform::Transaction transaction(race_->database());
        for (auto& category : categories)
            racedata::addRow(transaction, "categorias", category);
        transaction.commit();
        test::show(opener_);
    }

    /// Goes to the line that begins with this text and ticks it or takes the tick away.
    void tick(QWidget& picker, const QString& line)
    {
        auto& list = test::control<platform::TickGrid>(picker, "ComboCategories");
        for (int row = 0; row < int(list.lines().size()); ++row)
            if (list.lines()[size_t(row)].cells.first() == line)
                return list.setFocus(), list.goTo(row), test::press(Qt::Key_Space);
        FAIL() << line.toStdString() << " is not offered";
    }

    std::unique_ptr<common::Race> race_;
    platform::Window opener_{"FormProva"};
};

TEST_F(PickCategoriesTest, AGroupIsHandedBackOnlyWhenItIsAccepted)
{
    std::vector<CategorySet> picked;
    const platform::Reply<CategorySet> reply(&opener_, [&](const CategorySet& set) { picked.push_back(set); });

    pickCategories(&opener_, race_->database(), CategorySet({"SUB23"}), reply);
    tick(test::opened("FormTriaCategories"), "ELITE");
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(picked.empty());

    pickCategories(&opener_, race_->database(), CategorySet({"SUB23", "OLD-1"}), reply);
    auto& picker = test::opened("FormTriaCategories");
    tick(picker, "ELITE");
    tick(picker, "SUB23");
    test::press(Qt::Key_Return);
    ASSERT_EQ(picked.size(), 1u);
    EXPECT_EQ(picked[0], CategorySet({"ELITE", "OLD-1"}));
}

TEST_F(PickCategoriesTest, OtherCategoriesStandBehindAButtonAndNothingTickedIsLost)
{
    CategorySet picked;
    pickCategories(&opener_, race_->database(), {}, {&opener_, [&](const CategorySet& set) { picked = set; }});
    auto& picker = test::opened("FormTriaCategories");
    const auto& list = test::control<platform::TickGrid>(picker, "ComboCategories");
    EXPECT_EQ(list.lines().size(), 3u);
    EXPECT_FALSE(test::find(picker, "BotoAceptar")->isEnabled());
    tick(picker, "SUB21");
    test::click(picker, "BotoTotesCategories");
    tick(picker, "JUNIO");
    test::click(picker, "BotoAceptar");
    EXPECT_EQ(picked, CategorySet({"JUNIO", "SUB21"}));
}

TEST_F(PickCategoriesTest, OneCategoryComesWithItsAges)
{
    racedata::Category picked;
    pickCategory(&opener_, race_->database(), {"?", "12 - Vidal", "ELITE"},
        {&opener_, [&](const racedata::Category& category) { picked = category; }});
    tick(test::opened("FormTriaCategories"), "SUB23");
    test::press(Qt::Key_Return);
    EXPECT_EQ(picked.categoria, "SUB23");
    EXPECT_EQ(picked.Edad_Final, 22);

    // Whose code is typed is highlighted, and no other one is accepted.
    pickCategory(&opener_, race_->database(), {"?", "12 - Vidal", "ELITE"},
        {&opener_, [&](const racedata::Category& category) { picked = category; }});
    auto& picker = test::opened("FormTriaCategories");
    test::find(picker, "ComboCategories")->setFocus();
    test::typeOn("SUB21");
    test::click(picker, "BotoAceptar");
    EXPECT_EQ(picked.categoria, "SUB21");
}

}
