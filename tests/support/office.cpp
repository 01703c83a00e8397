#include "support/office.h"

#include "common/race/race_folder.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/drives.h"

namespace test {

using platform::joined;

void Office::SetUp()
{
    Drives::fill([] { common::Installation::open(common::tascor); });
    installation_.emplace(common::Installation::open(common::tascor));
}

void splitInTwo(common::RegistreCursa& event, const QString& first, const QString& second)
{
    event.numGrups = 2;
    event.grup(1).categories = first;
    event.grup(2).categories = second;
}

void unexpected(const QString& message)
{
    ADD_FAILURE() << message.toStdString();
}

std::vector<racedata::Rider> someRiders(int count)
{
    static const QStringList surnames = {"Vidal", "Roca", "Güell", "Muñoz", "Serra", "Puig", "Costa", "Font", "Soler",
        "Mas", "Riera", "Bosch", "Pons", "Camps", "Vila", "Etxeberria", "Gal·la"};
    static const QStringList names
        = {"Oriol", "Marc", "Pau", "Iván", "Àlex", "Jan", "Biel", "Nil", "Aleix", "Èric", "Iker"};
    static const QStringList clubs
        = {"C.C. Vallverd", "U.C. Riudecols", "P.C. Sant Martí", "C.C. Montclar", "U.E. Serrallonga"};
    static const QStringList categories = {"ELITE", "SUB23", "SUB21"};
    std::vector<racedata::Rider> riders;
    for (int i = 0; i < count; ++i) {
        racedata::Rider rider;
        rider.dorsal = i + 1;
        rider.retirat = racedata::Status::notArrived;
        rider.cognom1 = surnames[i % surnames.size()];
        rider.cognom2 = surnames[i / surnames.size() % surnames.size()];
        rider.nom = names[i % names.size()];
        rider.categoria = categories[i % categories.size()];
        rider.club = clubs[i % clubs.size()];
        rider.publicitat = "Taller " + rider.club.section(u' ', -1);
        rider.nacio = "ESP";
        rider.llicencia = QString::number(10000001 + i);
        rider.DNI = QString::number(40000001 + i);
        rider.codiUCI = QString("ESP%1%2%3")
                            .arg(1985 + i % 20)
                            .arg(i % 12 + 1, 2, 10, QChar(u'0'))
                            .arg(i % 28 + 1, 2, 10, QChar(u'0'));
        rider.federado = "F";
        rider.competicion = "C";
        rider.sexe = "M";
        riders.push_back(rider);
    }
    return riders;
}

std::unique_ptr<common::Race> Office::race(int riders, const QString& title)
{
    const QString folder = joined(installation().folders().cursa, common::raceFolderName(QDate(2026, 4, 19), title));
    platform::makeFolder(folder);
    platform::copyFile(joined(installation().folders().plantilles, "cursa.mdb"), joined(folder, "cursa.mdb"));
    common::RegistreCursa record;
    record.titolCursa = title;
    record.dataCursa = "19/04/26";
    record.tipusCompeticio = "DIA";
    record.tipusEscenari = "Carretera";
    record.modalitat = installation().word(common::RaceType::linea);
    record.categoriaCursa = installation().word(common::RaceCategory::elitesSub23);
    record.categoriesProva = "'ELITE','SUB23','SUB21')";
    record.ordreGeneral = "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;";
    record.grup(1).km = 142.5;
    record.grup(1).voltes = 1;
    // The second one says that its settings were accepted.
    for (const char* const file : {"volta.dat", "volta.BAK"})
        platform::writeBytes(joined(folder, file), record.writtenInto(common::RegistreCursa::empty()));

    auto made = std::make_unique<common::Race>(installation(), folder);
    platform::Transaction transaction(made->database());
    for (racedata::Rider& rider : someRiders(riders))
        racedata::addRow(transaction, "master", rider);
    transaction.commit();
    return made;
}

}
