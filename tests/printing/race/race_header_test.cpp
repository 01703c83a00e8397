#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/print_language.h"
#include "printing/race/race_header.h"
#include "support/office.h"

namespace printing {

class RaceHeaderTest : public test::Office {
protected:
    QStringList headerOf(const common::RegistreCursa& record, int race, double premis = 0)
    {
        return escriureDadesCursa(record, race, premis, common::PrintTitles::read(installation().folders().catala));
    }
    /// What stands behind the title, or "-" when the header lacks that line.
    static QString value(const QStringList& lines, const QString& title)
    {
        for (const QString& line : lines)
            if (line.mid(1, 33).trimmed() == title)
                return line.mid(37).trimmed();
        return "-";
    }
};

TEST_F(RaceHeaderTest, HoldsTheRaceLineByLine)
{
    common::RegistreCursa record;
    record.titolCursa = "Clàssica dels Ports";
    record.tipusEscenari = "Carretera";
    record.dataCursa = "19/04/26";
    record.grup(1).km = 142.5;
    record.grup(1).mitjana = 41.2;
    record.grup(1).tempsGuanyador = "03:27:31";
    record.premisPerDos = "S";
    record.inscrits = 120;
    record.classificats = 98;
    record.foraControl = 4;
    const QStringList lines = headerOf(record, 0, 1500);

    EXPECT_EQ(lines.size(), 22);
    EXPECT_EQ(lines[0], " Clàssica dels Ports" + QString(47, u' '));
    EXPECT_EQ(lines[3], " Data de celebració                : 19/04/26");
    EXPECT_EQ(value(lines, "Quilòmetres totals"), "142,5");
    EXPECT_EQ(value(lines, "Temps per volta"), "-");
    EXPECT_EQ(value(lines, "Velocitat mitjana"), "41,20  Km/h");
    EXPECT_EQ(value(lines, "Total de premis"), "750  Euros");
    EXPECT_EQ(value(lines, "Corredors retirats"), "18");
}

TEST_F(RaceHeaderTest, TakesDistancesFromTheRaceOfTheEvent)
{
    common::RegistreCursa record;
    record.tipusEscenari = "Circuito";
    record.grup(1) = {{}, {}, 20, 4, 5, "00:40:00", 0};
    record.grup(2) = {{}, {}, 15, 0, 5, "00:30:00", 0};
    record.grup(3) = {{}, {}, 10, 2, 0, {}, 0};
    const struct {
        int race;
        QString kilometres, perLap;
    } cases[] = {{0, "20", "00:10:00"}, {1, "20", "00:10:00"}, {2, "15", ""}, {3, "10", "-"}, {4, "-", "-"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.race);
        const QStringList lines = headerOf(record, c.race);
        EXPECT_EQ(value(lines, "Quilòmetres totals"), c.kilometres);
        EXPECT_EQ(value(lines, "Temps per volta"), c.perLap);
    }
}

TEST_F(RaceHeaderTest, ARacePrintsInItsOwnLanguage)
{
    const auto race = this->race(0);
    const struct {
        QString folder, word, category;
    } cases[] = {
        {"C:\\Brunvel\\datos\\frances\\", "frances", "Catégorie des coureurs"},
        {"", "", "Categoria dels corredors"}, // by the general settings
        {"D:\\Altres\\ingles\\", "ingles", "Riders' category"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.folder.toStdString());
        race->changeRecord([&](common::RegistreCursa& record) {
            record.carpetaIdiomaImpresio = c.folder;
            record.idiomaImpresio = c.word;
        });
        EXPECT_EQ(carregaIdiomaImpresio(*race)[Title::ridersCategory], c.category);
    }
    platform::removeFile("C:\\Brunvel\\datos\\ingles\\impresion General cursa.txt");
    EXPECT_THROW(carregaIdiomaImpresio(*race), platform::Failure);
}

}
