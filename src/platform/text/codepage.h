#pragma once
#include <QByteArray>
#include <QString>

namespace platform {

/// Windows-1252, the code of all stored files. A letter that it lacks becomes the nearest one, of other alphabets "?".
QByteArray toWindows1252(QStringView text);
QString fromWindows1252(QByteArrayView bytes);
bool fitsWindows1252(QStringView text);

/// Code page 850, that of MS-DOS programs.
QString fromMsDos(QByteArrayView bytes);

/// The text of a file that somebody else has written: UTF-8 and UTF-16 are recognised, with or without their mark, all
/// others are taken for Windows-1252, but for the lines that are UTF-8. A damaged letter of Unicode is
/// QChar::ReplacementCharacter.
QString fromForeignCode(const QByteArray& bytes);
/// The same for a file that an MS-DOS program may have written.
QString fromForeignOrMsDos(const QByteArray& bytes);

/// Stored texts hold no apostrophe: "O'Brien" is kept as "O´Brien".
QString withoutApostrophes(QString text);

}
