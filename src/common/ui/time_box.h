#pragma once
#include "common/values/times.h"
#include "platform/ui/boxes/entry_box.h"

namespace common {

/// A box for a time, from "hh:mm" to "hh:mm:ss:mmm": the digits are enough, the colons come by themselves. A digit in
/// a box that is full begins a new time, so what is proposed needs no deleting. If Enter follows before that one is
/// whole, it was a digit too many, and what the box gives is no time.
class TimeBox : public platform::EntryBox {
    Q_OBJECT

public:
    enum class Precision { minutes, seconds, hundredths, thousandths };

    explicit TimeBox(const QString& name, Precision precision = Precision::seconds);

    void setPrecision(Precision precision);

    /// Nothing while the text is no whole time. The thousandths may be left out, but not some of them.
    std::optional<RaceTime> time() const { return parse(text(), precision_); }
    static std::optional<RaceTime> parse(const QString& text, Precision precision);
    /// "hh:mm:ss"
    QString form() const;
    /// During `entered()`: another text as long as a time was typed in front of this one, without Enter.
    const QString& typedOver() const { return typedOver_; }
    /// The beginning of the time that it was given stands: it was corrected with Backspace, and not typed anew.
    bool isChangedAtItsEnd() const { return isModified() && !isTypedAnew_; }
    /// Without a time the box is empty.
    void setTime(std::optional<RaceTime> time);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    Precision precision_;
    QString typedOver_; ///< a whole time that was typed, not proposed
    bool isTypedAnew_ = false;
};

}
