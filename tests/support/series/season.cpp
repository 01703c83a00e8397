#include "support/series/season.h"

#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "common/values/dates.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"

namespace test {

using platform::joined;
using racedata::Rider;

namespace {

QString listOf(Season::Kind kind, const common::Folders& folders)
{
    using enum Season::Kind;
    return kind == points ? folders.challenge : kind == stages ? folders.volta : folders.challengePista;
}

}

Season::Season(const common::Installation& installation, Kind kind, const QString& name)
    : installation_(installation)
    , kind_(kind)
    , folder_(joined(listOf(kind, installation.folders()), name))
{
    platform::makeFolder(folder_);
    platform::copyFile(
        joined(installation.folders().plantilles, files::seriesDatabase), joined(folder_, files::seriesDatabase));
    set([&](common::RegistreChallenge& settings) {
        const bool byPoints = kind != Kind::stages;
        settings.nomChallenge = name.mid(4);
        settings.categoriaChallenge = installation.word(common::RaceCategory::elitesSub23);
        settings.tipus = byPoints ? "puntos" : "tiempo";
        settings.acabar = byPoints ? "no terminar" : "terminar";
        settings.desempatGeneral = byPoints ? "2" : "puntometro";
        settings.ordreGeneral = byPoints ? "[punts] DESC,[llocs] DESC,Ultimaclas,dorsal;"
                                         : "tempstotal,centesimestotals,puntometre,Ultimaclas,dorsal;";
        settings.ordreEquips = byPoints ? "[punts] DESC,[llocs] DESC,primerClas;"
                                        : "tempstotal,centesimestotals,[llocs] DESC,primerClas;";
        settings.repartiment = "todos";
        settings.perGeneral = "si";
        settings.totsCorredors = "S";
    });
}

void Season::set(const std::function<void(common::RegistreChallenge&)>& change) const
{
    common::changeSeriesRecord(folder_, change);
}

QString Season::addRace(std::vector<Rider> riders, std::vector<racedata::Team> teams,
    const std::function<void(common::RegistreCursa&)>& change)
{
    const QDate day = QDate(2026, 4, 1).addDays(races_++);
    common::RegistreCursa record;
    record.titolCursa = "Cursa " + QString::number(races_);
    record.dataCursa = common::storedDate(day);
    record.numEtapa = races_;
    record.tipusCompeticio = kind_ == Kind::stages ? "VOLTES" : "CHALLENGE";
    record.tipusEscenari = "Carretera";
    record.modalitat = installation_.word(common::RaceType::linea);
    record.categoriaCursa = installation_.word(common::RaceCategory::elitesSub23);
    record.categoriesProva = "'ELITE','SUB23','SUB21')";
    record.ordreGeneral = "voltes,tempstotal,centesimesTotals,arribada,IRM,dorsal;";
    record.codiEquips = "33";
    record.grup(1).km = 142.5;
    record.grup(1).voltes = 1;
    if (change)
        change(record);

    const QString folder = joined(folder_, common::raceFolderName(day, record.titolCursa));
    platform::makeFolder(folder);
    platform::copyFile(
        joined(installation_.folders().plantilles, files::raceDatabase), joined(folder, files::raceDatabase));
    for (const QString& file : {files::raceRecord, QString("volta.BAK")})
        platform::writeBytes(joined(folder, file), record.writtenInto(common::RegistreCursa::empty()));
    common::Race(installation_, folder).store(common::Change::riders, [&](platform::Transaction& transaction) {
        for (Rider& rider : riders)
            racedata::addRow(transaction, tables::riders, rider);
        for (racedata::Team& team : teams)
            racedata::addRow(transaction, tables::teams, team);
    });
    return folder;
}

std::shared_ptr<common::Race> Season::race(int number) const
{
    return std::make_shared<common::Race>(installation_, series().raceFolder(number));
}

Rider unplaced(int bib, racedata::Status status)
{
    static const std::vector<Rider> everybody = someRiders(1500);
    Rider rider = everybody.at(size_t(bib - 1));
    rider.retirat = status;
    return rider;
}

Rider timed(int bib, int place, const QString& time)
{
    Rider rider = unplaced(bib, racedata::Status::arrived);
    rider.arribada = rider.clasificacio = place;
    rider.puntometro = place;
    rider.temps = rider.tempsTotal = time;
    return rider;
}

Rider scored(int bib, int place, double points)
{
    Rider rider = timed(bib, place, "03:00:00");
    rider.clasChallenge = place;
    rider.puntsChallenge = points;
    return rider;
}

}
