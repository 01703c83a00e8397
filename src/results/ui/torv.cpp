#include "results/ui/torv.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "common/values/times.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/marked_classification.h"
#include "results/reports/result_lists.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"
#include "tools/texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QVBoxLayout>

namespace results {

using platform::as;
using platform::named;

namespace {

struct Line {
    int index; ///< Label2(index)
    QString caption;
    QString value;
};

QString orZero(const QString& time)
{
    return time.trimmed().isEmpty() ? QString("00:00:00") : time;
}

void fill(QGridLayout* sheet, const std::vector<Line>& lines)
{
    sheet->setColumnStretch(1, 1);
    for (const Line& line : lines) {
        const int row = sheet->rowCount();
        sheet->addWidget(as("quiet", new QLabel(line.caption.trimmed())), row, 0);
        auto* value = named(new QLabel(line.value), "Label2", line.index);
        value->setTextFormat(Qt::PlainText);
        sheet->addWidget(value, row, 1);
    }
}

QString withUnit(const QString& value, const QString& unit)
{
    return value.isEmpty() ? QString() : value + ' ' + unit.trimmed();
}

}

Torv::Torv(const printing::ClassifiedRace& race, const racedata::Rider& rider, QWidget* opener)
    : Window("torv", opener)
{
    const RiderFigures figures = figuresOf(rider, race);
    setTitle(common::bibAndFullName(rider), text::dadesDelCorredor);
    if (rider.clasificacio > 0)
        setBandNote(text::classificacio.trimmed() + "  " + QString::number(rider.clasificacio));

    if (rider.retirat == racedata::Status::outsideLimit)
        body()->addWidget(as("message", named(new QLabel(text::foraDeControl), "Label4")));
    fill(sheet(body(), text::dadesPersonalsDelCorredor),
        {{3, text::categoria, rider.categoria}, {4, text::uciId, rider.llicencia}, {5, text::numero, rider.DNI},
            {6, text::codiUci, rider.codiUCI}, {7, text::club, rider.club}, {18, text::publicitat, rider.publicitat}});

    std::vector<Line> times = {{8, text::tempsReal, rider.temps}, {9, text::bonificacio, orZero(rider.bonifTemps)},
        {10, text::penalitzacio, orZero(rider.penalTemps)}, {22, text::voltesPerdudes, QString::number(rider.voltes)},
        {11, rider.voltes > 0 ? text::calculatedTime : text::tempsTotal, rider.tempsTotal},
        {21, text::centessimes, common::hundredthsText(rider.centesimesTotals)},
        {12, text::diferenciaAl1, withUnit(rider.diferencia, rider.Unitats)},
        {13, text::promigReal, figures.speed ? withUnit(platform::decimalText(*figures.speed, u','), text::kmsH) : ""},
        {14, text::puntometre, platform::decimalText(rider.puntometro, u',')},
        {16, text::totalPremis, withUnit(platform::decimalText(figures.prizes, u','), text::euro)}};
    if (!figures.lapTime.isEmpty())
        times.insert(times.begin() + 4, {23, text::tempsPerVolta, figures.lapTime});
    fill(sheet(body(), text::temps), times);

    std::vector<Line> specials;
    for (const printing::PointsClassification& group : race.byPoints)
        for (const ResultList& list : resultLists())
            if (list.kind == ResultKind::special && list.special == group.kind)
                specials.push_back({100 + int(group.kind), list.caption,
                    platform::decimalText(racedata::pointsOf(rider, group.kind), u',') + " Pts"});
    int number = 200;
    for (const racedata::MarkedClassification& marked : racedata::markedClassifications) {
        if (marked.isHeld(race.record) && marked.has(rider))
            specials.push_back({number, marked.name(race.record), "✓"});
        ++number;
    }
    if (!specials.empty())
        fill(sheet(body(), text::classificacionsEspecials), specials);
    resize(460, sizeHint().height());
}

void Torv::mousePressEvent(QMouseEvent*)
{
    close();
}

}
