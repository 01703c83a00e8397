#include "setup/categories/category_selection.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"

namespace setup {

class CategorySelectionTest : public test::Office { };

TEST_F(CategorySelectionTest, IsReadAsItWasWritten)
{
    const QString path = "C:\\Brunvel\\Pruebas\\seleccion categorias.txt";
    EXPECT_EQ(readSelection(path), std::nullopt);
    const CategorySelection selection = {
        {"CLASIFICACIO CADETS, 1r i 2n any", common::CategorySet({"CADET"})},
        {"", common::CategorySet({"SUB23", "SUB21"})},
    };
    writeSelection(path, selection);
    EXPECT_EQ(platform::readLines(path),
        QStringList({"CLASIFICACIO CADETS, 1r i 2n any", "('CADET',)", "", "('SUB23','SUB21',)"}));
    EXPECT_EQ(readSelection(path), selection);

    platform::writeLines(path, {"JUNIORS", "('JUNIO',)", "Without its list"});
    EXPECT_FALSE(readSelection(path)) << "it is cut short";
    writeSelection(path, {});
    EXPECT_EQ(readSelection(path), CategorySelection());
}

TEST_F(CategorySelectionTest, ARaceWithoutItsOwnStartsFromTheOneOfItsCategory)
{
    const auto race = this->race(0);
    const SelectionFiles files = SelectionFiles::ofRace(*race);
    const CategorySelection preset = files.read();
    ASSERT_FALSE(preset.empty());
    EXPECT_EQ(readSelection(files.preset), preset);
    writeSelection(files.own, {});
    EXPECT_TRUE(files.read().empty());
}

}
