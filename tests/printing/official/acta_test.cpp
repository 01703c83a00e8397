#include "printing/official/acta.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "printing/official/report_blocks.h"
#include "printing/print_language.h"
#include "support/office.h"

namespace printing {

class ActaTest : public test::Office {
protected:
    std::unique_ptr<common::Race> race_;
    Acta acta_;

    void SetUp() override
    {
        Office::SetUp();
        race_ = race(2);
        race_->changeRecord([](common::RegistreCursa& record) { record.idiomaImpresio = "catala"; });
        acta_.officials[0] = {"Núria,Serra  Pla", "12345678Z"};
        acta_.officials[1] = {"Pau,Vidal", ""};
    }
};

TEST_F(ActaTest, KeepsWhatWasTyped)
{
    acta_.incidents = "El 7 cau a 5\" de la \"volta, final\"\n\n" + QStringList(150, "línia").join(u'\n') + "\"";
    acta_.write(race_->folder());
    EXPECT_EQ(Acta::read(race_->folder()), acta_);

    // Earlier versions did not double the quotes.
    acta_.incidents = "Caiguda a 5\" de meta";
    platform::writeLines(race_->file("acta.txt"),
        QStringList{"\"Caiguda a 5\" de meta\"", "Núria,Serra  Pla", "12345678Z", "Pau,Vidal"} + QStringList(17, ""));
    EXPECT_EQ(Acta::read(race_->folder()), acta_);
    platform::writeLines(race_->file("acta.txt"), {"\"\"", "Núria,Serra  Pla"});
    EXPECT_EQ(Acta::read(race_->folder()).officials[0].name, "Núria,Serra  Pla");
}

TEST_F(ActaTest, ClosesTheReport)
{
    const auto titles = carregaIdiomaImpresio(*race_);
    const QStringList rows = {" Sr/a Núria,Serra  Pla" + QString(37, u' ') + "D.N.I.        : 12345678Z",
        " Sr/a Pau,Vidal" + QString(44, u' ') + "D.N.I.        : ", " Sr/a " + QString(53, u' ') + "D.N.I.        : "};
    const QStringList end
        = {"", " I perquè consti, signem aquesta acta", "", "", "", "", "         El president del jurat"};
    const QStringList officials
        = QStringList{"", " El col·legi de comissaris ha estat format per", ""} + rows.first(2) + end;
    const QStringList toWriteOn(3, u' ' + QString(102, u'.'));
    EXPECT_EQ(closingBlock(acta_, titles), QStringList({" Incidències", ""}) + toWriteOn + officials);

    std::swap(acta_.officials[1], acta_.officials[3]);
    EXPECT_EQ(closingBlock(acta_, titles).mid(8, 5), QStringList({rows[0], rows[2], rows[2], rows[1], ""}));
    EXPECT_EQ(closingBlock({}, titles).mid(8, 2), QStringList({rows[2], ""})) << "to write on";

    acta_.incidents = QStringList(40, "pluja").join(u' ') + "\nsol";
    const QStringList block = closingBlock(acta_, titles);
    EXPECT_EQ(block.mid(2, 4).join(u'|').simplified(),
        QStringList(17, "pluja").join(u' ') + "| " + QStringList(17, "pluja").join(u' ') + "| "
            + QStringList(6, "pluja").join(u' ') + "| sol");

    const QStringList report = {"1 Vidal"};
    const QStringList closed = withClosingBlock(report, {}, block);
    EXPECT_EQ(closed, report + QStringList({"", ""}) + block);
    EXPECT_EQ(withClosingBlock(closed, block, {"altre"}), report + QStringList({"", "", "altre"}));
}

TEST_F(ActaTest, BlocksGoOnOverTheSheets)
{
    ReportSheets sheets({{"Clàssica", "19/04/26"}, "ACTA DE BRUNVEL", {}, {}}, {});
    imprimirClassificacioPunts(sheets, {}, {" La Muntanya", racedata::Special::muntanya});
    std::vector<racedata::Rider> riders = test::someRiders(120);
    for (size_t place = 0; place < riders.size(); ++place) {
        riders[place].clasificacio = int(place) + 1;
        riders[place].puntsMunt = 5;
        riders[place].premiMuntaya = 1000;
    }
    imprimirClassificacioPunts(sheets, riders, {" La Muntanya", racedata::Special::muntanya, 0, WithPrizes::yes});
    imprimirClassificacioPunts(sheets, riders, {"Joves", {}, 3});
    imprimirActaCapcalera(sheets, 10);
    acta_.incidents = "Primera\nSegona";
    imprimirActaSignatures(sheets, acta_);

    const std::vector<Page> pages = sheets.take();
    ASSERT_EQ(pages.size(), 4);
    EXPECT_EQ(pages[1].head.number, "Pagina 2 de 4");
    const auto text = [&](size_t page, const QString& wanted) {
        const auto& texts = pages[page].texts;
        const auto found = std::ranges::find(texts, wanted, &PlacedText::text);
        EXPECT_TRUE(found != texts.end()) << page << ' ' << wanted.toStdString();
        return found == texts.end() ? PlacedText() : *found;
    };
    EXPECT_EQ(pages[0].texts.front().text, "Clasificación de  La Muntanya") << "nothing for a list without riders";
    EXPECT_NEAR(text(0, "1").area.right(), text(0, "12").area.right(), 0.01);
    EXPECT_EQ(text(0, "1000,0 €").area.top(), text(0, "1").area.top());
    for (const Page& page : pages)
        for (const PlacedText& each : page.texts)
            EXPECT_LT(each.area.bottom(), 297 - 8);
    EXPECT_EQ(text(3, "Primera").area.left(), text(3, "Segona").area.left());
    EXPECT_EQ(text(3, "D.  Pau,Vidal").area.left(), text(3, "D.  Núria,Serra  Pla").area.left());
}

}
