#include "common/office/print_folder.h"
#include "common/texts.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "platform/text/rich_text.h"
#include "printing/texts.h"
#include "printing/ui/form_rich_text.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/desk/hands.h"
#include "support/drafts.h"
#include "support/office.h"

#include <QTextEdit>

namespace printing {

class RichTextWindow : public test::Office {
protected:
    std::unique_ptr<FormRichText> open(const TextFile& file)
    {
        auto window = std::make_unique<FormRichText>(installation().folders(), file, nullptr);
        test::show(*window);
        return window;
    }
    static QTextEdit& text(QWidget& window) { return test::control<QTextEdit>(window, "RichTextBox1"); }

    const QString notes_ = "C:\\Brunvel\\Observacions.txt";
    test::Desktop desktop_;
    test::Clerk clerk_;
};

TEST_F(RichTextWindow, NotesAreStoredByTheCloseButtonOnly)
{
    const TextFile file{.path = notes_, .title = "Notes", .storedOnClosing = true};
    auto window = open(file);
    test::type(*window, "RichTextBox1", "sortida a les 9");
    clerk_.answers(text::leaveUnstored, platform::Answer::no);
    test::press(Qt::Key_Escape);
    EXPECT_TRUE(window->isVisible());
    text(*window).selectAll();
    test::click(*window, "Toolbar1(12)");
    test::click(*window, "Command2");
    EXPECT_FALSE(window->isVisible());

    window = open(file);
    EXPECT_EQ(text(*window).toPlainText(), "sortida a les 9");
    text(*window).selectAll();
    EXPECT_EQ(text(*window).fontWeight(), QFont::Bold);
    test::click(*window, "Toolbar1(10)");
    clerk_.answers(text::leaveUnstored, platform::Answer::yes);
    test::click(*window, "Toolbar1(26)");
    EXPECT_TRUE(platform::readBytes(notes_)->contains("sortida"));
}

TEST_F(RichTextWindow, WhatIsTypedIntoAReportIsMailedAndNotDroppedUnasked)
{
    const QString report = "C:\\Brunvel\\impresion\\Acta.txt";
    platform::writeLines(report, {"1 Güell"});
    const auto window = open({.path = report, .title = "Acta", .pdf = "C:\\Brunvel\\impresion\\Critèrium - Acta.pdf"});
    test::click(*window, "Toolbar1(3)");
    EXPECT_EQ(desktop_.mails.value(0).attachment, platform::realPath(report));

    text(*window).insertPlainText("Multa: ");
    for (const char* way : {"Command2", "Toolbar1(26)"}) {
        clerk_.answers(text::leaveUnstored, platform::Answer::no);
        test::click(*window, way);
        EXPECT_TRUE(window->isVisible()) << way;
    }
    test::click(*window, "Toolbar1(5)");
    test::click(*window, "Toolbar1(3)");
    const QString sent = "C:\\Brunvel\\impresion\\Critèrium - Acta.txt";
    EXPECT_EQ(desktop_.mails.value(1).attachment, platform::realPath(sent));
    EXPECT_EQ(platform::readLines(sent), QStringList("Multa: 1 Güell"));
    test::click(*window, "Command2");
    EXPECT_FALSE(window->isVisible()) << "it is on paper";
}

TEST_F(RichTextWindow, AHelpPageIsOnlyReadAndClosesUnasked)
{
    const auto window = open({.path = installation().helpFile("Entrada.rtf"), .title = "Entrada"});
    const QString page = text(*window).toPlainText();
    EXPECT_FALSE(page.isEmpty());
    test::type(*window, "RichTextBox1", "a\n");
    EXPECT_EQ(text(*window).toPlainText(), page);
    EXPECT_FALSE(window->findChild<QWidget*>("Toolbar1(9)")) << "pastes";
    test::press(Qt::Key_Escape);
    EXPECT_FALSE(window->isVisible());
}

TEST_F(RichTextWindow, NotesOfTwoComputersAreKeptTogether)
{
    const TextFile file{.path = notes_, .title = "Notes", .storedOnClosing = true};
    platform::writeBytes(notes_, "sortida a les 9");
    const auto reader = open(file), writer = open(file);
    platform::writeBytes(notes_, "sortida a les 9\r\ncarretera tallada");
    test::click(*reader, "Command2");
    EXPECT_EQ(platform::readLines(notes_)->size(), 2) << "who only reads them changes nothing";

    text(*writer).append("metge: Roca");
    test::click(*writer, "Command2");
    EXPECT_TRUE(writer->isVisible());
    test::click(*writer, "Command2");
    EXPECT_FALSE(writer->isVisible());
    EXPECT_EQ(text(*open(file)).toPlainText(), "sortida a les 9\nmetge: Roca\ncarretera tallada");
}

TEST_F(RichTextWindow, NotesThatACrashHasCutShortAreThereAgain)
{
    const TextFile file{.path = notes_, .title = "Notes", .storedOnClosing = true};
    auto window = open(file);
    text(*window).append("metge: Roca");
    test::afterACrash("C:\\Brunvel", [&] {
        clerk_.answers(text::leaveUnstored, platform::Answer::yes);
        window->close();
        window.reset();
    });
    window = open(file);
    EXPECT_FALSE(window->said().isEmpty());
    test::click(*window, "Command2");
    window.reset();
    EXPECT_EQ(text(*open(file)).toPlainText(), "metge: Roca");
}

TEST_F(RichTextWindow, ALoadedFileBecomesTheNotesAndStaysAsItIs)
{
    const QString other = "C:\\Brunvel\\reglament.txt";
    platform::writeLines(other, {"article 1"});
    const auto window = open({.path = notes_, .title = "Notes", .storedOnClosing = true});
    clerk_.chooses(text::carregarFitxer, platform::realPath(other));
    test::click(*window, "Toolbar1(1)");
    text(*window).append("article 2");
    clerk_.chooses(text::carregarFitxer, platform::realPath(other));
    clerk_.answers(text::loadOverUnstored, platform::Answer::no);
    test::click(*window, "Toolbar1(1)");
    test::click(*window, "Command2");
    EXPECT_EQ(platform::readLines(other), QStringList("article 1"));
    EXPECT_TRUE(platform::readBytes(notes_).value_or("").contains("article 2"));
}

TEST_F(RichTextWindow, TypeChosenWithoutASelectionIsThatOfTheLettersTypedNext)
{
    const auto window = open({.path = notes_, .title = "Notes"});
    text(*window).setFontPointSize(10);
    test::click(*window, "Toolbar1(20)");
    test::click(*window, "Toolbar1(13)");
    test::type(*window, "RichTextBox1", "a");
    EXPECT_EQ(text(*window).fontPointSize(), 11);
    EXPECT_TRUE(text(*window).fontItalic());
}

TEST_F(RichTextWindow, FilesAreStoredByTheirEnding)
{
    const QString report = "C:\\Brunvel\\impresion\\Podiums.txt";
    platform::writeLines(report, {"  1  Güell", "  2  Mañà"});
    const auto window = open({.path = report, .title = "Podis"});
    const auto saveAs = [&](const QString& name) {
        clerk_.chooses(text::desar, platform::realPath("C:\\Brunvel\\copias") + u'/' + name);
        test::click(*window, "Toolbar1(2)");
        return platform::readBytes("C:\\Brunvel\\copias\\" + name);
    };
    EXPECT_EQ(saveAs("a.Txt"), platform::toWindows1252(u"  1  Güell\r\n  2  Mañà\r\n"));
    EXPECT_TRUE(platform::isRichText(saveAs("a.RTF").value_or(QByteArray())));
    EXPECT_FALSE(saveAs("a.doc"));
    EXPECT_TRUE(window->said().contains("a.doc"));
    text(*window).insertPlainText("Łódź");
    EXPECT_FALSE(saveAs("b.txt"));
    EXPECT_TRUE(window->said().contains(".rtf"));

    test::click(*window, "Toolbar1(5)");
    EXPECT_EQ(desktop_.opened, QStringList(platform::realPath("C:\\Brunvel\\impresion\\Podis.pdf")));

    // Every race has a file of notes, under one title.
    const QString race = "C:\\Brunvel\\Pruebas\\Critèrium";
    platform::makeFolder(race);
    platform::writeLines(race + "\\Notes.txt", {"Pluja"});
    test::click(*open({.path = race + "\\Notes.txt", .title = "Notes"}), "Toolbar1(5)");
    EXPECT_TRUE(desktop_.opened.last().endsWith("Critèrium - Notes.pdf"));
}

TEST_F(RichTextWindow, AnEditedReportOutlivesTheReportsOfItsRace)
{
    const QString reports = installation().folders().impresio;
    const QString report = platform::joined(reports, "Podiums.txt");
    platform::writeLines(report, {"1 Güell"});
    const auto window
        = open({.path = report, .title = "Podis", .pdf = platform::joined(reports, "Critèrium - Podis.pdf")});
    text(*window).insertPlainText("Corregit: ");
    clerk_.chooses(text::desar, platform::realPath(report));
    test::click(*window, "Toolbar1(2)");
    EXPECT_EQ(platform::readLines(report), QStringList("Corregit: 1 Güell"));
    common::PrintFolder(installation()).clearUnlessOf("una altra cursa");
    EXPECT_FALSE(platform::exists(report));
    const QString copy = "C:\\Brunvel\\copias\\Critèrium - Podis - Podiums.txt";
    EXPECT_EQ(platform::readLines(copy), QStringList("Corregit: 1 Güell"));
    EXPECT_TRUE(window->said().contains(platform::realPath(copy)));
}

TEST_F(RichTextWindow, AnotherFileIsLoadedUnlessItIsNoText)
{
    const auto window = open({.path = notes_, .title = "Notes"});
    const auto load = [&](const QString& name) {
        platform::writeBytes("C:\\Brunvel\\copias\\" + name, "{\\rtf1 hola}");
        clerk_.chooses(text::carregarFitxer, platform::realPath("C:\\Brunvel\\copias\\" + name));
        test::click(*window, "Toolbar1(1)");
    };
    load("a.RTF");
    EXPECT_EQ(text(*window).toPlainText(), "hola");
    text(*window).clear();
    load("b.doc");
    EXPECT_TRUE(window->said().contains("b.doc"));
    EXPECT_EQ(text(*window).toPlainText(), "");
}

}
