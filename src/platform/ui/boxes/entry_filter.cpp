#include "platform/ui/boxes/entry_filter.h"

#include "platform/texts.h"
#include "platform/ui/windows/window.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <QRegularExpression>

#include <utility>

namespace platform {

namespace {

/// Well before the first figure of a number at the right edge. Whoever clicks there goes on typing at its end.
bool isBesideText(const QLineEdit& box, const QMouseEvent& click)
{
    constexpr int nearFirstFigure = 8;
    const QRectF cursor = box.inputMethodQuery(Qt::ImCursorRectangle).toRectF();
    return box.cursorPosition() == 0 && !box.hasSelectedText()
        && click.position().x() < cursor.left() - nearFirstFigure;
}

/// A box for numbers drops letters without a word.
bool isForLetters(EntryKind kind)
{
    return kind == EntryKind::text || kind == EntryKind::capitals || kind == EntryKind::name;
}

/// Once the box has taken the rest.
void sayLater(QLineEdit* box, const QString& message)
{
    const auto say = [box, message] {
        if (auto* window = dynamic_cast<Window*>(box->window()))
            window->remarkOn(box, message);
    };
    QMetaObject::invokeMethod(box, say, Qt::QueuedConnection);
}

/// Bibs copied from a list, which would run together into one number: lines, and in a box for numbers any blank.
/// A box that is full may have been handed only the first of them.
bool isList(const QString& input, EntryKind kind, bool isFull)
{
    if (input.size() < 2 || isForLetters(kind))
        return false;
    const QString copied = isFull ? QGuiApplication::clipboard()->text() : QString();
    const QString all = (copied.startsWith(input) ? copied : input).trimmed();
    return std::ranges::any_of(all, [kind](QChar character) {
        return kind == EntryKind::any ? character == u'\n' || character == u'\r' : character.isSpace();
    });
}

/// Lines or cells that were copied together stay apart.
QString inOneLine(const QString& copied)
{
    static const QRegularExpression breaks("[\\r\\n\\t]+");
    return copied.split(breaks, Qt::SkipEmptyParts).join(u' ');
}

}

EntryFilter::EntryFilter(QLineEdit* box, EntryKind kind)
    : QValidator(box)
    , box_(box)
    , kind_(kind)
{
    box->setValidator(this);
    box->installEventFilter(this);
    connect(box, &QLineEdit::cursorPositionChanged, this, &EntryFilter::noteInsertionPoint);
    connect(box, &QLineEdit::selectionChanged, this, &EntryFilter::noteInsertionPoint);
    // A text that a validator has changed counts for Qt as set by the program.
    connect(box, &QLineEdit::textEdited, this, [box] { box->setModified(true); });
}

bool EntryFilter::eventFilter(QObject*, QEvent* event)
{
    // The box's signals may have been blocked when it was filled.
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::InputMethod || event->type() == QEvent::FocusIn)
        noteInsertionPoint();
    if (event->type() == QEvent::FocusIn)
        isClickedInto_ = static_cast<const QFocusEvent&>(*event).reason() == Qt::MouseFocusReason;
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::FocusIn)
        isSelectedByClick_ = false;
    // Tab has selected the number, and he clicks there all the same.
    if (event->type() == QEvent::MouseButtonPress && !isSelectedByClick_ && box_->hasSelectedText())
        isClickedInto_ = isClickedInto_ || box_->selectedText() == box_->text();
    if (event->type() == QEvent::MouseButtonRelease)
        endClick(static_cast<const QMouseEvent&>(*event));
    if (event->type() != QEvent::InputMethod)
        return false;
    // Here Qt tells of the moved cursor before it validates.
    composing_ = true;
    box_->event(event);
    composing_ = false;
    noteInsertionPoint();
    return true;
}

/// The click that leads into a box selects its number, as Tab and Enter do; the next one puts the cursor. A text that
/// only stands in for one is always selected.
void EntryFilter::endClick(const QMouseEvent& click)
{
    const bool leadsToNumber = std::exchange(isClickedInto_, false) && !isForLetters(kind_);
    if ((leadsToNumber || (isStandIn_ && isStandIn_(box_->text()))) && !box_->hasSelectedText()) {
        box_->selectAll();
        isSelectedByClick_ = true;
    } else if (isBesideText(*box_, click)) {
        box_->end(false);
    }
}

void EntryFilter::noteInsertionPoint()
{
    if (!composing_)
        insertionPoint_ = box_->hasSelectedText() ? box_->selectionStart() : box_->cursorPosition();
}

QValidator::State EntryFilter::validate(QString& text, int& cursor) const
{
    const bool isInput = box_->isModified() && !box_->hasSelectedText() && cursor > insertionPoint_;
    if (!isInput)
        return Acceptable;
    QString before = text.left(insertionPoint_);
    const QString after = text.mid(cursor);
    const QString input = text.mid(insertionPoint_, cursor - insertionPoint_).normalized(QString::NormalizationForm_C);
    if (isList(input, kind_, text.size() >= box_->maxLength())) {
        sayLater(box_, text::listNotPasted + u' ' + wayForLists_);
        return Invalid;
    }
    QString dropped;
    for (const QChar character : inOneLine(input))
        if (const auto taken = comprovaTecla(character, kind_, before + after))
            before += *taken;
        else if (character.isPrint() || character.isSurrogate())
            dropped += character;
    if (isForLetters(kind_) && !dropped.isEmpty())
        sayLater(box_, text::lettersNotStored.with(dropped));
    if (before.size() == insertionPoint_)
        return Invalid;
    text = before + after;
    cursor = int(before.size());
    return Acceptable;
}
}
