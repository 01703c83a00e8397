#pragma once
#include "platform/ui/boxes/entry_box.h"

namespace platform {

/// A box for a number. An empty one holds 0, and 0 is shown as an empty one.
class NumberBox : public EntryBox {
    Q_OBJECT

public:
    /// `minutes` are typed as "9", or "9:15" with seconds: "9,15" might mean either.
    enum class Kind { whole, decimal, money, minutes };

    NumberBox(const QString& name, Kind kind, double maximum, double minimum = 0);

    double number() const;
    int whole() const { return int(number()); }
    void setNumber(double number);

    /// Why the text cannot be stored; empty when it can.
    QString problem() const;

protected:
    void focusInEvent(QFocusEvent* event) override;

private:
    void takeOutThousandsMark();

    Kind kind_;
};

/// The first of these boxes, among those that are enabled, whose text cannot be stored.
NumberBox* firstWrong(const std::vector<NumberBox*>& boxes);

/// To the first of these boxes that is still to be filled; to the first one when none is.
void goOnTo(const std::vector<NumberBox*>& boxes);

}
