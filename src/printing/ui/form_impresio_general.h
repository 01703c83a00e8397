#pragma once
#include "platform/ui/operator/paper.h"
#include "platform/ui/windows/window.h"
#include "printing/listing.h"
#include "printing/pages.h"

class QButtonGroup;
class QComboBox;

namespace printing {

class CopiesBox;
class PagePreview;

/// The options of a print, beside its first page as it will come out.
class FormImpresioGeneral : public platform::Window {
public:
    /// `mayPrint` is asked before each print.
    FormImpresioGeneral(
        const common::Folders& folders, Listing listing, QWidget* opener, std::function<bool(QWidget*)> mayPrint = {});

private:
    void addPrinter(QBoxLayout* into);
    void addPage(QBoxLayout* into);
    void addPictures(QBoxLayout* into);

    void choosePrinter();
    /// Shows the picture that the chosen place has.
    void showPicture();
    void choosePicture(int kind);
    /// What was typed and chosen, as far as it is in order; else says what is not.
    bool takeEntries();
    std::vector<Page> pages() const;
    void showPage();
    void print();

    const common::Folders folders_;
    const Listing listing_;
    const std::function<bool(QWidget*)> mayPrint_;
    PrintOptions options_;
    platform::Paper paper_;

    QLabel* printer_;
    QComboBox* size_;
    QComboBox* lines_;
    CopiesBox* copies_;
    QButtonGroup* orientation_;
    QButtonGroup* style_;
    QButtonGroup* place_;
    QButtonGroup* picture_;
    PagePreview* preview_;
};

}
