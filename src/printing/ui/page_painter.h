#pragma once
#include "printing/pages.h"

#include <QImage>
#include <QWidget>

#include <functional>

class QPagedPaintDevice;

namespace printing {

/// None without a path.
QImage pictureAt(const QString& path);

/// Paints pages as they were laid out, with their pictures: on paper, in a PDF or on screen.
class PagePainter {
public:
    PagePainter(const common::Folders& folders, const PrintSettings& settings);

    void paint(QPainter& painter, const Page& page) const;
    /// All pages as one document. `window` shows how far a long one is; a Failure when the operator stops it there.
    void paint(QPagedPaintDevice& device, const std::vector<Page>& pages, QWidget* window = nullptr) const;

private:
    bool bold_;
    bool landscape_;
    QImage header_;
    QImage footer_;
};

/// A page on screen, as large as there is room.
class PagePreview : public QWidget {
    Q_OBJECT

public:
    explicit PagePreview(const QString& name);

    void showPage(const PagePainter& painter, const Page& page, bool landscape);
    /// Anything else that is painted as on paper, from the corner of the sheet.
    void showSheet(bool landscape, std::function<void(QPainter&)> paint);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    std::function<void(QPainter&)> paint_;
    QSizeF sheet_;
};

}
