#include "riders/entry/category_choice.h"

#include <gtest/gtest.h>

namespace riders {

TEST(CategoryChoice, ACategoryIsProposedByTheBirthYear)
{
    std::vector<racedata::Category> categories(3);
    const struct {
        const char* code;
        int from, to;
    } given[] = {{"CADET", 15, 16}, {"OPEN", 17, 99}, {"JUNIO", 17, 18}};
    for (int i = 0; i < 3; ++i) {
        categories[i].categoria = given[i].code;
        categories[i].Edad_Inicial = given[i].from;
        categories[i].Edad_Final = given[i].to;
    }
    const std::pair<const char*, const char*> cases[]
        = {{"ESP20100131", "CADET"}, {"ESP2008", "OPEN"}, {"ESP19000101", "CADET"}, {"", "CADET"}};
    for (const auto& [code, category] : cases)
        EXPECT_EQ(categoryByBirthYear(categories, code, 2025), category) << code;
    EXPECT_EQ(categoryByBirthYear({}, "ESP2008", 2025), "");
    categories[2].categoria = "F-JUN";
    EXPECT_EQ(categoryByBirthYear(categories, "ESP2008", 2025, "F"), "F-JUN");
    EXPECT_EQ(categoryByBirthYear(categories, "ESP2010", 2025, "F"), "CADET") << "there is none for girls";
    categories[1].Edad_Inicial = 19;
    EXPECT_EQ(categoryByBirthYear(categories, "ESP2008", 2025, "M"), "CADET") << "only girls of his age ride";
}

TEST(CategoryChoice, OnlyACategoryChosenAnewDecidesTheSex)
{
    racedata::Rider rider;
    rider.categoria = "ELITE";
    rider.sexe = "F";
    const std::pair<const char*, const char*> choices[]
        = {{"ELITE", "F"}, {"SUB23", "M"}, {"O-FEM", "F"}, {"HOMES", "M"}, {"DONES", "F"}, {"F-ELI", "F"}};
    for (const auto& [category, sex] : choices) {
        chooseCategory(rider, category);
        EXPECT_EQ(rider.sexe, sex) << category;
    }
}

TEST(CategoryChoice, AgesAreThoseOfRiders)
{
    const std::pair<const char*, int> cases[]
        = {{"ESP20150131", 10}, {"ESP20210131", 0}, {"ESP19250131", 0}, {"ESP", 0}, {"40000001", 0}};
    for (const auto& [code, age] : cases)
        EXPECT_EQ(ageOf(code, 2025).value_or(0), age) << code;
}

}
