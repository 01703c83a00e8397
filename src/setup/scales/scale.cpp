#include "setup/scales/scale.h"

#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "setup/texts.h"

#include <algorithm>
#include <cmath>

namespace setup {

namespace {

const QString factorMark = "S";
/// More places no reader of the files takes.
constexpr size_t mostWithFactor = 1000;

/// The numbers of a file one after the other; 0 behind its end.
class Numbers {
public:
    explicit Numbers(QStringList items)
        : items_(std::move(items))
    {
    }
    double next() { return platform::leadingNumber(items_.value(next_++)); }
    void skip(int count) { next_ += count; }
    qsizetype left() const { return std::max(qsizetype(0), items_.size() - next_); }

private:
    QStringList items_;
    qsizetype next_ = 0;
};

bool isWhole(double number)
{
    return number == std::floor(number);
}

}

double Scale::of(int place) const
{
    if (place < 1)
        return 0;
    const int single = int(places.size());
    double value = place <= single ? places[size_t(place - 1)] : 0;
    if (factor && !places.empty())
        return place <= single ? value + *factor : std::max(1.0, places.back() + *factor - (place - single));
    for (const Range& range : ranges) {
        if (range.first <= 0)
            break;
        if (place >= range.first && (range.last <= 0 || place <= range.last))
            value = range.value;
    }
    return value;
}

double Scale::ofSize(int riders) const
{
    double points = 0;
    for (const BySize& size : bySize)
        if (size.riders > 0 && riders >= size.riders)
            points = size.points;
    return points;
}

int Scale::nextFirst(size_t range) const
{
    if (range == 0)
        return places.empty() || places.back() <= 0 ? 0 : int(places.size()) + 1;
    const Range& before = ranges[range - 1];
    return before.last > 0 && before.value > 0 ? before.last + 1 : 0;
}

double Scale::total() const
{
    double sum = 0;
    for (const double value : places)
        sum += value;
    for (const Range& range : ranges)
        if (range.first > 0 && range.last >= range.first)
            sum += range.value * (range.last - range.first + 1);
    return sum;
}

std::vector<double> Scale::withFactor() const
{
    std::vector<double> raised;
    for (const double points : places)
        raised.push_back(points + *factor);
    while (!raised.empty() && raised.back() > 1 && raised.size() < mostWithFactor)
        raised.push_back(raised.back() - 1);
    return raised;
}

std::optional<Scale> Scale::read(const QString& path)
{
    const auto items = platform::readItems(path);
    if (!items)
        return {};
    Scale scale;
    Numbers numbers(*items);
    if (items->value(0) == factorMark) {
        numbers.skip(1);
        scale.factor = int(std::lround(numbers.next()));
    }
    const double count = numbers.next();
    const qsizetype left = numbers.left();
    for (qsizetype place = 0; place < left && double(place) < count; ++place)
        scale.places.push_back(numbers.next());
    if (scale.factor)
        return scale;
    for (Range& range : scale.ranges) {
        range.first = int(numbers.next());
        range.last = int(numbers.next());
        range.value = numbers.next();
    }
    for (BySize& size : scale.bySize) {
        size.riders = int(numbers.next());
        size.points = numbers.next();
    }
    scale.perClassificat = numbers.next();
    scale.perInscrit = numbers.next();
    return scale;
}

void Scale::write(const QString& path, Layout layout) const
{
    QStringList lines;
    const auto add = [&](double number) { lines.append(platform::numberLine(number)); };
    const auto addPlaces = [&](const std::vector<double>& values) {
        add(double(values.size()));
        std::for_each(values.begin(), values.end(), add);
    };
    if (factor) {
        if (places.empty() || !std::all_of(places.begin(), places.end(), isWhole) || places.back() + *factor < 2)
            throw platform::Failure(text::factorNeedsWholePoints);
        lines << factorMark << QString::number(*factor);
        addPlaces(places);
        addPlaces(withFactor());
        platform::writeLines(path, lines);
        return;
    }
    addPlaces(places);
    if (layout != Layout::plain)
        for (const Range& range : ranges) {
            add(range.first);
            add(range.last);
            add(range.value);
        }
    if (layout == Layout::challenge) {
        for (const BySize& size : bySize) {
            add(size.riders);
            add(size.points);
        }
        add(perClassificat);
        add(perInscrit);
    }
    platform::writeLines(path, lines);
}

QString scaleFileIn(const QString& folder, const QStringList& names)
{
    for (const QString& name : names)
        if (const QString path = platform::joined(folder, name); platform::exists(path))
            return path;
    return platform::joined(folder, names.first());
}

}
