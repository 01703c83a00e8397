#include "riders/listings/master_dates.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "printing/official/acta.h"
#include "support/office.h"

namespace riders {

class MasterDatesTest : public test::Office { };

TEST_F(MasterDatesTest, TheRegistrationTellsOfItsMasters)
{
    const auto race = this->race(2);
    {
        platform::Database masters(installation().folders().masters + u'\\' + files::mastersDatabase);
        platform::Transaction transaction(masters);
        transaction.run("UPDATE comprobacion SET fechaCargaTORV='02/05/2026'");
        transaction.commit();
    }
    printing::Acta acta;
    acta.officials[0] = {"Núria,Serra  Pla", "12345678Z"};
    acta.officials[1] = {"Pau,Vidal", ""};
    acta.write(race->folder());
    dadesActaMasters(*race);
    const QStringList lines = *platform::readLines(race->file("DatosM.txt"));
    EXPECT_EQ(lines.size(), 21);
    EXPECT_EQ(lines[7], "La carga del Master de la TORV s'ha realitzat en data : 02/05/2026");
    EXPECT_EQ(lines.mid(14, 4), QStringList({QString(28, u'-'), "Núria,Serra  Pla", "Pau,Vidal", ""}));
}

}
