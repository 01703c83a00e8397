#pragma once
#include <QStringList>

#include <optional>

namespace common {

/// Codes of riders' categories, such as ELITE and SUB23. Records and files hold a set as
/// `'ELITE','SUB23')`, with or without "(" in front and a last comma.
class CategorySet {
public:
    CategorySet() = default;
    explicit CategorySet(QStringList codes);

    /// Takes the codes between apostrophes and nothing else; a caption gives an empty set.
    static CategorySet parse(const QString& text);

    const QStringList& codes() const { return codes_; }
    bool isEmpty() const { return codes_.isEmpty(); }
    bool contains(const QString& code) const { return codes_.contains(code, Qt::CaseInsensitive); }
    CategorySet with(const CategorySet& others) const;

    /// `'ELITE','SUB23')`, as records hold it; empty for no categories.
    QString text() const;
    /// `('ELITE','SUB23',)`, as files hold it.
    QString fileText() const;
    /// As `text()`, with as many whole codes as fit into a field.
    QString textWithin(int width) const;
    /// Whether a stored field is so full that codes may have been left out.
    static bool mayBeCut(const QString& stored, int width);

    bool operator==(const CategorySet&) const = default;

private:
    QStringList codes_;
};

}
