#include "platform/text/text_type.h"

#include <QTextBlock>
#include <QTextDocument>

#include <algorithm>
#include <vector>

namespace platform {

namespace {

struct Piece {
    int begin;
    int end;
    QTextCharFormat type;
};

/// The selection by stretches of one type; where nothing is selected, the type at the cursor.
std::vector<Piece> piecesOf(const QTextCursor& selection)
{
    const int begin = selection.selectionStart();
    const int end = selection.selectionEnd();
    std::vector<Piece> pieces;
    for (QTextBlock block = selection.document()->findBlock(begin); block.isValid() && block.position() < end;
         block = block.next())
        for (auto at = block.begin(); !at.atEnd(); ++at) {
            const int first = std::max(begin, at.fragment().position());
            const int last = std::min(end, at.fragment().position() + at.fragment().length());
            if (first < last)
                pieces.push_back({first, last, at.fragment().charFormat()});
        }
    if (pieces.empty())
        pieces.push_back({begin, end, selection.charFormat()});
    return pieces;
}

bool hasNone(const QTextCursor& selection, bool (QTextCharFormat::*property)() const)
{
    const auto pieces = piecesOf(selection);
    return std::none_of(pieces.begin(), pieces.end(), [&](const Piece& piece) { return (piece.type.*property)(); });
}

}

QTextCharFormat boldToggled(const QTextCursor& selection)
{
    const auto pieces = piecesOf(selection);
    const bool all = std::all_of(
        pieces.begin(), pieces.end(), [](const Piece& piece) { return piece.type.fontWeight() > QFont::Medium; });
    QTextCharFormat change;
    change.setFontWeight(all ? QFont::Normal : QFont::Bold);
    return change;
}

QTextCharFormat italicToggled(const QTextCursor& selection)
{
    QTextCharFormat change;
    change.setFontItalic(hasNone(selection, &QTextCharFormat::fontItalic));
    return change;
}

QTextCharFormat underlineToggled(const QTextCursor& selection)
{
    QTextCharFormat change;
    change.setFontUnderline(hasNone(selection, &QTextCharFormat::fontUnderline));
    return change;
}

void enlarge(QTextCursor& selection, double points)
{
    constexpr double smallest = 3;
    selection.beginEditBlock();
    for (const Piece& piece : piecesOf(selection)) {
        const double size = piece.type.hasProperty(QTextFormat::FontPointSize)
            ? piece.type.fontPointSize()
            : selection.document()->defaultFont().pointSizeF();
        QTextCharFormat change;
        change.setFontPointSize(std::max(size + points, smallest));
        if (!selection.hasSelection()) {
            selection.mergeCharFormat(change);
            continue;
        }
        QTextCursor cursor(selection.document());
        cursor.setPosition(piece.begin);
        cursor.setPosition(piece.end, QTextCursor::KeepAnchor);
        cursor.mergeCharFormat(change);
    }
    selection.endEditBlock();
}

}
