#pragma once
#include "common/office/installation.h"
#include "common/race/race_kind.h"

#include <QStringList>

namespace printing {

/// How a report looks in the word processor.
struct DocumentFormat {
    double size = 0; ///< points
    double leftMargin = 45; ///< points
    double rightMargin = 15;
    int columns = 1;
    bool bold = true;
    int pictures = 1; ///< kind of the page header and footer
};

/// The formats that reports name. A report that widens with its races takes smaller and smaller type.
namespace formats {
inline constexpr DocumentFormat Formateix{10};
inline constexpr DocumentFormat Formateix1{9};
inline constexpr DocumentFormat Formateix2{8};
inline constexpr DocumentFormat Formateix1_9{9};
inline constexpr DocumentFormat Formateix1_8{8};
inline constexpr DocumentFormat Formateix1_7{7};
inline constexpr DocumentFormat Formateix1_6{6};
inline constexpr DocumentFormat Formateix1_5{5};
inline constexpr DocumentFormat Formateix1_4{4};
inline constexpr DocumentFormat Formateix1_max{3};
inline constexpr DocumentFormat FormateixActa{.size = 7.5, .pictures = 3};
inline constexpr DocumentFormat FormateixActa2{6.5};
inline constexpr DocumentFormat FormateixInsComp{9};
inline constexpr DocumentFormat FormateixInsDos{.size = 9, .leftMargin = 25, .columns = 2};
inline constexpr DocumentFormat trescolumnesEquips{.size = 7.5, .leftMargin = 25, .columns = 3, .bold = false};
DocumentFormat ClasComp(common::RaceCategory category);
}

/// Makes a document of a report, beside it, and gives its path. One that somebody has worked on
/// since is left alone: the new one gets a number.
QString makeReportDocument(const common::Folders& folders, const QString& report, const DocumentFormat& format);

}
