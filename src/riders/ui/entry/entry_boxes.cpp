#include "riders/ui/entry/entry_boxes.h"

#include "platform/text/numbers.h"
#include "platform/ui/windows/window.h"
#include "racedata/entries/tidied.h"
#include "racedata/entries/transponders.h"
#include "riders/entry/entry_fields.h"

#include <QCoreApplication>
#include <QFocusEvent>

namespace riders {

using platform::EntryBox;
using platform::EntryKind;
using racedata::Rider;

namespace {

struct Field {
    int index;
    const char* column;
    EntryKind kind;
};

constexpr Field fields[] = {
    {0, "dorsal", EntryKind::whole},
    {1, "nom", EntryKind::name},
    {2, "cognom1", EntryKind::capitals},
    {3, "cognom2", EntryKind::capitals},
    {4, "llicencia", EntryKind::capitals},
    {5, "DNI", EntryKind::capitals},
    {6, "codiUCI", EntryKind::capitals},
    {7, "club", EntryKind::capitals},
    {8, "publicitat", EntryKind::capitals},
    {9, "abrClub", EntryKind::capitals},
    {10, "nTransponder", EntryKind::text},
    {11, "nCurtTransponder", EntryKind::whole},
    {12, "difTemps", EntryKind::capitals},
    {13, "eMail", EntryKind::text},
    {14, "mobil", EntryKind::capitals},
    {15, "caducitat", EntryKind::text},
    {16, "puntsUCI", EntryKind::whole},
    {17, "idOCI", EntryKind::whole},
    {18, "codiPagament", EntryKind::text},
};

const racedata::ColumnOf<Rider>& columnOf(const QString& name)
{
    return *racedata::findColumn<Rider>(name);
}

/// A chip without a date, and one that is valid for ever, show none.
bool isHidden(const QString& text)
{
    return text == racedata::inactiveTransponder || text == racedata::transponderWithoutEnd;
}

QString shownIn(const EntryBox& box, const Rider& rider, const QString& column)
{
    const auto& member = columnOf(column).member;
    if (const auto* number = std::get_if<int Rider::*>(&member))
        return rider.*(*number) ? QString::number(rider.*(*number)) : QString();
    const QString& text = rider.*std::get<QString Rider::*>(member);
    return column == "caducitat" && isHidden(text) ? QString() : text.trimmed().left(box.maxLength());
}

}

bool takeFocusAtEnd(QLineEdit* box, const QFocusEvent* event)
{
    if (event->reason() != Qt::TabFocusReason && event->reason() != Qt::BacktabFocusReason)
        return false;
    isFiller(box->text()) ? box->selectAll() : box->end(false);
    QFocusEvent plain(QEvent::FocusIn, Qt::OtherFocusReason);
    QCoreApplication::sendEvent(box, &plain);
    return true;
}

EntryBoxes::EntryBoxes()
{
    constexpr int figures = 9;
    for (const Field& field : fields) {
        const int width = columnOf(field.column).width;
        auto* box = platform::named(new EntryBox({}, field.kind, width > 0 ? width : figures), "Texto", field.index);
        if (field.column == QLatin1String("dorsal") || field.column == QLatin1String("puntsUCI"))
            box->setLimits(0, racedata::highestBib);
        box->setStandIns(isFiller);
        boxes_[field.column] = box;
    }
}

void EntryBoxes::display(const Rider& rider)
{
    for (const auto& [column, box] : boxes_) {
        const QString shown = shownIn(*box, rider, column);
        // A box that shows it already keeps its caret.
        if (box->text() != shown)
            box->setText(shown);
    }
}

void EntryBoxes::collect(Rider& rider) const
{
    for (const auto& [column, box] : boxes_) {
        // What nobody touched stays as it is stored, also where the box shows less of it.
        if (box->text() == shownIn(*box, rider, column))
            continue;
        const auto& member = columnOf(column).member;
        if (const auto* number = std::get_if<int Rider::*>(&member))
            rider.*(*number) = platform::parseWhole(box->text()).value_or(0);
        else
            rider.*std::get<QString Rider::*>(member) = racedata::tidied(box->text().trimmed());
    }
}

}
