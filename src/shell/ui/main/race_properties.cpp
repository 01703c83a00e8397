#include "shell/ui/main/race_properties.h"

#include "challenge/texts.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "printing/race/lot_informes.h"
#include "printing/ui/form_rich_text.h"
#include "results/ui/diploma/diploma_window.h"
#include "shell/series.h"
#include "shell/texts.h"

namespace shell {

using printing::FormRichText;

namespace {

FormRichText* reportOn(MainDesk& desk, const QString& path, const QString& subject, const platform::Text& whenMissing)
{
    auto* window = new FormRichText(desk.installation().folders(),
        {.path = path, .title = text::dadesDeLaCursa1937, .about = subject, .savedAs = subject}, &desk.frame());
    window->setObjectName("FormInforme");
    if (!platform::exists(path))
        window->report(whenMissing);
    return window;
}

}

void showRaceProperties(MainDesk& desk)
{
    const common::Folders& folders = desk.installation().folders();
    printing::ClassifiedRace race;
    race.folder = desk.race()->folder();
    FormRichText* window = reportOn(desk, printing::fileOf(printing::Report::dadesCursa, race, folders).path,
        desk.race()->record().titolCursa, text::notClassifiedYet);
    const QString officials = desk.race()->file(files::officialsOfRace);
    if (platform::exists(officials))
        window->addButton("Image1", text::officialsOfRace, platform::Window::Role::aside, [=] {
            platform::Window::open(
                new FormRichText(folders, {.path = officials, .title = text::officialsOfRace, .size = 10}, window));
        });
    // Nobody is chosen here: it designs the sheet, and prints its picture in advance.
    window->addButton("diploma", text::imprimirDiploma2169, platform::Window::Role::aside,
        [&desk, window] { platform::Window::open(new results::Diploma(*desk.race(), {}, window)); });
    platform::Window::open(window);
}

void showSeriesProperties(MainDesk& desk)
{
    platform::Window::open(reportOn(desk, platform::joined(desk.place().folder, files::seriesSummary),
        nameOfSeries(platform::nameOf(desk.place().folder)), text::notRecalculatedYet));
}

}
