#pragma once
#include <QByteArray>
#include <QString>

namespace platform {

/// Windows-1252, the code of all stored files. A letter that it lacks becomes "?".
QByteArray toWindows1252(QStringView text);
QString fromWindows1252(QByteArrayView bytes);
bool fitsWindows1252(QStringView text);

/// The text of a file that somebody else has written: UTF-8 and UTF-16 are recognised, with or
/// without their mark, all others are taken for Windows-1252.
struct ForeignText {
    QString text; ///< a damaged letter of Unicode is QChar::ReplacementCharacter
    bool unicode = false;
};
ForeignText fromForeignCode(const QByteArray& bytes);

/// Texts from MS-DOS programs: code page 850's letters become Windows' own, "'" becomes "´" and "," ".".
QString fromMsDos(QString text);
/// For a text that is trimmed before: its "á" has the code of Windows' hard blank, and would go from the end of a name.
QString untrimmedMsDos(QString text);

/// Stored texts hold no apostrophe: "O'Brien" is kept as "O´Brien".
QString withoutApostrophes(QString text);

}
