#pragma once
#include <QString>

namespace platform {

/// The language of the programs' edition, also for days, months and decimal marks in windows.
/// Set once in main(), before the first window.
enum class Language { catalan, spanish };
Language language();
void setLanguage(Language language);

/// A text for the operator in both languages, as `data/texts/ROOM.tsv` holds it. It
/// turns into the edition's language wherever a QString is wanted: `setText(text::riders)`.
/// %1, %2 ... stand for values: `text::riderNotStored.with(bib, name)`.
struct Text {
    int number; ///< in the table of captions; 0 for texts without one
    const char16_t* catalan;
    const char16_t* spanish;

    QString in(Language wanted) const { return QString::fromUtf16(wanted == Language::catalan ? catalan : spanish); }
    operator QString() const { return in(language()); }
    QString trimmed() const { return in(language()).trimmed(); }
    /// Without blanks and a colon at its end, for layouts that need none.
    QString caption() const;

    template <class... Values>
    QString with(const Values&... values) const
    {
        return QString(*this).arg(shown(values)...);
    }

    bool operator==(const Text& other) const { return in(Language::catalan) == other.in(Language::catalan); }

private:
    static QString shown(const QString& value) { return value; }
    static QString shown(int value) { return QString::number(value); }
    static QString shown(qint64 value) { return QString::number(value); }
};

}

/// The texts of all rooms, each room's in `ROOM/texts.h`.
namespace text {
using platform::Text;
}
