#include "results/ui/official/form_acta.h"

#include "common/office/print_folder.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/entry_box.h"
#include "racedata/entries/registration.h"
#include "racedata/masters/masters.h"
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "support/drafts.h"
#include "support/office.h"
#include "support/series/season.h"

#include <QPlainTextEdit>

namespace results {

class FormActaTest : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        racedata::Masters(installation()).store([](platform::Transaction& transaction) {
            for (const char* category : {"ARNAC", "ELITE"}) {
                racedata::Rider person;
                person.nom = "Núria ";
                person.cognom1 = "Serra ";
                person.cognom2 = "Pla";
                person.categoria = category;
                person.DNI = category;
                racedata::afegeixCorredor(transaction, "master", person);
            }
        });
    }

    FormActa& open(std::shared_ptr<common::Race> race, FormActa::Of of = FormActa::Of::race)
    {
        window_ = std::make_unique<FormActa>(std::move(race), platform::Reply<common::NextJob>(), nullptr, of);
        test::show(*window_);
        return *window_;
    }
    QString text(const QString& name) { return test::control<platform::EntryBox>(*window_, name).text(); }

    test::Clerk clerk_;
    std::unique_ptr<FormActa> window_;
};

TEST_F(FormActaTest, TheOfficialsOfARaceAreFoundAndCloseItsReport)
{
    const std::shared_ptr<common::Race> race = this->race(1);
    const QString report = platform::joined(installation().folders().impresio, "Acta-de-la-Carrera.txt");
    platform::writeLines(report, {"1 Vidal"});
    common::PrintFolder(installation()).markAsOf(race->folder());

    FormActa& window = open(race);
    test::type(window, "Text2(0)", "ser");
    test::click(window, "Command1(0)");
    test::opened("FormSelCognoms");
    test::press(Qt::Key_Return);
    test::waitUntil([&] { return !text("Text3(0)").isEmpty(); });
    EXPECT_EQ(text("Text2(0)"), "Núria,Serra  Pla");
    EXPECT_EQ(text("Text3(0)"), "ARNAC") << "riders are no commissaires";

    // A name that was chosen, or none, lists all commissaires.
    for (const char* official : {"(0)", "(2)"}) {
        test::type(window, "Text3" + QString(official), "x");
        test::click(window, "Command1" + QString(official));
        test::opened("FormSelCognoms");
        test::press(Qt::Key_Return);
        test::waitUntil([&] { return text("Text3" + QString(official)) != "x"; });
        EXPECT_EQ(text("Text2" + QString(official)), "Núria,Serra  Pla");
    }

    test::type(window, "Text2(1)", "12");
    test::click(window, "Command1(1)");
    EXPECT_EQ(text("Text2(1)"), "12") << "a number is no surname";
    EXPECT_FALSE(window.said().isEmpty());

    test::type(window, "Text2(1)", "Pau Vidal\n1Z\n");
    EXPECT_EQ(window.focusWidget()->objectName(), "Text2(2)");
    test::control<QPlainTextEdit>(window, "Text4").setPlainText("Cap \"incidència\"");
    test::click(window, "botoImprimir");
    EXPECT_FALSE(window.isVisible());

    const QStringList block = *platform::readLines(race->file(files::officialRemarks));
    EXPECT_EQ(block[2], " Cap \"incidència\"");
    EXPECT_EQ(*platform::readLines(report), QStringList({"1 Vidal", "", ""}) + block)
        << "the report that waits to be printed has them too";
    open(race);
    EXPECT_EQ(text("Text2(1)"), "Pau Vidal");
    test::control<platform::EntryBox>(*window_, "Text2(1)").setFocus();
    test::press(Qt::Key_Return);
    test::press(Qt::Key_2);
    EXPECT_EQ(text("Text3(1)"), "1Z2");
}

