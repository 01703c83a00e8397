#include "platform/files/files.h"
#include "support/reading/expected_files.h"
#include "track/meeting/general_classification.h"
#include "track/meeting_fixture.h"
#include "track/reports/entry_lists.h"
#include "track/reports/result_lists.h"

namespace track {

using MeetingReports = test::OnTheTrack;

TEST_F(MeetingReports, AreThoseOfTheEventsThatHaveRiders)
{
    hold({"Kilometre_1", "Scratch_1", "Madison_1", "Eliminacion_1"});
    run("UPDATE master SET cognom2='' WHERE dorsal=5");
    finish("Kilometre_1", {2, 1});
    run("UPDATE Kilometre_1 SET temps='00:01:0'||id||':250',VictoriesVelo=iif(id=2,'0102','00')");
    finish("Madison_1", {3, 4});
    run("UPDATE Madison_1 SET dorsal=30,puntos=-115,voltes=1,retirat=iif(id=1,'R',''),noms=iif(id=1,'','Güell-Muñoz')");
    finish("Eliminacion_1", {5, 1});
    platform::writeLines(race_->file("Impracta.txt"), {"Sense incidències."});
    const Meeting meeting(race_);
    classificaGrup(meeting, groups()[0], {});
    const Standings ranked = classificaReunio(*race_, groups()[0], {});

    test::Files files;
    for (const Report& report : {allEntryLists(meeting, Layout::normal), allEntryLists(meeting, Layout::uci),
             allEventResults(meeting, Layout::normal), eventResults(meeting, Layout::uci), meetingReport(meeting),
             generalResults(*race_, groups()[0], ranked, {}, Layout::normal),
             generalResults(*race_, groups()[0], ranked, "SUB23", Layout::uci)}) {
        report.write(installation().folders());
        files[report.listing.file]
            = platform::readLines(printing::pathOf(report.listing, installation().folders())).value();
    }
    test::expectFiles("track/reports/expected", files);

    race_->changeRecord([&](common::RegistreCursa& record) {
        record.carpetaIdiomaImpresio = installation().folders().castella + u'\\';
    });
    const printing::Listing inSpanish = eventResults(meeting, Layout::normal).listing;
    EXPECT_TRUE(inSpanish.name.startsWith("Clasificación "));
    EXPECT_EQ(inSpanish.lines.value(3).simplified(), "Clas Dor Apellido / nombre Categ Publicidad Tiempo");
}

TEST_F(MeetingReports, TheListOfAScratchHasLapsWhereSomebodyWasLapped)
{
    hold({"Scratch_1"});
    finish("Scratch_1", {2, 1});
    run("UPDATE Scratch_1 SET temps='00:10:00'");
    const Meeting meeting(race_);
    const auto ends = [&](const QString& from) {
        QStringList found;
        for (const QString& line : eventResults(meeting, Layout::normal).listing.lines)
            if (line.contains(from))
                found.append(line.mid(line.indexOf(from) + from.size()));
        return found;
    };
    EXPECT_EQ(ends("Publicitat"), QStringList("            Temps "));
    run("UPDATE Scratch_1 SET voltes=1 WHERE dorsal=2");
    EXPECT_EQ(ends("Publicitat"), QStringList("            Vts Temps "));
    EXPECT_EQ(ends("Taller "), QStringList({"Vallverd        0  00:10:00", "Riudecols       1  00:10:00"}));
}

}
