#include "riders/list_orders.h"

#include "common/names.h"
#include "common/ordering.h"
#include "racedata/registration.h"
#include "racedata/texts.h"
#include "riders/texts.h"

#include <algorithm>

namespace riders {

namespace {

using Member = decltype(racedata::ColumnOf<ListedRider>::member);

/// One value as a part of a text that sorts as the values do.
struct Key {
    Member member;
    bool descending;
    QString (*value)(const QString&);
};

QString named(const QString& text)
{
    return common::nameKey(text);
}

/// Nation and birth date stand in the code; it sorts by the date.
QString birthDate(const QString& codiUCI)
{
    return codiUCI.right(8);
}

QString sanction(const QString& hora)
{
    const auto end = racedata::fiSancio(hora);
    return end ? end->toString(Qt::ISODate) : QString();
}

QString expiry(const QString& caducitat)
{
    return QString(caducitat).replace(u'/', u'-');
}

std::vector<Key> keysOf(const ListOrder& order, Direction direction)
{
    std::vector<Key> keys;
    for (const auto& part : common::Ordering::parse(order.keys).keys) {
        const auto* column = racedata::findColumn<ListedRider>(part.column);
        if (!column)
            continue; // "id", by which all are sorted in the end
        Key key{column->member, part.descending, named};
        if (order.column == Col::codiUCI && column->member == Member(&ListedRider::codiUCI))
            key.value = birthDate;
        else if (column->member == Member(&ListedRider::hora))
            key.value = sanction;
        else if (column->member == Member(&ListedRider::caducitat))
            key.value = expiry;
        if (keys.empty() && direction == Direction::down)
            key.descending = !key.descending;
        keys.push_back(key);
    }
    return keys;
}

struct Sorted {
    quint64 beginning; ///< of the key, compared much faster
    QString key;
    int id;
    ListRow rider;

    bool operator<(const Sorted& other) const
    {
        if (beginning != other.beginning)
            return beginning < other.beginning;
        const int difference = key.compare(other.key);
        return difference != 0 ? difference < 0 : id < other.id;
    }
};

/// Texts end with a sign that stands before all others, numbers have a fixed length.
void append(QString& sorting, const ListedRider& rider, const Key& key)
{
    if (const auto* words = std::get_if<QString ListedRider::*>(&key.member)) {
        sorting += key.value(rider.*(*words));
        sorting += u'\t';
        return;
    }
    const auto number = quint32(rider.*std::get<int ListedRider::*>(key.member)) ^ 0x80000000u;
    const quint32 placed = key.descending ? ~number : number;
    sorting += QChar(ushort(placed >> 16));
    sorting += QChar(ushort(placed & 0xFFFF));
}

Sorted sorted(ListRow rider, const std::vector<Key>& keys)
{
    QString sorting;
    for (const Key& key : keys)
        append(sorting, *rider, key);
    quint64 beginning = 0;
    for (int place = 0; place < 4; ++place)
        beginning = beginning << 16 | (place < sorting.size() ? sorting[place].unicode() : 0);
    const int id = rider->id;
    return {beginning, std::move(sorting), id, std::move(rider)};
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
    return common::rules::bibsAreShared.holdsFor(kind) ? shared : *orderOf(Col::dorsal);
}

const ListOrder& byTeams()
{
    static const ListOrder order = {Col::club, "club,dorsal,cognom1", text::clubDorsal1Cognom};
    return order;
}

QStringList fieldsOf(const ListOrder& order)
{
    QStringList fields;
    for (const auto& key : common::Ordering::parse(order.keys).keys)
        if (racedata::findColumn<ListedRider>(key.column))
            fields.append(key.column);
    return fields;
}

void ordena(ListRows& riders, const ListOrder& order, Direction direction)
{
    const std::vector<Key> keys = keysOf(order, direction);
    std::vector<Sorted> entries;
    entries.reserve(riders.size());
    for (ListRow& rider : riders)
        entries.push_back(sorted(std::move(rider), keys));
    std::sort(entries.begin(), entries.end());
    std::transform(
        entries.begin(), entries.end(), riders.begin(), [](Sorted& entry) { return std::move(entry.rider); });
}

void insereix(ListRows& riders, const ListRow& rider, const ListOrder& order, Direction direction)
{
    const std::vector<Key> keys = keysOf(order, direction);
    const Sorted wanted = sorted(rider, keys);
    const auto place = std::partition_point(
        riders.begin(), riders.end(), [&](const ListRow& other) { return sorted(other, keys) < wanted; });
    riders.insert(place, rider);
}

}
