#include "tools/spreadsheet/workbook_modes.h"

#include "platform/failure.h"
#include "tools/texts.h"

namespace tools {

namespace {

using Head = WorkbookMode::Head;
using Saving = WorkbookMode::Saving;

constexpr unsigned lightGrey = 0xD9D9D9, grey = 0xBFBFBF, silver = 0xC0C0C0;
constexpr auto all = "A:ZZ";

constexpr WorkbookMode llibreVoltes{
    .keyword = "Voltes",
    .sheet = "Datos",
    .head = Head::laps,
    .headings = "Dorsal,Nombre,Licencia,Publicidad,Categoria,Vueltas,Clas,Clas Cat,Tiempo,Diferencia",
    .look = {.bold = true, .fill = lightGrey},
    .texts = "B:E",
    .centred = "A E:ZZ",
    .saving = Saving::unasked,
};

constexpr WorkbookMode llibreInscripcion{
    .keyword = "Inscripcion",
    .head = Head::none,
    .splitsAtTabs = true,
    .texts = all,
    .saving = Saving::unasked,
};

constexpr WorkbookMode llibreInscripcion1{
    .keyword = "Inscripcion1",
    .look = {.fill = silver},
    .texts = all,
};

constexpr WorkbookMode llibreInscripcion2{
    .keyword = "Inscripcion_2",
    .look = {.fill = grey, .filledColumns = 33},
    .splitsAtTabs = true,
    .texts = "A:V AA AK:AL",
};

constexpr WorkbookMode llibreInscripcion3{
    .keyword = "Inscripcion_3",
    .look = {.bold = true, .fill = lightGrey},
    .kept = "D:J L O V AC:AE AJ:ZZ",
    .texts = "G:H O:P",
    .centred = "A E:H J:P",
};

/// In a challenge's file licence, identity number and UCI code stand one column further right.
constexpr WorkbookMode llibreClasificacion{
    .keyword = "Clasificacion",
    .look = {.fill = lightGrey, .filledColumns = 22},
    .texts = "H J:M R",
    .centred = "A:D H:I Q:V",
    .left = "J:L",
};

constexpr WorkbookMode llibreClasificacion1{
    .keyword = "Clasificacion1",
    .look = {.fill = lightGrey},
    .splitsAtTabs = true,
    .texts = "E G:H K",
    .centred = "A:B E:F J:L",
    .left = "M",
};

constexpr WorkbookMode llibreCRI{
    .keyword = "CRI",
    .head = Head::none,
    .splitsAtTabs = true,
    .texts = all,
    .saving = Saving::unasked,
};

constexpr WorkbookMode llibreExcelTORV{
    .keyword = "EXCEL_TORV",
    .head = Head::own,
    .headings = "DORSAL,LICENCIA,NOMBRE,APELLIDOS,FECHANAC,CATEGORIA,FEDERADO,CLUB/EQUIPO,NACIONALIDAD,SEXO,"
                "LOCALIDAD,PROVINCIA,CATPRUEBA,SELECCION",
    .look = {.centred = true, .fill = lightGrey},
    .texts = "B",
    .saving = Saving::askedWithCopy,
};

constexpr WorkbookMode llibreExcelClasTORV{
    .keyword = "EXCELClas_TORV",
    .head = Head::own,
    .headings = "DORSAL,POSICION,VUELTAS,TIEMPO,CATPRUEBA,CLASIFICACION,PUBLICADO,TIPO,GENERAL",
    .look = {.fill = lightGrey},
    .durations = "D",
    .centred = "A:E",
    .saving = Saving::askedWithCopy,
};

constexpr WorkbookMode llibreExcelColombia{
    .keyword = "EXCEL_Colombia",
    .texts = "K P S:AL BG:BU",
    .saving = Saving::unasked,
    .fixedName = "Inscripciones_Colombiana.xlsx",
};

constexpr WorkbookMode llibreExcelUCI{
    .keyword = "EXCEL_UCI",
    .head = Head::own,
    .headings = "Orden,Dorsal,UCI-ID,Cognom,Nom,Categoria,Pais,Equip,Sexe,Lloc-UCI,Punts-UCI,Lloc-UCI-M,Punts-UCI-M,"
                "Punts-TORV,Punts-CC,Dif-Sortida",
    .texts = "C",
    .centred = "A:B F:G I:P",
    .prominent = "B",
};

constexpr WorkbookMode llibreExcelUCI2{
    .keyword = "EXCEL_UCI-2",
    .sheet = "StartList",
    .head = Head::own,
    .headings = "Start Order,BIB,UCI ID,Last Name,First Name,Country,Team,Gender",
    .look = {.bold = true, .fill = lightGrey},
    .kept = "A:H",
    .texts = "C",
};

constexpr WorkbookMode llibreExcelClasOrdenUCI{
    .keyword = "EXCELClas_Orden_UCI",
    .head = Head::own,
    .headings = "Clas,Dorsal,UCI-ID,Apellidos,Nombre,Nacion,Categoria,Equipo,Tiempo",
    .texts = "C",
    .prominent = "B",
};

constexpr WorkbookMode llibreExcelClasFormatUCI{
    .keyword = "EXCELClas_Format_UCI",
    .sheet = "Results",
    .head = Head::own,
    .headings = "Rank,BIB,UCI ID,Last Name,First Name,Country,Team,Gender,Phase,Heat,Result,IRM,Sort Order",
    .look = {.bold = true, .fill = lightGrey},
    .kept = "A:M",
    .texts = "C K",
    .centred = "F H:I K M",
};

constexpr WorkbookMode llibreExcelOrdre{
    .keyword = "EXCELOrdre",
    .head = Head::none,
    .splitsAtTabs = true,
    .texts = all,
    .saving = Saving::askedAsText,
};

constexpr std::array modes = {&llibreVoltes, &llibreInscripcion, &llibreInscripcion1, &llibreInscripcion2,
    &llibreInscripcion3, &llibreClasificacion, &llibreClasificacion1, &llibreCRI, &llibreExcelTORV,
    &llibreExcelClasTORV, &llibreExcelColombia, &llibreExcelUCI, &llibreExcelUCI2, &llibreExcelClasOrdenUCI,
    &llibreExcelClasFormatUCI, &llibreExcelOrdre};

}

const WorkbookMode& despatxarMode(const QString& keyword)
{
    for (const WorkbookMode* mode : modes)
        if (keyword == QLatin1String(mode->keyword))
            return *mode;
    throw platform::Failure(text::unknownWorkbookMode.with(keyword));
}

}
