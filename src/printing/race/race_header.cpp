#include "printing/race/race_header.h"

#include "common/times.h"
#include "platform/numbers.h"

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
        add(85, number(grup.kmVolta));
    if (circuit && (whole || grup.voltes > 0))
        add(107, number(grup.voltes));
    if (whole || grup.km > 0)
        add(86, number(grup.km));
    if (whole || !grup.tempsGuanyador.isEmpty())
        add(19, filled(grup.tempsGuanyador, 8));
    if (circuit && (whole || (grup.voltes > 0 && !grup.tempsGuanyador.isEmpty())))
        add(23, timePerLap(grup));
    if (whole || grup.mitjana > 0)
        add(99, speed(grup.mitjana), 201);
}

}

QStringList escriureDadesCursa(
    const common::RegistreCursa& record, int race, double premis, const common::PrintTitles& titles)
{
    QStringList lines;
    const auto add = [&](int title, const QString& value, int unit = 0) {
        lines.append(
            u' ' + filled(titles[title], titleWidth) + " : " + value + (unit ? "  " + titles[unit] : QString()));
    };
    const auto gap = [&] { lines.append(QString()); };

    lines.append(u' ' + filled(record.titolCursa, 66));
    gap();
    add(33, filled(record.categoriaCursa, 25));
    add(61, filled(record.dataCursa, 8));
    gap();
    add(48, filled(record.entitatOrganitzadora, 25));
    add(92, filled(record.llocCelebracio, 20));
    add(199, filled(record.llicenciaClub, 12));
    add(200, filled(record.caracterProva, 15));
    add(38, filled(record.codiClase, 6));
    add(100, filled(record.modalitat, 30));
    addDistances(record, race, add);
    gap();
    add(110, number(record.premisPerDos == "S" ? premis / 2 : premis), 4);
    gap();
    add(53, number(record.inscrits));
    add(51, number(record.classificats));
    add(52, number(record.foraControl));
    add(54, number(record.inscrits - record.classificats - record.foraControl));
    gap();
    return lines;
}

}
