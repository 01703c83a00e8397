#include "platform/ui/boxes/number_box.h"

#include "platform/text/numbers.h"
#include "platform/texts.h"

#include <QFocusEvent>
#include <QRegularExpression>

#include <algorithm>
#include <limits>

namespace platform {

namespace {

std::optional<double> parseMinutes(const QString& text)
{
    static const QRegularExpression form("^([0-9]+)(?::([0-5][0-9]))?$");
    const auto match = form.match(text.trimmed());
    if (!match.hasMatch())
        return {};
    return match.captured(1).toDouble() + match.captured(2).toDouble() / 60;
}

QString minutesText(double minutes)
{
    const qint64 seconds = qRound64(minutes * 60);
    const QString whole = QString::number(seconds / 60);
    return seconds % 60 == 0 ? whole : whole + QString(":%1").arg(seconds % 60, 2, 10, QChar(u'0'));
}

EntryKind entryKindOf(NumberBox::Kind kind)
{
    return kind == NumberBox::Kind::whole  ? EntryKind::whole
        : kind == NumberBox::Kind::minutes ? EntryKind::minutes
                                           : EntryKind::decimal;
}

}

NumberBox::NumberBox(const QString& name, Kind kind, double maximum, double minimum)
    : EntryBox(name, entryKindOf(kind))
    , kind_(kind)
{
    setLimits(minimum, maximum);
    setAlignment(Qt::AlignRight);
    const int figures = int(decimalText(maximum).size()) + (kind == Kind::whole ? 1 : 2);
    constexpr int edges = 16;
    setFixedWidth(figures * fontMetrics().horizontalAdvance(u'0') + edges);
    if (kind == Kind::money)
        connect(this, &QLineEdit::textEdited, this, [this] { takeOutThousandsMark(); });
}

/// Of "1.200": nobody pays thousandths.
void NumberBox::takeOutThousandsMark()
{
    static const QRegularExpression thousands("^([1-9][0-9]{0,2})\\.([0-9]{3})$");
    if (const auto match = thousands.match(text()); match.hasMatch()) {
        selectAll();
        insert(match.captured(1) + match.captured(2));
    }
}

double NumberBox::number() const
{
    // Far beyond any limit, but still a whole number.
    constexpr double most = std::numeric_limits<int>::max();
    const auto number = kind_ == Kind::minutes ? parseMinutes(text()) : parseDecimal(text());
    return std::clamp(number.value_or(0), -most, most);
}

void NumberBox::setNumber(double number)
{
    setText(number == 0 ? QString() : kind_ == Kind::minutes ? minutesText(number) : decimalText(number, u','));
}

QString NumberBox::problem() const
{
    if (text().trimmed().isEmpty())
        return fault();
    if (kind_ == Kind::minutes)
        return parseMinutes(text()) ? fault() : QString(text::noMinutes.with(text()));
    if (!parseDecimal(text()))
        return text::noNumber.with(text());
    if (kind_ == Kind::whole && !parseWhole(text()))
        return text::noWholeNumber.with(text());
    return fault();
}

/// A window that has just been opened gives its first box the focus in this way.
void NumberBox::focusInEvent(QFocusEvent* event)
{
    EntryBox::focusInEvent(event);
    if (event->reason() == Qt::ActiveWindowFocusReason && !isModified())
        selectAll();
}

NumberBox* firstWrong(const std::vector<NumberBox*>& boxes)
{
    const auto wrong = std::find_if(
        boxes.begin(), boxes.end(), [](const NumberBox* box) { return box->isEnabled() && !box->problem().isEmpty(); });
    return wrong == boxes.end() ? nullptr : *wrong;
}

void goOnTo(const std::vector<NumberBox*>& boxes)
{
    const auto empty = std::ranges::find_if(boxes, [](const NumberBox* box) { return box->text().isEmpty(); });
    (empty == boxes.end() ? boxes.front() : *empty)->setFocus(Qt::TabFocusReason);
}

}
