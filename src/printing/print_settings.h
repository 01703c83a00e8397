#pragma once
#include "common/office/installation.h"

namespace printing {

/// The pictures at the top and at the foot of a page lie in one folder under fixed names:
/// three of each, any of which an official may replace by the race's own.
enum class PagePlace { header, footer };
inline constexpr int pagePictures = 3; ///< kinds 1 to 3
inline constexpr int noPicture = 4;

QString pagePictureFolder(const common::Folders& folders);
/// The file of a kind; empty without a picture.
QString pagePicture(const common::Folders& folders, PagePlace place, int kind);

/// The file that a print goes into where there is no printer, named by its title.
QString pdfNamed(const common::Folders& folders, const QString& title);

enum class PrintForm {
    numbered, ///< a page takes a line more than the settings say
    plain, ///< for reports that fill the sheet: a line less
};

/// How a report looks on paper, as its caller proposes it.
struct Preset {
    double fontSize = 10; ///< points
    int linesPerPage = 0; ///< 0: as in the last print
    double leftMargin = 0; ///< millimetres; it widens both margins of a narrow report
    bool official = false; ///< a race's official report: the third pictures, and nothing is remembered
    PrintForm form = PrintForm::numbered;
};

/// All that the operator chooses before a print.
struct PrintSettings {
    double fontSize = 10;
    int linesPerPage = 65;
    bool landscape = false;
    int header = 1;
    int footer = noPicture;
    bool bold = false;
    int copies = 1;

    bool operator==(const PrintSettings&) const = default;
};

/// From what the last print left behind to the settings of the next one.
class PrintOptions {
public:
    PrintOptions(const common::Folders& folders, const Preset& preset);

    PrintSettings settings;

    /// A footer picture takes the place of two lines.
    void chooseFooter(int kind);
    /// For the next print; the official report leaves those of ordinary prints alone.
    void remember() const;

private:
    common::Folders folders_;
    bool official_;
    int linesWithoutFooter_;
};

}
