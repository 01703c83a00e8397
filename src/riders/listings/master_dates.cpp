#include "riders/listings/master_dates.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "printing/official/acta.h"
#include "riders/texts.h"

#include <QSysInfo>

namespace riders {

namespace {

struct MasterDate {
    const char* column;
    platform::Text caption;
};

constexpr MasterDate dates[] = {
    {"fechaCarga", text::cargaMasterComprimitShaRealizatData},
    {"fechaCargaTORV", text::cargaMasterTorvShaRealitzatData},
    {"fechaCargaTarvenca", text::cargaMasterTarvencaShaRealitzatData},
    {"fechaActualizacionTORV", text::actualizacioMasterTorvShaRealitzatData},
    {"fecfaActualizacionTarvenca", text::actualizacionMasterTarvencaShaRealitzat},
};

QStringList readDates(const common::Folders& folders)
{
    const platform::Database masters(
        platform::joined(folders.masters, files::mastersDatabase), platform::Database::Mode::readOnly);
    return masters
        .readOne("SELECT * FROM comprobacion", {},
            [](const platform::Row& row) {
                QStringList lines;
                for (const MasterDate& date : dates)
                    lines.append(date.caption + " : " + row.text(date.column));
                return lines;
            })
        .value_or(QStringList());
}

}

void dadesActaMasters(const common::Race& race)
{
    constexpr int longestName = 33;
    QStringList lines = {text::dataShanManipulatMasters, "", "",
        text::nomOrdinadorShaFetCursa + "  " + QSysInfo::machineHostName().left(longestName), "", ""};
    lines << readDates(race.installation().folders()) << ""
          << "" << text::equipArbitralDeLaProba << QString(28, u'-');
    for (const printing::Official& official : printing::Acta::read(race.folder()).officials)
        if (!official.name.isEmpty())
            lines << official.name;
    lines << ""
          << "" << text::relacionaDataShanCarregatMasters << text::sempreNoSentriApartatInscripcions;
    platform::writeLines(race.file(files::officialsOfRace), lines);
}

}
