#pragma once
#include <QAbstractTableModel>
#include <QColor>
#include <QPointer>
#include <QTableView>

#include <functional>
#include <optional>
#include <vector>

namespace platform {

class EntryBox;

/// How a row or a cell stands out. An invalid colour leaves that of the grid.
struct CellLook {
    QColor ink = {};
    QColor ground = {};
    bool bold = false;
};

/// What colours mean in every list.
namespace looks {
inline const CellLook attention{QColor(0x5C3D00), QColor(0xFFE7A8)}; ///< amber: it wants the operator
inline const CellLook done{{}, QColor(0xE0EEDC)}; ///< green: it has its time
inline const CellLook out{QColor(0x8C1D18)}; ///< withdrawn, outside the limit
}

/// The type of a column: place and time are `bold`, side columns `small` (10 pt in a grid with the role "large").
enum class Emphasis { plain, bold, small };

/// Lets the operator change a cell in its place: a double click or F2 begins, Enter stores, Esc drops.
template <class Entry>
struct CellEditor {
    std::function<EntryBox*()> box{}; ///< a new one, of the kind that the cell takes
    /// Gets the entry as it was when the editing began, whatever the rows did since. It stores and shows the
    /// rows anew, or throws a Failure: that is said at the box, which stays open.
    std::function<void(const Entry&, const QString& typed)> store{};
    std::function<bool(const Entry&)> isOn{}; ///< for every row when empty
};

/// One column of a grid: what stands above it and what it shows of a row.
template <class Entry>
struct Column {
    QString title;
    int width = 10; ///< in figures of the column's font; 0 takes what is left, -20 at least 20
    Qt::Alignment side = Qt::AlignLeft; ///< figures right, words left
    std::function<QString(const Entry&)> text;
    Emphasis emphasis = Emphasis::plain;
    std::function<CellLook(const Entry&)> look{}; ///< of one cell, over that of its row
    CellEditor<Entry> editor{};
    QString tip{}; ///< explains a short title
};

template <class Entry>
Column<Entry> explained(const QString& tip, Column<Entry> column)
{
    column.tip = tip.trimmed();
    return column;
}

template <class Entry>
Column<Entry> bold(Column<Entry> column)
{
    column.emphasis = Emphasis::bold;
    return column;
}

/// Rows already read, shown by a table of columns.
class GridRows : public QAbstractTableModel {
public:
    struct Heading {
        QString title;
        int width;
        Qt::Alignment side;
        Emphasis emphasis = Emphasis::plain;
        QString tip = {};
    };
    virtual const std::vector<Heading>& headings() const = 0;

    struct Editing {
        EntryBox* box;
        std::function<void(const QString&)> store;
    };
    /// Nothing for a cell that cannot be changed.
    virtual std::optional<Editing> beginEditing(const QModelIndex& cell) const = 0;

    int columnCount(const QModelIndex& parent = {}) const override
    {
        return parent.isValid() ? 0 : int(headings().size());
    }
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

protected:
    /// The font or a colour of a cell, as `data` gives them.
    static QVariant styleOf(int role, Emphasis emphasis, const CellLook& row, const CellLook& cell);
};

template <class Entry>
class Rows : public GridRows {
public:
    explicit Rows(std::vector<Column<Entry>> columns) { setColumns(std::move(columns)); }

    void setColumns(std::vector<Column<Entry>> columns)
    {
        beginResetModel();
        columns_ = std::move(columns);
        headings_.clear();
        for (const auto& column : columns_)
            headings_.push_back({column.title, column.width, column.side, column.emphasis, column.tip});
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
        if (after > 0 && !columns_.empty())
            Q_EMIT dataChanged(index(0, 0), index(after - 1, columnCount() - 1));
    }

    /// Rows of another list, such as those of the next lap: nothing in the grid is current or being edited any more.
    void showOther(std::vector<Entry> entries)
    {
        beginResetModel();
        entries_ = std::move(entries);
        endResetModel();
    }

    const std::vector<Entry>& entries() const { return entries_; }
    /// The entry in this row, if there is one.
    const Entry* at(int row) const { return row >= 0 && row < int(entries_.size()) ? &entries_[size_t(row)] : nullptr; }

    /// Colours a row by what it means.
    void setLook(std::function<CellLook(const Entry&)> look) { look_ = std::move(look); }

    const std::vector<Heading>& headings() const override { return headings_; }
    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(entries_.size()); }

    QVariant data(const QModelIndex& cell, int role) const override
    {
        const Entry* entry = at(cell.row());
        if (!entry || cell.column() >= columnCount())
            return {};
        const auto& column = columns_[size_t(cell.column())];
        switch (role) {
        case Qt::DisplayRole:
            return column.text(*entry);
        case Qt::TextAlignmentRole:
            return int(column.side | Qt::AlignVCenter);
        case Qt::FontRole:
        case Qt::ForegroundRole:
        case Qt::BackgroundRole:
            return styleOf(role, column.emphasis, look_ ? look_(*entry) : CellLook(),
                column.look ? column.look(*entry) : CellLook());
        default:
            return {};
        }
    }

    std::optional<Editing> beginEditing(const QModelIndex& cell) const override
    {
        const Entry* entry = at(cell.row());
        if (!entry || cell.column() >= columnCount())
            return {};
        const CellEditor<Entry>& editor = columns_[size_t(cell.column())].editor;
        if (!editor.store || (editor.isOn && !editor.isOn(*entry)))
            return {};
        return Editing{editor.box(), [store = editor.store, was = *entry](const QString& typed) { store(was, typed); }};
    }

private:
    std::vector<Column<Entry>> columns_;
    std::vector<Heading> headings_;
    std::vector<Entry> entries_;
    std::function<CellLook(const Entry&)> look_;
};

/// The one grid of all windows: whole rows, fixed heights, quick with thousands of them. The main list of
/// a window has the role "large": 12 pt.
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

    /// Opens the column's editor in this cell; false when it has none for it.
    bool editCell(int row, int column);
    bool isEditing() const { return !editor_.isNull(); }
    /// As Enter in the editor does. False when the entry was refused: then the editor stays.
    bool storeEdited();

Q_SIGNALS:
    void currentRowChanged(int row);
    /// By Enter, or by a double click on a cell without an editor.
    void chosen(int row);
    /// Stored or dropped. The grid has the focus again, unless the operator has put it elsewhere.
    void editingEnded();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void layOutColumns();
    void endEditing();

    GridRows* rows_ = nullptr;
    QPointer<QWidget> editor_;
    std::function<void()> store_;
};

}
