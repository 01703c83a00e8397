#include "challenge/reports/lot_informes_challenge.h"

#include "printing/official/acta.h"

namespace challenge {

QString fileOf(Report report)
{
    static const std::array<QString, reportCount> names = {
        "Clasificacion-Challenge-Puntos.txt",
        "Clasificacion-Challenge-Puntos-Reducida.txt",
        "Clasificacion-Challenge-Desempates.txt",
        "Clasificacion-Challenge-Puntos-UCI.txt",
        "Clasificacion-Challenge-Puntos-UCI-Reducida.txt",
        "Clasificacion-Challenge-Desempates-UCI.txt",
        "Clasificacion-Challenge-Equipos.txt",
        "Clasificacion-Challenge-Equipos-2.txt",
        "Clasificacion-Challenge-podiums.txt",
        "Clasificacion-Challenge-Especiales.txt",
        printing::seriesOfficialReport,
        "Premis-Challenge.txt",
        "Resum-General.txt",
        "Clasificacion-Challenge-EXCEL.txt",
        "Clas_Dorsal.txt",
        "Dorsal_Clas.txt",
    };
    return names[size_t(report)];
}

void LotInformesChallenge::add(std::span<const Report> reports, const QStringList& lines)
{
    for (const Report report : reports)
        (*this)[report] += lines;
}

}
