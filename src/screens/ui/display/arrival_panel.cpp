#include "screens/ui/display/arrival_panel.h"

#include <QPaintEvent>
#include <QPainter>

#include <algorithm>
#include <tuple>

namespace screens {

namespace {

// Pixels of the stage.
constexpr double captionHeight = 40;
constexpr double rowHeight = 66;
constexpr double between = 8;
constexpr double bibEnd = 140;
constexpr double nameBegin = 158;
constexpr double timeWidth = 242;
constexpr double placeWidth = 84;
constexpr double edge = 14;
constexpr double type = 42;

}

ArrivalPanel::ArrivalPanel(
    const QString& name, const QString& caption, const QString& timeTitle, const QString& placeTitle)
    : caption_(caption.trimmed())
    , timeTitle_(timeTitle.trimmed())
    , placeTitle_(placeTitle.trimmed())
{
    setObjectName(name);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void ArrivalPanel::setRows(const std::vector<Row>& rows)
{
    if (rows == rows_)
        return;
    const bool isClockOnly = std::ranges::equal(
        rows, rows_, {}, [](const Row& row) { return std::tie(row.bib, row.name); },
        [](const Row& row) { return std::tie(row.bib, row.name); });
    const bool grows = rows.size() != rows_.size();
    rows_ = rows;
    if (grows)
        updateGeometry();
    // Ten times a second only the times are painted.
    update(isClockOnly ? rect().adjusted(int(timeBegin()), 0, 0, 0) : rect());
}

double ArrivalPanel::timeBegin() const
{
    return width() - (2 * edge + placeWidth + timeWidth) * scaleOf(*this);
}

QSize ArrivalPanel::sizeHint() const
{
    return {1, int((captionHeight + double(rows_.size()) * (rowHeight + between)) * scaleOf(*this))};
}

void ArrivalPanel::paintEvent(QPaintEvent* event)
{
    const double scale = scaleOf(*this);
    const Colours& colours = colours::night;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const double placeBegin = width() - (edge + placeWidth) * scale;
    const double timeBegin = this->timeBegin();
    const bool withNames = event->rect().left() < int(timeBegin);
    const double height = captionHeight * scale;
    draw(painter, {24 * scale, 0, timeBegin - 24 * scale, height}, Qt::AlignLeft, {{caption_, 25, colours.text, true}},
        scale);
    draw(
        painter, {timeBegin, 0, timeWidth * scale, height}, Qt::AlignHCenter, {{timeTitle_, 21, colours.quiet}}, scale);
    draw(painter, {placeBegin, 0, placeWidth * scale, height}, Qt::AlignHCenter, {{placeTitle_, 21, colours.quiet}},
        scale);
    double top = height;
    for (const Row& row : rows_) {
        paintRow(painter, row, QRectF(0, top, width(), rowHeight * scale), scale, withNames);
        top += (rowHeight + between) * scale;
    }
}

void ArrivalPanel::paintRow(QPainter& painter, const Row& row, const QRectF& place, double scale, bool withName) const
{
    using State = Row::State;
    const bool isLeader = row.state == State::leader;
    Colours colours = colours::night;
    if (isLeader)
        colours.text = colours.quiet = colours::gold.ground;
    const double round = 8 * scale;
    painter.setPen(isLeader ? QPen(colours::gold.ground, 2 * scale) : QPen(Qt::NoPen));
    painter.setBrush(isLeader ? QBrush(Qt::NoBrush) : QBrush(colours.stripe));
    painter.drawRoundedRect(place.adjusted(scale, scale, -scale, -scale), round, round);

    const QRectF tile(place.right() - (edge + placeWidth) * scale, place.top() + 8 * scale, placeWidth * scale,
        place.height() - 16 * scale);
    const QRectF time(tile.left() - (timeWidth + edge) * scale, tile.top(), timeWidth * scale, tile.height());
    if (withName) {
        draw(painter, {place.left(), place.top(), bibEnd * scale, place.height()}, Qt::AlignRight,
            {{row.bib, 32, colours.quiet, isLeader}}, scale, type);
        const double nameLeft = place.left() + nameBegin * scale;
        draw(painter, {nameLeft, place.top(), time.left() - edge * scale - nameLeft, place.height()}, Qt::AlignLeft,
            nameLine(row.name, type, colours), scale);
    }

    if (const bool runs = row.state == State::onTheRoad || row.state == State::late; runs && !row.time.isEmpty()) {
        colours = row.state == State::late ? colours::late : colours::running;
        painter.setPen(Qt::NoPen);
        painter.setBrush(colours.ground);
        painter.drawRoundedRect(time, round / 2, round / 2);
    }
    if (!row.time.isEmpty())
        draw(painter, time.adjusted(10 * scale, 0, -10 * scale, 0), Qt::AlignHCenter,
            timeLine(row.time, row.fraction, 40, colours), scale);

    if (row.place.isEmpty())
        return;
    const bool isFinal = row.state == State::in;
    painter.setPen(isFinal ? QPen(Qt::NoPen) : QPen(Qt::white, 2 * scale));
    painter.setBrush(isFinal ? QBrush(Qt::white) : QBrush(Qt::NoBrush));
    painter.drawRoundedRect(tile, round / 2, round / 2);
    draw(painter, tile, Qt::AlignHCenter,
        {{row.place, type, isFinal ? colours::night.ground : colours::night.text, true}}, scale);
}

}
