#include "screens/display/provisional_report.h"
#include "support/office.h"

namespace screens {

using ProvisionalReport = test::Office;

TEST_F(ProvisionalReport, HasItsTitleInTheLanguageOfThePaper)
{
    const auto race = this->race(1);
    race->changeRecord([this](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    ShownRace shown;
    shown.record = race->record();
    shown.kind = race->kind();
    const auto listing = provisionalReport(installation(), race->folder(), shown, ridersOf(*race), {}, false);
    EXPECT_EQ(listing.lines.filter("de la carrera (PROVISIONAL)").size(), 1) << listing.lines.join(u'\n').toStdString();
    EXPECT_EQ(listing.name, "Clasificación General de la carrera (PROVISIONAL)");
}

}
