#include "platform/text/numbers.h"
#include "platform/ui/windows/window.h"
#include "racedata/texts.h"
#include "setup/texts.h"
#include "setup/ui/scales/scale_parts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPlainTextEdit>

#include <map>

namespace setup {

namespace {

using platform::named;
using platform::on;
using Kind = platform::NumberBox::Kind;

constexpr int ranges = 4;
constexpr int lastOfAll = 1000;

/// "13 - 11 - 9 - 8 ..." down to 1 point.
QString allPoints(const Scale& scale)
{
    QStringList points;
    for (int place = 1; place <= lastOfAll && !scale.places.empty(); ++place) {
        points.append(platform::decimalText(scale.of(place), u','));
        if (place >= int(scale.places.size()) && scale.of(place) <= 1)
            break;
    }
    return points.join(" - ");
}

/// What the places behind the single ones give: in ranges, or by the race's factor.
class RangePart : public ScalePart {
public:
    RangePart(const ScaleTask& task, std::function<ScaleSheet()> sheet)
        : ScalePart(text::puntuacionsFinals)
        , sheet_(std::move(sheet))
        , mustEnd_(task.euros)
        , useFactor_(named(new platform::CheckBox(text::activarFactorDeCursa), "Check2"))
        , factor_(new platform::NumberBox("Text9", Kind::whole, 999, 1))
        , raised_(named(new QPlainTextEdit, "Text10"))
    {
        for (int i = 0; i < ranges; ++i)
            addRow(i, task);
        grid()->addWidget(useFactor_, ranges, 0, 1, 4);
        grid()->addWidget(factor_, ranges, 4);
        grid()->addWidget(raised_, ranges + 1, 0, 1, 6);
        grid()->setColumnStretch(5, 1);
        raised_->setReadOnly(true);
        raised_->setFocusPolicy(Qt::NoFocus);
        useFactor_->setVisible(task.factor);
        factor_->setVisible(task.factor);
        showAlternative();
        on(useFactor_, &QCheckBox::toggled, this, [this] {
            showAlternative();
            showPoints();
        });
        on(useFactor_, &QCheckBox::clicked, factor_, [this] { factor_->setFocus(); });
        on(factor_, &QLineEdit::textChanged, this, [this] { showPoints(); });
    }

    void show(const ScaleSheet& sheet) override
    {
        showRanges(sheet.scale.ranges);
        places_ = int(sheet.scale.places.size());
        former_.clear();
        useFactor_->setChecked(sheet.scale.factor.has_value());
        factor_->setNumber(sheet.scale.factor.value_or(0));
    }

    void storeIn(ScaleSheet& sheet) const override
    {
        const bool byFactor = useFactor_->isChecked();
        sheet.scale.ranges = byFactor ? Ranges() : tickedRanges();
        sheet.scale.factor = byFactor ? std::optional(factor_->whole()) : std::nullopt;
    }

    void followPlaces(int count) override
    {
        if (count == places_)
            return;
        former_[std::exchange(places_, count)] = tickedRanges();
        showRanges(former_[count]);
    }

    void showPoints() override
    {
        const Scale scale = sheet_().scale;
        if (!scale.places.empty())
            for (const Row& row : rows_)
                row.value->setLimits(0, scale.places.back());
        if (useFactor_->isChecked())
            raised_->setPlainText(allPoints(scale));
    }

    std::vector<platform::NumberBox*> boxes() const override
    {
        if (useFactor_->isChecked())
            return {factor_};
        rows_[0].first->setLimits(double(sheet_().scale.places.size()) + 1, lastOfAll);
        for (size_t i = 1; i < ranges; ++i)
            rows_[i].first->setLimits(rows_[i - 1].last->number() + 1, lastOfAll);
        // Money goes to a last place that is named; points may go down to the last one of all.
        for (const Row& row : rows_)
            row.last->setLimits(mustEnd_ || row.last->whole() > 0 ? row.first->number() : 0, lastOfAll);
        std::vector<platform::NumberBox*> all;
        for (const Row& row : rows_)
            if (row.tick->isChecked())
                all.insert(all.end(), {row.first, row.last, row.value});
        return all;
    }

private:
    using Ranges = std::array<Scale::Range, ranges>;

