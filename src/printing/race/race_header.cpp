#include "printing/race/race_header.h"

#include "common/values/times.h"
#include "platform/text/numbers.h"

#include <QLocale>

namespace printing {

namespace {

constexpr int titleWidth = 33;

/// Readers find what stands behind a value by its width.
QString filled(const QString& value, int width)
{
    return value.leftJustified(width, u' ', true);
}

QString number(double value)
{
    return platform::decimalText(value, u',');
}

QString speed(double kilometresPerHour)
{
    return QLocale(QLocale::Catalan, QLocale::Spain).toString(kilometresPerHour, 'f', 2);
}

QString timePerLap(const common::Grup& grup)
{
    if (grup.voltes == 0)
        return {};
    return common::RaceTime::storedOrZero(grup.tempsGuanyador).scaled(1, grup.voltes).text();
}

/// The ways of the first two races are printed whole, those of further ones as far as they are known.
void addDistances(const common::RegistreCursa& record, int race, const auto& add)
{
    const common::Grup& grup = record.grup(race == 0 ? 1 : race);
    const bool whole = race <= 2;
    const bool circuit = record.tipusEscenari == "Circuito";
    if (circuit && (whole || grup.kmVolta > 0))
        add(Title::kmPerLap, number(grup.kmVolta));
    if (circuit && (whole || grup.voltes > 0))
        add(Title::numberOfLaps, number(grup.voltes));
    if (whole || grup.km > 0)
        add(Title::totalKm, number(grup.km));
    if (whole || !grup.tempsGuanyador.isEmpty())
        add(Title::winnersTime, filled(grup.tempsGuanyador, 8));
    if (circuit && (whole || (grup.voltes > 0 && !grup.tempsGuanyador.isEmpty())))
        add(Title::timePerLap, timePerLap(grup));
    if (whole || grup.mitjana > 0)
        add(Title::averageSpeed, speed(grup.mitjana), Title::kmPerHourInData);
}

}

QStringList escriureDadesCursa(
    const common::RegistreCursa& record, int race, double premis, const common::PrintTitles& titles)
{
    QStringList lines;
    const auto add = [&](Title title, const QString& value, Title unit = Title::none) {
        lines.append(u' ' + filled(titles[title], titleWidth) + " : " + value
            + (unit != Title::none ? "  " + titles[unit] : QString()));
    };
    const auto gap = [&] { lines.append(QString()); };

    lines.append(u' ' + filled(record.titolCursa, 66));
    gap();
    add(Title::ridersCategory, filled(record.categoriaCursa, 25));
    add(Title::dateHeld, filled(record.dataCursa, 8));
    gap();
    add(Title::organiser, filled(record.entitatOrganitzadora, 25));
    add(Title::venue, filled(record.llocCelebracio, 20));
    add(Title::clubLicence, filled(record.llicenciaClub, 12));
    add(Title::raceCharacter, filled(record.caracterProva, 15));
    add(Title::raceClass, filled(record.codiClase, 6));
    add(Title::raceType, filled(record.modalitat, 30));
    addDistances(record, race, add);
    gap();
    add(Title::totalPrizeMoney, number(record.halvesPrizes() ? premis / 2 : premis), Title::euros);
    gap();
    add(Title::ridersEnteredInData, number(record.inscrits));
    add(Title::ridersClassified, number(record.classificats));
    add(Title::ridersOutsideLimit, number(record.foraControl));
    add(Title::ridersWithdrawn, number(record.inscrits - record.classificats - record.foraControl));
    gap();
    return lines;
}

}
