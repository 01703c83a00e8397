#include "platform/text/rich_text.h"

#include "platform/text/codepage.h"

#include <QHash>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>

#include <algorithm>

namespace platform {

namespace {

/// Characters that have a word of their own.
const QHash<QByteArray, QChar>& characterWords()
{
    static const QHash<QByteArray, QChar> words = {{"tab", u'\t'}, {"cell", u'\t'}, {"line", QChar::LineSeparator},
        {"bullet", u'•'}, {"endash", u'–'}, {"emdash", u'—'}, {"lquote", u'‘'}, {"rquote", u'’'}, {"ldblquote", u'“'},
        {"rdblquote", u'”'}, {"~", QChar::Nbsp}, {"_", u'-'}};
    return words;
}

class RichTextReader {
public:
    RichTextReader(const QByteArray& bytes, QTextDocument& document)
        : bytes_(bytes)
        , cursor_(&document)
    {
    }

    void read()
    {
        while (at_ < bytes_.size()) {
            const char character = bytes_[at_++];
            if (character == '{') {
                outer_.append(state_);
            } else if (character == '}') {
                flush();
                if (outer_.size() <= 1)
                    break;
                state_ = outer_.takeLast();
            } else if (character == '\\') {
                readWord();
            } else if (character != '\r' && character != '\n') {
                put(fromWindows1252({&character, 1}));
            }
        }
        flush();
        applyParagraph();
    }

private:
    enum class Place { text, fonts, colours, bullet, nowhere };
    struct State {
        Place place = Place::text;
        int font = 0;
        QTextCharFormat letters;
        Qt::Alignment side = Qt::AlignLeft;
        int substitutes = 1; ///< characters behind a \u for readers that do not know it
    };

    void readWord()
    {
        if (at_ >= bytes_.size())
            return;
        const qsizetype begin = at_;
        while (at_ < bytes_.size() && isLetter(bytes_[at_]))
            ++at_;
        if (at_ == begin) {
            readSymbol(bytes_[at_++]);
            return;
        }
        const QByteArray word = bytes_.sliced(begin, at_ - begin);
        const qsizetype digits = at_;
        if (at_ < bytes_.size() && bytes_[at_] == '-')
            ++at_;
        while (at_ < bytes_.size() && isDigit(bytes_[at_]))
            ++at_;
        const bool hasNumber = at_ > digits;
        const int number = bytes_.sliced(digits, at_ - digits).toInt();
        if (at_ < bytes_.size() && bytes_[at_] == ' ')
            ++at_;
        obey(word, hasNumber ? std::optional(number) : std::nullopt);
    }

    void readSymbol(char character)
    {
        if (character == '\'') {
            const char letter = char(bytes_.mid(at_, 2).toInt(nullptr, 16));
            at_ = std::min(at_ + 2, bytes_.size());
            put(fromWindows1252({&letter, 1}));
        } else if (character == '*') {
            state_.place = Place::nowhere;
        } else if (character == '\r' || character == '\n') {
            endParagraph();
        } else if (characterWords().contains({&character, 1})) {
            put(characterWords()[{&character, 1}]);
        } else if (character != '-') {
            put(QChar(character));
        }
    }

    void obey(const QByteArray& word, std::optional<int> number)
    {
        static const QHash<QByteArray, Place> places = {{"fonttbl", Place::fonts}, {"colortbl", Place::colours},
            {"pntext", Place::bullet}, {"listtext", Place::bullet}, {"stylesheet", Place::nowhere},
            {"info", Place::nowhere}, {"pict", Place::nowhere}, {"object", Place::nowhere}, {"header", Place::nowhere},
            {"footer", Place::nowhere}, {"headerf", Place::nowhere}, {"footerf", Place::nowhere}};
        if (places.contains(word)) {
            flush();
            // What is passed over stays so, whatever it holds.
            if (state_.place != Place::nowhere)
                state_.place = places[word];
            if (state_.place == Place::bullet)
                text_ += "• ";
        } else if (word == "bin") {
            at_ = std::min(at_ + std::max(number.value_or(0), 0), bytes_.size());
        } else if (word == "u") {
            put(QChar(ushort(number.value_or('?'))));
            passSubstitutes();
        } else if (word == "uc") {
            state_.substitutes = number.value_or(1);
        } else if (word == "f") {
            state_.font = number.value_or(0);
            change([&](QTextCharFormat& letters) {
                if (fonts_.contains(state_.font))
                    letters.setFontFamilies({fonts_[state_.font]});
            });
        } else if (state_.place == Place::colours) {
            readColour(word, number.value_or(0));
        } else if (state_.place == Place::text) {
            if (word == "par" || word == "row" || word == "sect" || word == "page")
                endParagraph();
            else if (characterWords().contains(word))
                put(characterWords()[word]);
            else
                setType(word, number);
        }
    }

