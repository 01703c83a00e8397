#pragma once
#include "platform/machine/clock.h"

#include <QColor>
#include <QWidget>

class QTimer;

namespace screens {

/// Where the hands of a clock point, in degrees clockwise from twelve o'clock. The minute hand moves once a minute.
struct Agujas {
    double segundero = 0;
    double minutero = 0;
    double hora = 0;

    static Agujas at(QTime hour);
    bool operator==(const Agujas&) const = default;
};

/// The time of day on a round dial, as high as it is wide. No window uses it yet.
class RelojAnalogico : public QWidget {
    Q_OBJECT
public:
    explicit RelojAnalogico(
        const QString& name, const platform::Clock& clock = platform::computerClock(), QWidget* parent = nullptr);

    void setSegunderoColor(const QColor& color) { paintIn(segundero_, color); }
    void setMinuteroColor(const QColor& color) { paintIn(minutero_, color); }
    void setHoreroColor(const QColor& color) { paintIn(horero_, color); }
    /// The outline of the hour marks.
    void setNumerosColor(const QColor& color) { paintIn(numeros_, color); }
    /// The outline of the dial.
    void setRelojColor(const QColor& color) { paintIn(reloj_, color); }

    /// A clock that stands keeps its hands where they are.
    void encender(bool encendido);

    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override { return width; }
    QSize sizeHint() const override { return {200, 200}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void moverAgujas();
    void paintIn(QColor& part, const QColor& color);

    const platform::Clock& clock_;
    Agujas agujas_;
    QTimer* tick_;
    QColor segundero_{"#404040"};
    QColor minutero_{"#808080"};
    QColor horero_{"#404040"};
    QColor numeros_{"#404040"};
    QColor reloj_{"#C0C0C0"};
};

}
