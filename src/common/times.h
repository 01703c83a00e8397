#pragma once
#include <QString>

#include <compare>
#include <optional>

namespace common {

/// A time of a race, or of the day, in thousandths of a second. "No time" is an empty
/// std::optional; the texts that mean it in files and columns exist only here.
class RaceTime {
public:
    RaceTime() = default;
    explicit constexpr RaceTime(qint64 thousandths)
        : thousandths_(thousandths)
    {
    }

    /// What somebody typed: "3:27:41" or "03:27:41"; nothing for anything else, such as 61 minutes.
    static std::optional<RaceTime> parse(QStringView text);
    /// What a column holds, with its thousandths beside it: "99:99:99" is no time, an empty text 0.
    static std::optional<RaceTime> stored(QStringView text, int thousandths = 0);

    /// "hh:mm:ss", without the thousandths.
    QString text() const;
    /// "hh:mm:ss:mmm"
    QString textWithThousandths() const;
    /// The thousandths beside the whole seconds, 0 to 999.
    int fraction() const { return int(thousandths_ % 1000); }
    constexpr qint64 thousandths() const { return thousandths_; }
    constexpr qint64 seconds() const { return thousandths_ / 1000; }

    constexpr auto operator<=>(const RaceTime&) const = default;
    constexpr RaceTime operator+(RaceTime other) const { return RaceTime(thousandths_ + other.thousandths_); }
    constexpr RaceTime operator-(RaceTime other) const { return RaceTime(thousandths_ - other.thousandths_); }

private:
    qint64 thousandths_ = 0;
};

/// How columns say that there is no time, so that the rider sorts last.
inline constexpr auto noTime = u"99:99:99";

/// "99:99:99" without a time.
QString storedText(std::optional<RaceTime> time);

/// Hours as a number, from texts read by position: "hh:mm:ss" and "hh:mm:ss:mmm" (three
/// digits of hours in texts one longer). Stored gaps and averages depend on these four.
double converteixTempsHores(const QString& text);
double converteixTempsMilHores(const QString& text);
/// Seconds are rounded, halves to the even one.
QString converteixHoresTemps(double hours);
/// Two digits of hours, whatever there are.
QString converteixHoresTempsMil(double hours);

}
