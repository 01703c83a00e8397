#pragma once
#include <QByteArray>
#include <QString>

class QTextDocument;

/// Texts with type of their own, as .rtf files hold them: fonts, sizes, colours, bold, italic,
/// underlined, alignment. Bullets are letters like any other; pictures and tables are passed over.
namespace platform {

/// By its first letters; the ending of a file's name does not tell.
bool isRichText(const QByteArray& bytes);

/// Puts rich or plain text, whichever the bytes hold, in place of the document's content.
void readText(const QByteArray& bytes, QTextDocument& document);

QByteArray richText(const QTextDocument& document);
/// Windows-1252 with CR LF.
QByteArray plainText(const QTextDocument& document);

/// A text's letters as they stand inside an .rtf file.
QByteArray richTextLetters(const QString& text);

}