    void setType(const QByteArray& word, std::optional<int> number)
    {
        const bool on = number != 0;
        static const QHash<QByteArray, Qt::Alignment> sides
            = {{"ql", Qt::AlignLeft}, {"qc", Qt::AlignHCenter}, {"qr", Qt::AlignRight}, {"qj", Qt::AlignJustify}};
        if (sides.contains(word))
            state_.side = sides[word];
        else if (word == "pard")
            state_.side = Qt::AlignLeft;
        else if (word == "b")
            change([&](QTextCharFormat& letters) { letters.setFontWeight(on ? QFont::Bold : QFont::Normal); });
        else if (word == "i")
            change([&](QTextCharFormat& letters) { letters.setFontItalic(on); });
        else if (word == "ul" || word == "ulnone")
            change([&](QTextCharFormat& letters) { letters.setFontUnderline(on && word == "ul"); });
        else if (word == "fs")
            change([&](QTextCharFormat& letters) {
                letters.setFontPointSize(std::clamp(number.value_or(24), 2, 800) / 2.0);
            });
        else if (word == "cf")
            change([&](QTextCharFormat& letters) {
                const QColor colour = colours_.value(number.value_or(0));
                if (colour.isValid())
                    letters.setForeground(colour);
                else
                    letters.clearForeground();
            });
        else if (word == "plain")
            change([](QTextCharFormat& letters) { letters = {}; });
    }

    void readColour(const QByteArray& word, int part)
    {
        const QColor before = colour_.isValid() ? colour_ : QColor(Qt::black);
        part = std::clamp(part, 0, 255);
        if (word == "red")
            colour_ = QColor(part, before.green(), before.blue());
        else if (word == "green")
            colour_ = QColor(before.red(), part, before.blue());
        else if (word == "blue")
            colour_ = QColor(before.red(), before.green(), part);
    }

    void put(const QString& letters)
    {
        if (state_.place == Place::text) {
            for (const QChar letter : letters)
                if (letter >= u' ' || letter == u'\t')
                    text_ += letter;
        } else if (state_.place == Place::colours && letters == ";") {
            colours_.append(colour_);
            colour_ = {};
        } else if (state_.place == Place::fonts && letters == ";") {
            fonts_[state_.font] = name_.trimmed();
            name_.clear();
        } else if (state_.place == Place::fonts) {
            name_ += letters;
        }
    }

    void passSubstitutes()
    {
        for (int left = state_.substitutes; left > 0 && at_ < bytes_.size(); --left) {
            if (bytes_[at_] == '{' || bytes_[at_] == '}')
                return;
            at_ = std::min(at_ + (bytes_.sliced(at_).startsWith("\\'") ? 4 : 1), bytes_.size());
        }
    }

    template <class Change>
    void change(Change apply)
    {
        flush();
        apply(state_.letters);
    }

    void flush()
    {
        if (!text_.isEmpty())
            cursor_.insertText(text_, state_.letters);
        text_.clear();
    }

    void endParagraph()
    {
        if (state_.place != Place::text)
            return;
        flush();
        applyParagraph();
        cursor_.insertBlock({}, state_.letters);
    }

    void applyParagraph()
    {
        QTextBlockFormat paragraph;
        paragraph.setAlignment(state_.side);
        cursor_.setBlockFormat(paragraph);
    }

    static bool isLetter(char character)
    {
        return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
    }
    static bool isDigit(char character) { return character >= '0' && character <= '9'; }

