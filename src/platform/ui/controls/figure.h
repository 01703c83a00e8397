#pragma once
#include <QWidget>

class QLabel;

namespace platform {

/// A count or time that is watched, with its quiet caption: "Inscrits 86", "Temps de cursa 00:59:08".
class Figure : public QWidget {
public:
    enum class Size {
        count, ///< 14 pt
        watched, ///< 22 pt
        clock, ///< 30 pt, for the band
    };
    enum class Caption { left, above };

    /// `name` is the object name of the label that holds the value.
    Figure(const QString& name, const QString& caption, Size size = Size::count, Caption place = Caption::left);

    /// `fraction` follows in smaller type: ":37".
    void setValue(const QString& value, const QString& fraction = {});
    void setValue(int value) { setValue(QString::number(value)); }
    void setCaption(const QString& caption);
    /// White on red.
    void setAlarm(bool on);

private:
    QLabel* caption_;
    QLabel* value_;
    QLabel* fraction_;
};

}
