#pragma once
#include "printing/pages.h"

#include <QImage>
#include <QWidget>

class QPagedPaintDevice;

namespace printing {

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

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    std::optional<PagePainter> painter_;
    Page page_;
    QSizeF sheet_;
};

}
