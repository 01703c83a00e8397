#include "racedata/ranking/passes.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/row_of.h"
#include "platform/text/numbers.h"
#include "racedata/event_race.h"
#include "racedata/texts.h"

#include <algorithm>

namespace racedata {

using common::PassList;
using common::PointsScale;
using common::RegistreCursa;

namespace {

/// The climb categories from the hardest on: their place in the counters, and the higher it
/// stands the more a last pass counts.
constexpr std::array climbs = {u"FC", u"1ª", u"2ª", u"3ª", u"4ª"};

int placeOfClimb(const QString& climb)
{
    const auto found = std::find(climbs.begin(), climbs.end(), climb);
    return found == climbs.end() ? -1 : int(found - climbs.begin());
}

const PassFields& fieldsOf(Special kind)
{
    return platform::rowOf(passFields, kind, &PassFields::kind);
}

const QString& scaleOfClimb(const RegistreCursa& record, const QString& climb, const QString& before)
{
    switch (climb.isEmpty() ? u' ' : climb[0].unicode()) {
    case u'F':
        return record.puntsMuntanyaFC;
    case u'1':
        return record.puntsMuntanya1;
    case u'2':
        return record.puntsMuntanya2;
    case u'3':
        return record.puntsMuntanya3;
    case u'4':
        return record.puntsMuntanya4;
    default:
        return before;
    }
}

QString twoDigits(int number)
{
    return QString::number(number).rightJustified(2, u'0').right(2);
}

/// One more in the digit at this place, or 0 when such places do not count.
void count(QString& counters, int place, bool counts)
{
    counters = counters.leftJustified(place + 1, u'0');
    counters[place] = counts ? QChar(counters[place].unicode() + 1) : QChar(u'0');
}

}

QString RacePass::fileName() const
{
    // A pass may be called "Km 40/80".
    return platform::asFileName(passColumnsOf(kind)->code + QString::number(number) + " -  " + name + ".pas");
}

QString titleOf(const RacePass& pass, const RegistreCursa& record, platform::Language language)
{
    constexpr int nameWidth = 33, ownNameWidth = 25;
    const QString name = pass.name.leftJustified(nameWidth);
    switch (pass.kind) {
    case Special::muntanya:
        return text::pasDeMuntanya.in(language) + u' ' + pass.climb.leftJustified(2) + " :  " + name;
    case Special::metesVolants:
        return text::metaVolant.in(language) + "  " + name;
    case Special::esprintsEspecials:
        return text::esprintEspecial.in(language) + "  " + name;
    case Special::interVolta:
        return text::pasInterVolta.in(language) + "  " + name;
    default:
        return text::pas.in(language) + u' ' + record.nomClasEspecial.leftJustified(ownNameWidth) + " : " + name;
    }
}

bool isHeld(const RegistreCursa& record, Special kind)
{
    return record.*fieldsOf(kind).held == "S";
}

std::vector<RacePass> passesOf(const RegistreCursa& record, Special kind)
{
    const PassFields& fields = fieldsOf(kind);
    const bool mountain = kind == Special::muntanya;
    const QString bonuses = fields.bonuses ? record.*fields.bonuses : QString();
    QString scale = mountain ? record.puntsMuntanya1 : record.*fields.scale;
    std::vector<RacePass> passes;
    const auto list
        = PassList::parse(record.*fields.passes, mountain ? PassList::Kind::mountain : PassList::Kind::plain);
    for (const PassList::Pass& pass : list.passes) {
        const int number = int(passes.size()) + 1;
        if (mountain)
            scale = QString(scaleOfClimb(record, pass.climb, scale));
        passes.push_back(
            {kind, number, pass.name, pass.climb, PointsScale::parse(scale), bonuses.mid(number - 1, 1) == "S", {}});
        passes.back().title = titleOf(passes.back(), record, platform::language());
    }
    return passes;
}

std::optional<PassOrder> PassOrder::read(const QString& path)
{
    const auto lines = platform::readLines(path);
    if (!lines || lines->size() < 2 || platform::isCutShort(path))
        return {};
    PassOrder order;
    order.title = lines->value(0);
    const int places = int(platform::leadingNumber(lines->value(1)));
    if (lines->size() < 2 + 2 * qsizetype(places))
        return {};
    for (qsizetype line = 2; int(order.places.size()) < places; line += 2)
        order.places.push_back({lines->at(line), int(platform::leadingNumber(lines->value(line + 1)))});
    order.race = int(platform::leadingNumber(lines->value(2 + 2 * qsizetype(places))));
    return order;
}

void PassOrder::write(const QString& path) const
{
    QStringList lines = {title, QString(" %1 ").arg(places.size())};
    for (const Place& place : places)
        lines << place.dorsal << QString::number(place.points);
    if (race > 0)
        lines << QString::number(race);
    platform::writeLines(path, lines);
}

std::set<int> PassOrder::takeOutRepeated()
{
    std::set<int> seen, repeated;
    for (Place& place : places)
        if (const int dorsal = int(platform::leadingNumber(place.dorsal)); dorsal > 0 && !seen.insert(dorsal).second) {
            repeated.insert(dorsal);
            place.dorsal.clear();
        }
    return repeated;
}

std::optional<PassOrder> orderAt(const RacePass& pass, const QString& folder)
{
    auto order = PassOrder::read(platform::joined(folder, pass.fileName()));
    const size_t places = pass.scale.points.size();
    if (order && places > 0 && order->places.size() > places)
        order->places.resize(places);
    return order;
}

std::vector<Rider*> ridersAt(
    const PassOrder& order, const PassOrder::Place& place, std::vector<Rider>& riders, const RegistreCursa& event)
{
    std::vector<Rider*> wearers, ofRace;
    const int dorsal = int(platform::leadingNumber(place.dorsal));
    for (Rider& rider : riders)
        if (dorsal > 0 && rider.dorsal == dorsal) {
            wearers.push_back(&rider);
            if (order.race > 0 && ridesIn(event, order.race, rider.categoria, rider.numCursa))
                ofRace.push_back(&rider);
        }
    return ofRace.empty() ? wearers : ofRace;
}

void esborraPuntsPasos(std::vector<Rider>& riders, const PassColumns& columns)
{
    const bool mountain = columns.kind == Special::muntanya;
    for (Rider& rider : riders) {
        rider.*columns.punts = 0;
        rider.*columns.llocs = mountain ? "00000" : "000";
        rider.*columns.ultimPas = mountain ? "000" : "00";
    }
}

void calculaPuntsPasos(std::vector<Rider>& riders, const RacePass& pass, const PassOrder& order, int countedPlaces,
    const RegistreCursa& event)
{
    const PassColumns& columns = *passColumnsOf(pass.kind);
    const int climb = placeOfClimb(pass.climb);
    int place = 0;
    for (const PassOrder::Place& taken : order.places) {
        ++place;
        const auto wearers = ridersAt(order, taken, riders, event);
        if (wearers.empty())
            continue;
        Rider* rider = wearers.front();
        rider->*columns.punts += taken.points;
        QString lastPass = QString::number(pass.number) + twoDigits(taken.points);
        if (pass.kind != Special::muntanya) {
            if (place <= 3)
                count(rider->*columns.llocs, place - 1, place <= countedPlaces);
        } else if (climb >= 0) {
            lastPass.prepend(QString::number(int(climbs.size()) - 1 - climb));
            if (place == 1)
                count(rider->*columns.llocs, climb, countedPlaces > 0);
        }
        rider->*columns.ultimPas = lastPass;
    }
}

void calculaPuntsPasos(std::vector<Rider>& riders, const RegistreCursa& record, Special kind, const QString& folder)
{
    esborraPuntsPasos(riders, *passColumnsOf(kind));
    const int countedPlaces = record.codiPassos.mid(1, 1).toInt();
    for (const RacePass& pass : passesOf(record, kind))
        if (auto order = orderAt(pass, folder)) {
            order->takeOutRepeated();
            calculaPuntsPasos(riders, pass, *order, countedPlaces, record);
        }
}

}
