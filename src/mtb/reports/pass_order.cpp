#include "mtb/reports/pass_order.h"

namespace mtb {

namespace {

/// Five characters.
QString bibAndMark(const DadesPas* pass)
{
    if (!pass || (pass->Dorsal == 0 && markOf(*pass) == u' '))
        return "---- ";
    return rightIn(4, pass->Dorsal) + markOf(*pass);
}

}

QStringList llistatVolta(const LapPaper& paper, int lap)
{
    constexpr size_t height = 55;
    const LapPasses& passes = paper.race.book().lap(lap);
    QStringList rows(height, QString());
    for (size_t i = 0; i < passes.size(); ++i)
        rows[qsizetype(i % height)] += bibAndMark(&passes[i]) + u' ';

    const int columns = std::max(int((passes.size() + height - 1) / height), 1);
    const QStringList head
        = {QString(" %1  %2  %3")
                .arg(paper.titles[Title::passList], QString::number(lap), paper.titles[Title::lapsBehind]),
            QString(6 * columns, u'-')};
    return head + rows + QStringList{QString(), u' ' + paper.titles[Title::passListLegend]};
}

QStringList mostraOrdrePassos(const LapRace& race)
{
    const LapBook& book = race.book();
    QString head = "ORDEN      1";
    int places = int(book.lap(1).size());
    for (int lap = 2; lap <= race.voltaActual(); ++lap) {
        head += rightIn(9, lap);
        places = std::max(places, int(book.lap(lap).size()));
    }
    QStringList lines = {head, QString(55, u'-')};
    for (int place = 1; place <= places; ++place) {
        const DadesPas* first = book.at({1, place});
        QString line = rightIn(3, first ? place : 0) + "  -  " + bibAndMark(first);
        for (int lap = 2; lap <= race.voltaActual(); ++lap)
            line += "    " + bibAndMark(book.at({lap, place}));
        lines << line;
    }
    return lines;
}

}
