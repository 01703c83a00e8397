#pragma once
#include <QString>
#include <QTime>

#include <compare>
#include <optional>

namespace common {

/// A time of a race, of the day, or between two others, in thousandths of a second; it may be negative. "No time" is an
/// empty std::optional; the texts that mean it in files and columns exist only here.
class RaceTime {
public:
    RaceTime() = default;
    explicit constexpr RaceTime(qint64 thousandths)
        : thousandths_(thousandths)
    {
    }

    /// The time of day.
    explicit RaceTime(QTime hour)
        : thousandths_(hour.msecsSinceStartOfDay())
    {
    }
    static constexpr RaceTime ofSeconds(qint64 seconds) { return RaceTime(seconds * 1000); }

    /// What somebody typed: "3:27:41", "03:27:41" or "03:27:41:456"; nothing for anything else, such as 61 minutes.
    static std::optional<RaceTime> parse(QStringView text);
    /// What a column holds: "hh:mm:ss" with its `thousandths` from the column beside it, or "hh:mm:ss:mmm" with its
    /// own. "99:99:99" is no time, an empty text 0.
    static std::optional<RaceTime> stored(QStringView text, int thousandths = 0);
    /// The same where no time counts as 0, as in bonuses and penalties.
    static RaceTime storedOrZero(QStringView text) { return stored(text).value_or(RaceTime()); }

    /// "hh:mm:ss", without the thousandths; "-00:45:00" when negative. Hours go beyond 24 and 99.
    QString text() const;
    /// "hh:mm:ss:mmm"
    QString textWithThousandths() const;
    /// The thousandths beside the whole seconds, 0 to 999.
    int fraction() const { return int(magnitude().thousandths_ % 1000); }
    constexpr qint64 thousandths() const { return thousandths_; }
    constexpr qint64 seconds() const { return thousandths_ / 1000; }
    constexpr bool isNegative() const { return thousandths_ < 0; }
    constexpr RaceTime magnitude() const { return RaceTime(isNegative() ? -thousandths_ : thousandths_); }
    /// Cut, never rounded: to whole seconds by 1000, to hundredths by 10.
    constexpr RaceTime cutTo(int thousandths) const { return RaceTime(thousandths_ / thousandths * thousandths); }
    /// `times` / `parts` of this time, rounded to whole seconds, halves to the even one.
    RaceTime scaled(double times, double parts) const;
    /// In km/h, rounded to hundredths; 0 when no time has passed.
    double speedOver(double km) const;

    constexpr auto operator<=>(const RaceTime&) const = default;
    constexpr RaceTime operator+(RaceTime other) const { return RaceTime(thousandths_ + other.thousandths_); }
    constexpr RaceTime operator-(RaceTime other) const { return RaceTime(thousandths_ - other.thousandths_); }
    constexpr RaceTime& operator+=(RaceTime other) { return *this = *this + other; }

private:
    qint64 thousandths_ = 0;
};

inline constexpr RaceTime wholeDay = RaceTime::ofSeconds(24 * 3600);

/// How columns say that there is no time, so that the rider sorts last.
inline constexpr auto noTime = u"99:99:99";

/// What stands beside a time of whole seconds: "05", "34,5"; nothing for none. A 5 alone would pass for half a second.
QString hundredthsText(int thousandths);

/// "99:99:99" without a time.
QString storedText(std::optional<RaceTime> time);

}