    struct Row {
        QCheckBox* tick = nullptr;
        platform::NumberBox* first = nullptr;
        platform::NumberBox* last = nullptr;
        platform::NumberBox* value = nullptr;
        std::vector<QWidget*> cells;

        Scale::Range range() const { return {first->whole(), last->whole(), value->number()}; }
        void set(bool used, const Scale::Range& range) const
        {
            tick->setChecked(used);
            first->setNumber(range.first);
            last->setNumber(range.last);
            value->setNumber(range.value);
            for (QWidget* const box : {first, last, value})
                box->setEnabled(used);
        }
    };

    void showRanges(const Ranges& shown)
    {
        for (size_t i = 0; i < ranges; ++i)
            rows_[i].set(shown[i].first > 0, shown[i]);
    }

    /// A factor hides them, and they stay.
    Ranges tickedRanges() const
    {
        Ranges ticked;
        for (size_t i = 0; i < ranges && rows_[i].tick->isChecked(); ++i)
            ticked[i] = rows_[i].range();
        return ticked;
    }

    void addRow(int i, const ScaleTask& task)
    {
        Row& row = rows_[size_t(i)];
        row.tick = named(new platform::CheckBox(text::del), "Check1", i);
        row.first = new platform::NumberBox(QString("Text3(%1)").arg(i), Kind::whole, lastOfAll);
        row.last = new platform::NumberBox(QString("Text4(%1)").arg(i), Kind::whole, lastOfAll);
        row.value = new platform::NumberBox(
            QString("Text5(%1)").arg(i), task.euros ? Kind::money : Kind::decimal, task.mostValue);
        row.cells = {row.tick, row.first, new platform::Label(text::al), row.last, row.value,
            new QLabel(task.euros ? text::euros : text::punts)};
        for (int column = 0; QWidget* const cell : row.cells)
            grid()->addWidget(cell, i, column++);
        row.set(false, {});
        on(row.tick, &QCheckBox::clicked, this, [this, i](bool ticked) { ticked ? begin(i) : endFrom(i); });
    }

    void begin(int row)
    {
        const int first = sheetBefore(row).scale.nextFirst(size_t(row));
        const Scale::Range& before = unticked_[size_t(row)];
        rows_[size_t(row)].set(first > 0, before.first == first ? before : Scale::Range{first, 0, 0});
        rows_[size_t(row)].last->setLimits(0, lastOfAll);
        if (first > 0)
            rows_[size_t(row)].last->setFocus();
        else
            Q_EMIT refused(text::rangeNeedsTheOneBefore);
    }

    /// With this row not yet ticked.
    ScaleSheet sheetBefore(int row)
    {
        rows_[size_t(row)].tick->setChecked(false);
        return sheet_();
    }

    void endFrom(int row)
    {
        for (size_t i = size_t(row); i < ranges; ++i) {
            if (rows_[i].first->whole() > 0)
                unticked_[i] = rows_[i].range();
            rows_[i].set(false, {});
        }
    }

    void showAlternative()
    {
        for (const Row& row : rows_)
            for (QWidget* const cell : row.cells)
                cell->setVisible(!useFactor_->isChecked());
        raised_->setVisible(useFactor_->isChecked());
        factor_->setEnabled(useFactor_->isChecked());
    }

    std::function<ScaleSheet()> sheet_;
    bool mustEnd_;
    std::array<Row, ranges> rows_;
    Ranges unticked_; ///< as they were last, for whoever ticks them again
    int places_ = 0; ///< behind which the ranges begin
    std::map<int, Ranges> former_; ///< those that stood behind so many places; none for others
    QCheckBox* useFactor_;
    platform::NumberBox* factor_;
    QPlainTextEdit* raised_;
};

}

ScalePart* rangePart(const ScaleTask& task, std::function<ScaleSheet()> sheet)
{
    return new RangePart(task, std::move(sheet));
}

}
