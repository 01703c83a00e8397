#pragma once
#include "platform/text/codepage.h"

#include <QStringList>

#include <vector>

/// What every import begins and ends with: the lines of a file from outside, and the report on what became of them.
namespace riders {

struct ImportLine {
    int number = 0; ///< of the row in its file, from 1, as a spreadsheet counts them
    QString text;
    QStringList fields; ///< without quotes and blanks around them
    bool isCut = false; ///< the last one, without its end and with fewer fields than the one before
    QChar separator = u',';

    /// From 1; empty behind the last one.
    QString field(int place) const { return fields.value(place - 1); }
    /// What follows so many fields, as it was written.
    QString behind(int count) const;
};
using ImportLines = std::vector<ImportLine>;

/// Those that hold anything, whatever ends them. A field in double quotes may hold the separator, and line breaks,
/// which become blanks.
ImportLines linesOf(const QString& text, QChar separator);
/// Lists come with commas, with semicolons or, as text from a spreadsheet, with tabs, whatever their files are called.
QChar separatorOf(const QString& text);
/// In whichever code it was written; a Failure when it is missing.
QString foreignText(const QString& path, QString (*decoded)(const QByteArray&) = platform::fromForeignCode);
/// The lines of a list, whichever separator it has.
ImportLines readEitherWay(const QString& path);
/// For the dialog in which a list is chosen.
inline constexpr auto textFiles = "Texto (*.txt *.TXT);;Excel (*.csv *.CSV)";

struct ImportNote {
    int line;
    QString text;
    QString why;
};

struct ImportReport {
    int taken = 0;
    std::vector<ImportNote> leftOut = {};
    std::vector<ImportNote> remarks = {}; ///< on lines that were taken
    std::vector<ImportNote> undone = {}; ///< the same, on what an official may have to do again: they stand first
    QString toCheck = {}; ///< what has not come along, which places at passes and sprints are nobody's now, and which
                          ///< arrivals are guessed
    int changed = 0; ///< riders who had other data in the list, which its automatic backup has now
    int takenAsFederated = 0; ///< riders of whom nobody said whether they are

    /// In a sentence.
    QString outcome() const;
    /// A line for each note.
    QStringList details() const;
};

}
