#pragma once
#include <QTextCursor>

/// What a command changes in the type of the selected letters, or of those typed next.
namespace platform {

/// Bold unless all is bold already.
QTextCharFormat boldToggled(const QTextCursor& selection);
/// On only when nothing of it has it: a mixed selection loses it.
QTextCharFormat italicToggled(const QTextCursor& selection);
QTextCharFormat underlineToggled(const QTextCursor& selection);

/// Each letter from its own size.
void enlarge(QTextCursor& selection, double points);

}
