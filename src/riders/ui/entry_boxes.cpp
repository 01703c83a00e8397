#include "riders/ui/entry_boxes.h"

#include "platform/numbers.h"
#include "platform/ui/window.h"
#include "racedata/transponders.h"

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

}

EntryBoxes::EntryBoxes()
{
    constexpr int highestNumber = 9999, figures = 9;
    for (const Field& field : fields) {
        const int width = columnOf(field.column).width;
        auto* box = platform::named(new EntryBox({}, field.kind, width > 0 ? width : figures), "Texto", field.index);
        if (field.column == QLatin1String("dorsal") || field.column == QLatin1String("puntsUCI"))
            box->setLimits(0, highestNumber);
        boxes_[field.column] = box;
    }
}

void EntryBoxes::display(const Rider& rider)
{
    for (const auto& [column, box] : boxes_) {
        const auto value = valueOf(rider, columnOf(column));
        const QString* text = std::get_if<QString>(&value);
        const int* number = std::get_if<int>(&value);
        const QString shown = number ? (*number ? QString::number(*number) : QString())
            : isHidden(*text)        ? QString()
                                     : text->trimmed();
        // A box that shows it already keeps its caret.
        if (box->text() != shown)
            box->setText(shown);
    }
}

void EntryBoxes::collect(Rider& rider) const
{
    for (const auto& [column, box] : boxes_) {
        const auto& member = columnOf(column).member;
        if (const auto* number = std::get_if<int Rider::*>(&member)) {
            rider.*(*number) = platform::parseWhole(box->text()).value_or(0);
        } else {
            QString& text = rider.*std::get<QString Rider::*>(member);
            if (!(isHidden(text) && box->text().isEmpty()))
                text = box->text().trimmed();
        }
    }
}

}