    const QByteArray& bytes_;
    qsizetype at_ = 0;
    QTextCursor cursor_;
    State state_;
    QList<State> outer_;
    QString text_;
    QString name_;
    QHash<int, QString> fonts_;
    QColor colour_;
    QList<QColor> colours_;
};

/// The fonts or colours of a document, numbered as they come up.
class Numbered {
public:
    int of(const QString& entry)
    {
        if (!entries_.contains(entry))
            entries_.append(entry);
        return int(entries_.indexOf(entry));
    }
    const QStringList& entries() const { return entries_; }

private:
    QStringList entries_;
};

QByteArray typeOf(const QTextCharFormat& letters, const QFont& otherwise, Numbered& fonts, Numbered& colours)
{
    const QStringList families = letters.fontFamilies().toStringList();
    const double size
        = letters.hasProperty(QTextFormat::FontPointSize) ? letters.fontPointSize() : otherwise.pointSizeF();
    QByteArray type = "\\f" + QByteArray::number(fonts.of(families.isEmpty() ? otherwise.family() : families.first()));
    type += "\\fs" + QByteArray::number(qRound(size * 2));
    if (letters.fontWeight() > QFont::Medium)
        type += "\\b";
    if (letters.fontItalic())
        type += "\\i";
    if (letters.fontUnderline())
        type += "\\ul";
    if (letters.foreground().style() != Qt::NoBrush)
        type += "\\cf" + QByteArray::number(colours.of(letters.foreground().color().name()) + 1);
    return type;
}

QByteArray sideOf(Qt::Alignment alignment)
{
    if (alignment & Qt::AlignHCenter)
        return "\\qc";
    if (alignment & Qt::AlignRight)
        return "\\qr";
    return alignment & Qt::AlignJustify ? "\\qj" : "\\ql";
}

}

bool isRichText(const QByteArray& bytes)
{
    return bytes.startsWith("{\\rtf");
}

void readText(const QByteArray& bytes, QTextDocument& document)
{
    document.clear();
    // Undoing never leads back behind what was read.
    document.setUndoRedoEnabled(false);
    if (isRichText(bytes))
        RichTextReader(bytes, document).read();
    else
        document.setPlainText(fromWindows1252(bytes));
    document.setUndoRedoEnabled(true);
    document.setModified(false);
}

QByteArray richText(const QTextDocument& document)
{
    Numbered fonts, colours;
    fonts.of(document.defaultFont().family());
    QByteArray body;
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        body += "\\pard" + sideOf(block.blockFormat().alignment()) + ' ';
        for (auto piece = block.begin(); !piece.atEnd(); ++piece)
            body += '{' + typeOf(piece.fragment().charFormat(), document.defaultFont(), fonts, colours) + ' '
                + richTextLetters(piece.fragment().text()) + '}';
        if (block.next().isValid())
            body += "\\par\r\n";
    }

    QByteArray head = "{\\rtf1\\ansi\\ansicpg1252\\deff0\r\n{\\fonttbl";
    for (const QString& font : fonts.entries())
        head += "{\\f" + QByteArray::number(fonts.of(font)) + "\\fnil " + richTextLetters(font) + ";}";
    head += "}\r\n{\\colortbl ;";
    for (const QString& name : colours.entries()) {
        const QColor colour(name);
        head += "\\red" + QByteArray::number(colour.red()) + "\\green" + QByteArray::number(colour.green()) + "\\blue"
            + QByteArray::number(colour.blue()) + ';';
    }
    return head + "}\r\n" + body + "}\r\n";
}

QByteArray plainText(const QTextDocument& document)
{
    return toWindows1252(document.toPlainText().replace(u'\n', "\r\n"));
}

QByteArray richTextLetters(const QString& text)
{
    QByteArray letters;
    for (const QChar letter : text) {
        if (letter == u'\\' || letter == u'{' || letter == u'}')
            letters += '\\' + QByteArray(1, char(letter.unicode()));
        else if (letter == u'\t')
            letters += "\\tab ";
        else if (letter == QChar::LineSeparator)
            letters += "\\line ";
        else if (letter.unicode() >= 0x20 && letter.unicode() < 0x80)
            letters += char(letter.unicode());
        else if (letter.unicode() >= 0x80 && fitsWindows1252(QString(letter)))
            letters += "\\'" + toWindows1252(QString(letter)).toHex();
        else if (letter.unicode() >= 0x80)
            letters += "\\u" + QByteArray::number(short(letter.unicode())) + '?';
    }
    return letters;
}

}
