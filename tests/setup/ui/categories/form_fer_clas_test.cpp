#include "setup/ui/categories/form_fer_clas.h"

#include "common/texts.h"
#include "platform/files/paths.h"
#include "racedata/categories/category_table.h"
#include "setup/texts.h"
#include "setup/ui/race/form_dades_inicials.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/office.h"

namespace setup {

class FormFerClasTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = Office::race(0);
        const platform::Database masters(platform::joined(installation().folders().masters, "masters.mdb"));
        auto categories = racedata::readRows<racedata::Category>(masters, "categorias");
        race_->store(common::Change::settings, [&](platform::Transaction& transaction) {
            for (auto& category : categories)
                racedata::addRow(transaction, "categorias", category);
        });
        files_ = SelectionFiles::ofRace(*race_);
        writeSelection(files_.own, {elites, cadets});
    }

    std::unique_ptr<FormFerClas> window()
    {
        auto window = std::make_unique<FormFerClas>(race_, platform::Reply<>(), nullptr);
        test::show(*window);
        return window;
    }

    const CategoryEntry elites = {"ELITES", common::CategorySet({"ELITE", "SUB23"})};
    const CategoryEntry cadets = {"CLASIFICACIO CADETS", common::CategorySet({"CADET"})};
    std::shared_ptr<common::Race> race_;
    SelectionFiles files_;
};

TEST_F(FormFerClasTest, OnlyWhatIsTickedStays)
{
    const auto window = this->window();
    test::press(Qt::Key_Space);
    EXPECT_EQ(readSelection(files_.own)->size(), 2u);
    test::click(*window, "botoImprimir");
    EXPECT_EQ(readSelection(files_.own), CategorySelection({cadets}));
    EXPECT_FALSE(window->isVisible());
}

TEST_F(FormFerClasTest, WhatAnotherComputerHasTakenOutDoesNotComeBack)
{
    const auto window = this->window();
    writeSelection(files_.own, {cadets});
    test::press(Qt::Key_Down);
    test::press(Qt::Key_Space);
    test::click(*window, "botoImprimir");
    EXPECT_EQ(window->said(), text::settingsChangedElsewhere);
    EXPECT_EQ(readSelection(files_.own), CategorySelection({cadets}));
}

TEST_F(FormFerClasTest, ThePresetComesBackAndIsReplacedOnlyWhenAsked)
{
    test::Clerk clerk;
    const auto preset = readSelection(files_.preset);
    const auto window = this->window();
    clerk.answers(text::continuaDesaraConfiguracioTascor, platform::Answer::cancel);
    test::click(*window, "Command1(0)");
    EXPECT_EQ(readSelection(files_.preset), preset);
    clerk.answers(text::continuaDesaraConfiguracioTascor, platform::Answer::ok);
    test::click(*window, "Command1(0)");
    EXPECT_EQ(readSelection(files_.preset), CategorySelection({elites, cadets}));

    writeSelection(files_.preset, {cadets});
    test::click(*window, "Command1(1)");
    EXPECT_EQ(readSelection(files_.own), CategorySelection({cadets}));
}

TEST_F(FormFerClasTest, AnEntryIsMadeOfPickedCategoriesAndATitle)
{
    test::Clerk clerk;
    const auto window = this->window();
    test::click(*window, "Command1(2)");
    QWidget& picker = test::opened("FormTriaCategories");
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(picker.isVisible());

    clerk.enters(text::entraTitolTindraSeleccioCategories, "JOVES");
    test::click(*window, "Command1(2)");
    test::opened("FormTriaCategories");
    test::press(Qt::Key_Space);
    test::press(Qt::Key_Return);
    test::click(*window, "botoImprimir");
    const auto stored = *readSelection(files_.own);
    ASSERT_EQ(stored.size(), 3u);
    EXPECT_EQ(stored[2].title, "JOVES");
    EXPECT_EQ(stored[2].categories.codes().size(), 1);
}

TEST_F(FormFerClasTest, OpensFromTheSettingsOfTheRace)
{
    FormDadesInicials settings(race_, {}, nullptr);
    test::show(settings);
    test::click(settings, "Command10");
    test::opened("FormFerClas").close();
}

}