TEST_F(FormActaTest, WhatAnotherComputerHasStoredMeanwhileStays)
{
    const std::shared_ptr<common::Race> race = this->race(1);
    FormActa& window = open(race);
    printing::Acta there;
    there.incidents = "Caiguda al km 40";
    there.officials[1].name = "Marc Roca";
    there.write(race->folder());
    test::type(window, "Text2(0)", "Pau Vidal");
    test::click(window, "botoImprimir");
    there.officials[0].name = "Pau Vidal";
    EXPECT_EQ(printing::Acta::read(race->folder()), there);
}

TEST_F(FormActaTest, WhatTwoComputersWriteInOnePlaceIsSeenBeforeItIsStored)
{
    const std::shared_ptr<common::Race> race = this->race(1);
    printing::Acta acta;
    acta.incidents = "Caiguda al km 100";
    acta.write(race->folder());
    FormActa& window = open(race);
    auto& incidents = test::control<QPlainTextEdit>(window, "Text4");
    incidents.setPlainText("Caiguda al km 100\nDescalificat el dorsal 9");
    test::type(window, "Text2(0)", "Pau Vidal");
    acta.incidents += "\nMulta al dorsal 5";
    acta.officials[0].name = "Marc Roca";
    acta.officials[3].name = "Lluc Mas";
    acta.write(race->folder());
    test::click(window, "botoImprimir");
    EXPECT_TRUE(window.isVisible());
    EXPECT_TRUE(window.said().contains("Marc Roca") && window.said().contains("Pau Vidal"));
    test::type(window, "Text2(0)", "Pau Vidal");
    EXPECT_EQ(test::control<QLineEdit>(window, "Text2(3)").text(), "Lluc Mas");
    test::click(window, "botoImprimir");
    acta.incidents = "Caiguda al km 100\nDescalificat el dorsal 9\nMulta al dorsal 5";
    acta.officials[0].name = "Pau Vidal";
    EXPECT_EQ(printing::Acta::read(race->folder()), acta);
}

TEST_F(FormActaTest, WhatWasTypedBeforeACrashIsThereAgainAndWhatAnotherComputerHasStoredSinceStays)
{
    const std::shared_ptr<common::Race> race = this->race(1);
    open(race);
    test::type(*window_, "Text2(0)", "Pau Vidal");
    test::control<QPlainTextEdit>(*window_, "Text4").setPlainText("Multa al dorsal 5");
    test::afterACrash(race->folder(), [&] {
        clerk_.answers(text::leaveUnstored, platform::Answer::yes);
        window_->close();
        window_.reset();
    });

    printing::Acta acta;
    acta.officials[3].name = "Lluc Mas";
    acta.write(race->folder());
    FormActa& again = open(race);
    EXPECT_FALSE(again.said().isEmpty());
    test::click(again, "botoImprimir");
    acta.officials[0].name = "Pau Vidal";
    acta.incidents = "Multa al dorsal 5";
    EXPECT_EQ(printing::Acta::read(race->folder()), acta);
    window_.reset();
    EXPECT_TRUE(open(race).said().isEmpty()) << "it is stored";
}

TEST_F(FormActaTest, WhatWasTypedIsNotDroppedWithoutAQuestion)
{
    test::Season season(installation(), test::Season::Kind::points);
    season.addRace(test::someRiders(1));
    FormActa& window = open(season.race(1), FormActa::Of::series);
    test::type(window, "Text2(0)", "Pau");
    clerk_.answers(text::leaveUnstored, platform::Answer::no);
    test::click(window, "BotoCancelar");
    EXPECT_TRUE(window.isVisible());
    clerk_.answers(text::leaveUnstored, platform::Answer::yes);
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(platform::exists(platform::joined(season.folder(), "acta.txt")));

    test::click(open(season.race(1), FormActa::Of::series), "botoImprimir");
    EXPECT_TRUE(platform::exists(platform::joined(season.folder(), "ImpractaChallenge.txt")));
    EXPECT_FALSE(platform::exists(season.race(1)->file("acta.txt")));
}

}
