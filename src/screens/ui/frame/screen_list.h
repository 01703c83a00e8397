#pragma once
#include "screens/table.h"
#include "screens/ui/frame/type.h"

#include <QWidget>

namespace screens {

/// A classification on the stage: heading, column titles and as many whole rows as there is room for, without a grid
/// or scroll bar. What does not fit stands on further pages.
class ScreenList : public QWidget {
    Q_OBJECT
public:
    explicit ScreenList(const QString& name, const Colours& colours = colours::navy);

    void setColours(const Colours& colours);
    /// 1 for lists side by side; larger where one has the width of the stage.
    void setTypeSize(double size);
    /// As high as so many rows, in place of the height that is left.
    void setRows(int rows);
    /// Keeps its columns in line with those of a list above or below, as long as both have the same; null for none.
    void standInLineWith(ScreenList* other);
    /// `note` stands at the right: "Classificats: 61".
    void setHeading(const QString& heading, const QString& note = {});
    QString heading() const { return heading_; }
    /// The page stays, as long as the list still has it.
    void setTable(ScreenTable table);
    const ScreenTable& table() const { return table_; }

    int rowsPerPage() const;
    int pages() const;
    int page() const { return page_; }
    void showPage(int page);
    /// Goes on to the next page; false when it has begun again at the first.
    bool turnPage();
    /// The page with this row.
    void showRow(int row) { showPage(row / rowsPerPage()); }
    /// The last rows, on a full page.
    void showEnd();

    /// What can be read now, a text for each row with its cells between single blanks.
    QStringList shown() const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    struct Place {
        double left = 0;
        double width = 0; ///< 0 for a column that is left out
    };

    double scale() const;
    int firstRow() const;
    double headHeight() const;
    std::vector<double> neededWidths(double scale) const;
    void arrange(double scale);
    void paintHead(QPainter& painter, double scale) const;
    void paintRow(
        QPainter& painter, const ScreenRow& row, const Colours& colours, const QRectF& place, double scale) const;

    Colours colours_;
    double typeSize_ = 1;
    int fixedRows_ = 0;
    QString heading_;
    QString note_;
    ScreenTable table_;
    int page_ = 0;
    bool showsEnd_ = false;
    ScreenList* inLine_ = nullptr;
    std::vector<Place> places_; ///< of the columns; empty until the next painting
};

}
