#pragma once
#include <QAbstractTableModel>
#include <QColor>
#include <QTableView>

#include <functional>
#include <vector>

namespace platform {

/// One column of a grid: what stands above it and what it shows of a row.
template <class Entry>
struct Column {
    QString title;
    int width = 10; ///< in figures of the grid's font; 0 takes what is left, -20 at least 20
    Qt::Alignment side = Qt::AlignLeft; ///< figures right, words left
    std::function<QString(const Entry&)> text;
};

/// Rows already read, shown by a table of columns.
class GridRows : public QAbstractTableModel {
public:
    struct Heading {
        QString title;
        int width;
        Qt::Alignment side;
    };
    virtual const std::vector<Heading>& headings() const = 0;

    int columnCount(const QModelIndex& = {}) const override { return int(headings().size()); }
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
};

template <class Entry>
class Rows : public GridRows {
public:
    using Tint = std::function<QColor(const Entry&)>;

    explicit Rows(std::vector<Column<Entry>> columns) { setColumns(std::move(columns)); }

    void setColumns(std::vector<Column<Entry>> columns)
    {
        beginResetModel();
        columns_ = std::move(columns);
        headings_.clear();
        for (const auto& column : columns_)
            headings_.push_back({column.title, column.width, column.side});
        endResetModel();
    }

    /// Replaces all rows; the grid keeps its current row and place.
    void show(std::vector<Entry> entries)
    {
        const int before = int(entries_.size());
        const int after = int(entries.size());
        // Without a reset the view keeps where it was, and only what is seen is drawn again.
        if (after > before) {
            beginInsertRows({}, before, after - 1);
            entries_ = std::move(entries);
            endInsertRows();
        } else if (after < before) {
            beginRemoveRows({}, after, before - 1);
            entries_ = std::move(entries);
            endRemoveRows();
        } else {
            entries_ = std::move(entries);
        }
        if (after > 0)
            Q_EMIT dataChanged(index(0, 0), index(after - 1, columnCount() - 1));
    }

    const std::vector<Entry>& entries() const { return entries_; }
    /// The entry in this row, if there is one.
    const Entry* at(int row) const { return row >= 0 && row < int(entries_.size()) ? &entries_[size_t(row)] : nullptr; }

    /// Colours a row by what it means; an invalid colour leaves it as it is.
    void setTint(Tint ink, Tint ground = {})
    {
        ink_ = std::move(ink);
        ground_ = std::move(ground);
    }

    const std::vector<Heading>& headings() const override { return headings_; }
    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(entries_.size()); }

    QVariant data(const QModelIndex& cell, int role) const override
    {
        const Entry& entry = entries_[size_t(cell.row())];
        const auto& column = columns_[size_t(cell.column())];
        switch (role) {
        case Qt::DisplayRole:
            return column.text(entry);
        case Qt::TextAlignmentRole:
            return int(column.side | Qt::AlignVCenter);
        case Qt::ForegroundRole:
            return tinted(ink_, entry);
        case Qt::BackgroundRole:
            return tinted(ground_, entry);
        default:
            return {};
        }
    }

private:
    static QVariant tinted(const Tint& tint, const Entry& entry)
    {
        const QColor colour = tint ? tint(entry) : QColor();
        return colour.isValid() ? QVariant(colour) : QVariant();
    }

    std::vector<Column<Entry>> columns_;
    std::vector<Heading> headings_;
    std::vector<Entry> entries_;
    Tint ink_;
    Tint ground_;
};

/// The one grid of all windows: whole rows, fixed heights, quick with thousands of them.
class Grid : public QTableView {
    Q_OBJECT

public:
    explicit Grid(const QString& name);

    void setRows(GridRows* rows);
    int currentRow() const { return currentIndex().row(); }
    /// It becomes the current row and the only selected one.
    void goTo(int row);
    /// From the top, without doubles.
    std::vector<int> selectedRows() const;

Q_SIGNALS:
    void currentRowChanged(int row);
    /// By double click or Enter.
    void chosen(int row);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void layOutColumns();

    GridRows* rows_ = nullptr;
};

}
