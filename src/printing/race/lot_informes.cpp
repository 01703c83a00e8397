#include "printing/race/lot_informes.h"

#include "platform/files/paths.h"
#include "platform/row_of.h"

namespace printing {

namespace {

enum class Place { print, prizes, mail, race, besideTheRace, drive };

using Kind = ReportFile::Kind;

/// RACE stands for the number of the race in its event, STAGE for its place in a series.
const struct {
    Report report;
    const char16_t* name;
    Place place = Place::print;
    Kind kind = Kind::shared;
} files[] = {
    {Report::general, u"Clasificacion-General.txt"},
    {Report::generalReduida, u"Clasificacion-General-Reducida.txt"},
    {Report::uci, u"Clasificacion-General-UCI.txt"},
    {Report::uciReduida, u"Clasificacion-General-UCI-reducida.txt"},
    {Report::generalCursa, u"Clasificacion-GeneralRACE.txt", Place::print, Kind::numbered},
    {Report::uciCursa, u"Clasificacion-General-UCIRACE.txt", Place::print, Kind::numbered},
    {Report::premis, u"Premios-Clasificacion-General.txt"},
    {Report::llistatPremis, u"Listado_premios_Brunvel.txt", Place::prizes, Kind::gathered},
    {Report::acta, u"Acta-de-la-Carrera.txt"},
    {Report::actaCursa, u"ActaRACE.txt", Place::print, Kind::numbered},
    {Report::podiums, u"Podiums.txt"},
    {Report::fax, u"Fax-Española.txt"},
    {Report::resum, u"Resum-Etapa.txt", Place::print, Kind::gathered},
    {Report::resumCursa, u"Resum-EtapaRACE.txt", Place::print, Kind::numbered},
    {Report::descensos, u"Descensos.txt"},
    {Report::dosColumnes, u"Clas_Dorsal_Etapa.txt"},
    {Report::categories, u"Categoria.txt"},
    {Report::especials, u"Clasificaciones-Especiales.txt"},
    {Report::passos, u"Entrada-Clasificaciones-Especiales.txt"},
    {Report::equips, u"Clasificacion-Equipos.txt"},
    {Report::equipsEtapa, u"Clasificacion-Equipos-STAGE.txt", Place::drive, Kind::copy},
    {Report::equips2, u"Clasificacion-Equipos-2.txt"},
    {Report::copaElits, u"11-Clasificacio-UCI-Elites.txt"},
    {Report::copaJuniors, u"22-Clasificacio-UCI-Juniors.txt"},
    {Report::copaFemines, u"33-Clasificacio-UCI-Femines-Elit.txt"},
    {Report::copaFeminesJuniors, u"44-Clasificacio-UCI-Femines-Juniors.txt"},
    {Report::excel, u"Clasificacion-EXCEL.txt"},
    {Report::federacioGeneral, u"Clasificacion_General_TORV.txt", Place::print, Kind::gathered},
    {Report::federacioCategories, u"Clasificacion_Cat_TORV.txt", Place::print, Kind::gathered},
    {Report::formatUci, u"Clasificacion_Cat_Format_UCI.txt"},
    {Report::primers, u"00STAGEPrimers.txt", Place::besideTheRace},
    {Report::puntsEquips, u"Equips_DATE_TITLE.txt", Place::besideTheRace},
    {Report::dadesCursa, u"dadesCursa Total.txt", Place::race},
    {Report::pagina, u"Clasificacion.htm", Place::mail, Kind::numbered},
};

QString folderOf(Place place, const ClassifiedRace& race, const common::Folders& folders)
{
    switch (place) {
    case Place::print:
        return folders.impresio;
    case Place::prizes:
        return folders.premis;
    case Place::mail:
        return mailFolder(folders);
    case Place::race:
        return race.folder;
    case Place::besideTheRace: // where the series finds those of all its races
        return race.record.isOneDay() ? race.folder : platform::folderOf(race.folder);
    case Place::drive:
        return folders.unitat;
    }
    return {};
}

QString pageOf(int race)
{
    return race > 0 ? QString("Clasificacion-%1.htm").arg(race) : "Clasificacion.htm";
}

QString nameOf(const QString& pattern, Report report, const ClassifiedRace& race)
{
    const QString number = QString::number(race.race);
    if (report == Report::pagina)
        return pageOf(race.race);
    const QString stage = QString::number(race.record.numEtapa);
    return QString(pattern)
        .replace("00STAGE", stage.right(2).rightJustified(2, u'0'))
        .replace("STAGE", stage)
        .replace("RACE", number)
        .replace("DATE", monthFirst(race.record.dataCursa))
        .replace("TITLE", platform::asFileName(race.record.titolCursa.trimmed()));
}

}

void LotInformes::add(std::initializer_list<Report> reports, const QStringList& lines)
{
    for (const Report report : reports)
        add(report, lines);
}

const QStringList& LotInformes::lines(Report report) const
{
    static const QStringList nothing;
    const auto found = lines_.find(report);
    return found == lines_.end() ? nothing : found->second;
}

QString racesSharingPrizes(const common::Folders& folders)
{
    return platform::joined(folders.premis, "llistat_premis.txt");
}

ReportFile fileOf(Report report, const ClassifiedRace& race, const common::Folders& folders)
{
    const auto& file = platform::rowOf(files, report, [](const auto& each) { return each.report; });
    return {platform::joined(folderOf(file.place, race, folders), nameOf(QString::fromUtf16(file.name), report, race)),
        file.kind};
}

QString webPage(int race, const common::Folders& folders)
{
    return platform::joined(mailFolder(folders), pageOf(race));
}

}
