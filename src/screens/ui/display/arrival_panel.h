#pragma once
#include "screens/ui/frame/type.h"

#include <QWidget>

namespace screens {

/// A few riders below the lists, one row each: bib, name, time and place. It keeps the lists' columns in larger type.
class ArrivalPanel : public QWidget {
    Q_OBJECT
public:
    struct Row {
        QString bib;
        QString name;
        QString time;
        QString fraction;
        QString place;
        enum class State {
            in, ///< his place is a tile
            onTheRoad, ///< his time runs, and a place is only an outline
            late, ///< it is over the leader's
            leader, ///< the one to beat
        };
        State state = State::in;

        bool operator==(const Row&) const = default;
    };

    /// `titles` stand over time and place.
    ArrivalPanel(const QString& name, const QString& caption, const QString& timeTitle, const QString& placeTitle);

    void setRows(const std::vector<Row>& rows);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    double timeBegin() const;
    void paintRow(QPainter& painter, const Row& row, const QRectF& place, double scale, bool withName) const;

    QString caption_;
    QString timeTitle_;
    QString placeTitle_;
    std::vector<Row> rows_;
};

}
