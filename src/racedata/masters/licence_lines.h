#pragma once
#include "racedata/masters/licence_files.h"

#include <algorithm>
#include <array>

/// The lines of the federations' files: a table for each file says which field stands where.
namespace racedata {

enum class LicenceField {
    tipus,
    copa,
    dorsal,
    nom,
    cognom1,
    cognom2,
    codi, ///< the federation's number for the category
    categoria, ///< or its name
    nacio,
    naixement,
    DNI,
    llicencia,
    codiUCI,
    federacio,
    club,
    publicitat,
    transponder,
    caducitat,
    eMail,
    mobil,
    regional, ///< 0 a licence of this federation, 1 of another one
    unused,
};

class LicenceLine;

struct LicenceForm {
    QChar separator;
    int before; ///< characters in front of the first field; the first of them is the licence's kind
    std::vector<LicenceField> fields;
    /// What this federation does in its own way, once the fields stand in the rider.
    void (*complete)(Rider& rider, const LicenceLine& line, const LicenceContext& context);
    bool quoted = false; ///< a field in quotes may hold the separator
    bool needsAllFields = false; ///< in a shorter line a value is missing, and the others stand in wrong places
};
extern const LicenceForm formaTORV, formaTarvenca, formaBalear, formaMadrid, formaGenerica;

/// One line, taken apart; its text must outlive it.
class LicenceLine {
public:
    LicenceLine(QStringView line, const LicenceForm& form);

    /// It has a name, an identity number or licence with figures in it, and no character that cannot stand in a text.
    bool namesSomebody() const;
    /// No word stands where this federation has a number, and no number where it has a word. Any field may be empty.
    bool fitsForm() const;
    /// It numbers its category. Others name it, or have none.
    bool hasCategoryCode() const;
    /// Its category says "NO".
    bool isUnwanted() const;
    /// How many of its form's fields it has, filled or not.
    size_t fields() const { return std::min(count_, form_.fields.size()); }
    /// Its last field is a date that lacks digits.
    bool endsWithinDate() const;

    Licence licence(const LicenceContext& context) const;

    /// Without blanks around it; empty when the line or its form lacks it.
    QStringView operator[](LicenceField field) const { return fields_[size_t(field)]; }
    QStringView whole() const { return line_; }

private:
    void take(QStringView field);

    QStringView line_;
    const LicenceForm& form_;
    QStringList unquoted_;
    std::array<QStringView, size_t(LicenceField::unused) + 1> fields_;
    size_t count_ = 0;
};

}
