#include "screens/ui/analogue_clock/reloj_analogico.h"

#include <QPainter>
#include <QTimer>

#include <chrono>

namespace screens {

using namespace std::chrono_literals;

namespace {

// Parts of the dial's radius
constexpr double longHand = 0.79;
constexpr double shortHand = 0.49;
constexpr double mark = 0.02;
constexpr double margin = 0.08;

}

Agujas Agujas::at(QTime hour)
{
    return {6.0 * hour.second(), 6.0 * hour.minute(), 30.0 * (hour.hour() % 12) + 0.5 * hour.minute()};
}

RelojAnalogico::RelojAnalogico(const QString& name, const platform::Clock& clock, QWidget* parent)
    : QWidget(parent)
    , clock_(clock)
    , tick_(new QTimer(this))
{
    setObjectName(name);
    QSizePolicy square(QSizePolicy::Preferred, QSizePolicy::Preferred);
    square.setHeightForWidth(true);
    setSizePolicy(square);
    connect(tick_, &QTimer::timeout, this, &RelojAnalogico::moverAgujas);
    encender(true);
    moverAgujas();
}

void RelojAnalogico::encender(bool encendido)
{
    encendido ? tick_->start(1s) : tick_->stop();
}

void RelojAnalogico::moverAgujas()
{
    agujas_ = Agujas::at(clock_.now().time());
    update();
}

void RelojAnalogico::paintIn(QColor& part, const QColor& color)
{
    part = color;
    update();
}

void RelojAnalogico::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(width() / 2.0, height() / 2.0);
    const double radius = std::min(width(), height()) / 2.0 * (1 - margin);
    painter.setPen(QPen(reloj_, 1));
    painter.drawEllipse(QPointF(), radius, radius);

    painter.setPen(QPen(numeros_, 1));
    painter.setBrush(QColor("#404040"));
    for (int hour = 0; hour < 12; ++hour) {
        painter.drawEllipse(QPointF(0, -radius), radius * mark, radius * mark);
        painter.rotate(30);
    }

    const struct {
        double degrees;
        double length;
        QColor colour;
        double width;
    } hands[] = {
        {agujas_.hora, shortHand, horero_, 3},
        {agujas_.minutero, longHand, minutero_, 3},
        {agujas_.segundero, longHand, segundero_, 1},
    };
    for (const auto& hand : hands) {
        painter.save();
        painter.rotate(hand.degrees);
        painter.setPen(QPen(hand.colour, hand.width, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(QPointF(), QPointF(0, -radius * hand.length));
        painter.restore();
    }
}

}
