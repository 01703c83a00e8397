#include "riders/list/list_orders.h"

#include "common/values/names.h"
#include "common/values/ordering.h"
#include "racedata/entries/sanctions.h"
#include "riders/kind_rules.h"
#include "riders/texts.h"

#include <QHash>

#include <algorithm>
#include <numeric>

namespace riders {

namespace {

/// A number for each rider that sorts as his value does.
using Ranks = std::vector<quint32>;
using Text = QString ListedRider::*;

/// Names without regard to case and accents, dates as dates.
QString sortedAs(Text column, const QString& value)
{
    // Nation and birth date stand in the code; it sorts by the date.
    if (column == &ListedRider::codiUCI)
        return value.right(8);
    if (column == &ListedRider::hora)
        return racedata::fiSancio(value).value_or(QDate()).toString(Qt::ISODate);
    if (column == &ListedRider::caducitat)
        return QString(value).replace(u'/', u'-');
    return common::nameKey(value);
}

Ranks ranksOf(const ListRows& riders, Text column)
{
    // A text that many share is looked at once. Where everybody has his own, remembering them all costs too much.
    constexpr qsizetype mostRemembered = 8000;
    QHash<QStringView, quint32> remembered;
    std::vector<QString> keys;
    std::vector<std::pair<common::Beginning, quint32>> sorted; // with the place of its key
    Ranks ranks;
    keys.reserve(riders.size());
    sorted.reserve(riders.size());
    ranks.reserve(riders.size());
    for (const ListRow& rider : riders) {
        const QString& text = (*rider).*column;
        const quint32 place = remembered.value(text, quint32(keys.size()));
        ranks.push_back(place);
        if (place < keys.size())
            continue;
        if (remembered.size() < mostRemembered)
            remembered.insert(text, place);
        keys.push_back(sortedAs(column, text));
        sorted.emplace_back(common::beginningOf(keys.back()), place);
    }
    const auto before = [&](const auto& one, const auto& other) {
        return one.first != other.first ? one.first < other.first : keys[one.second] < keys[other.second];
    };
    std::sort(sorted.begin(), sorted.end(), before);
    Ranks rankOfKey(keys.size());
    for (size_t place = 1; place < sorted.size(); ++place)
        rankOfKey[sorted[place].second]
            = rankOfKey[sorted[place - 1].second] + before(sorted[place - 1], sorted[place]);
    for (quint32& rank : ranks)
        rank = rankOfKey[rank];
    return ranks;
}

Ranks ranksOf(const ListRows& riders, int ListedRider::*column)
{
    constexpr quint32 sign = 0x80000000u;
    Ranks ranks;
    ranks.reserve(riders.size());
    for (const ListRow& rider : riders)
        ranks.push_back(quint32((*rider).*column) ^ sign);
    return ranks;
}

Ranks ranksOf(const ListRows& riders, const QString& column)
{
    if (column == u"id")
        return ranksOf(riders, &ListedRider::id);
    const auto& member = racedata::columnsNamed<ListedRider>({column}).front()->member;
    const auto* text = std::get_if<Text>(&member);
    return text ? ranksOf(riders, *text) : ranksOf(riders, std::get<int ListedRider::*>(member));
}

/// Orders places by their ranks; equal ones stay as they stand. They are counted into their places,
/// by the lower half of the rank and then by the upper.
void sortStably(std::vector<quint32>& places, const Ranks& ranks, bool descending)
{
    for (const int shift : {0, 16}) {
        const auto half = [&](quint32 place) { return quint16((descending ? ~ranks[place] : ranks[place]) >> shift); };
        std::vector<quint32> begins(1 << 16);
        for (const quint32 place : places)
            ++begins[half(place)];
        std::exclusive_scan(begins.begin(), begins.end(), begins.begin(), 0u);
        for (const quint32 place : std::vector(places))
            places[begins[half(place)]++] = place;
    }
}

}

// clang-format off
const std::vector<ListOrder>& listOrders()
{
    static const std::vector<ListOrder> orders = {
        {Col::copa, "copa,dorsal,cognom1,cognom2,nom", text::ordenarCopa1Cognom2Cognom},
        {Col::orden, "orden,dorsal,cognom1,cognom2,nom", text::ordenatOrdre1Cognom2Cognom},
        {Col::dorsal, "dorsal,cognom1,cognom2,nom", text::dorsal1Cognom},
        {Col::nomCognom, "cognom1,cognom2,nom", text::cognom2CognomNom1},
        {Col::categoria, "categoria,cognom1,cognom2,nom", text::categoria1Cognom2CognomNom},
        {Col::nacio, "nacio,cognom1,cognom2,nom", text::nacionalitat1Cognom2CognomNom},
        {Col::llicencia, "llicencia,cognom1,cognom2,nom", text::llicencia1Cognom2CognomNom},
        {Col::DNI, "DNI,cognom1,cognom2,nom", text::dni1Cognom2CognomNom},
        {Col::codiUCI, "codiUCI,cognom1,cognom2,nom", text::codiUci1Cognom2Cognom},
        {Col::abrClub, "abrClub,cognom1,cognom2,nom", text::abreviaturaClub1Cognom2Cognom},
        {Col::club, "club,cognom1,cognom2,nom", text::club1Cognom2CognomNom},
        {Col::publicitat, "publicitat,cognom1,cognom2,nom", text::publicitat1Cognom2CognomNom},
        {Col::clubPubli, "club,cognom1,cognom2,nom", text::club1Cognom2CognomNom},
        {Col::fecha, "fecha,hora,cognom1,cognom2,nom", text::dataHora1Cognom2Cognom},
        {Col::hora, "hora,fecha,cognom1,cognom2,nom", text::horaData1Cognom2Cognom},
        {Col::nTransponder, "nTransponder,cognom1,cognom2,nom", text::transponder1Cognom2CognomNom},
        {Col::nCurtTransponder, "[nCurtTransponder]DESC,orden,dorsal", text::transponder1Cognom2CognomNom},
        {Col::federacio, "federacio,cognom1,cognom2,nom", text::federacio1Cognom2CognomNom},
        {Col::caducitat, "caducitat,cognom1,cognom2,nom", text::dataCaducitatTransponder1Cognom2},
        {Col::puntsUCI, "llocsUCI,[puntsUCI]DESC,[puntsTORV]DESC,[puntsVK]DESC,dorsal", text::puntsUciLlocsUciPuntsCopa},
        {Col::puntsUCIM, "llocsUCIM,[puntsUCIM]DESC,llocsUCI,[puntsUCI]DESC,[puntsTORV]DESC,[puntsVK]DESC,dorsal", text::puntsUciMLlocsUciM},
        {Col::numCursa, "id", text::senseOrdenar},
    };
    return orders;
}
// clang-format on

const ListOrder* orderOf(Col column)
{
    const auto& orders = listOrders();
    const auto found
        = std::find_if(orders.begin(), orders.end(), [&](const ListOrder& order) { return order.column == column; });
    return found == orders.end() ? nullptr : &*found;
}

const ListOrder& unsorted()
{
    return *orderOf(Col::numCursa);
}

const ListOrder& byDorsal(const common::RaceKind& kind)
{
    static const ListOrder shared = {Col::dorsal, "dorsal,copa,cognom1,cognom2,nom", text::dorsal1Cognom};
    return rules::bibsAreShared.holdsFor(kind) ? shared : *orderOf(Col::dorsal);
}

const ListOrder& byTeams()
{
    static const ListOrder order = {Col::club, "club,dorsal,cognom1", text::clubDorsal1Cognom};
    return order;
}

ListRows ordena(const ListRows& byNames, const ListOrder& order, Direction direction)
{
    auto keys = common::Ordering::parse(order.keys).keys;
    keys.front().descending ^= direction == Direction::down;
    // From the names on the riders are in order already.
    keys.erase(
        std::find_if(keys.begin(), keys.end(), [](const auto& key) { return key.column == u"cognom1"; }), keys.end());

    std::vector<quint32> places(byNames.size());
    std::iota(places.begin(), places.end(), 0);
    for (auto key = keys.rbegin(); key != keys.rend(); ++key)
        sortStably(places, ranksOf(byNames, key->column), key->descending);

    ListRows riders;
    riders.reserve(places.size());
    for (const quint32 place : places)
        riders.push_back(byNames[place]);
    return riders;
}

}
