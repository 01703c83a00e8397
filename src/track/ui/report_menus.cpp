#include "track/ui/report_menus.h"

#include "common/ui/small_programs.h"
#include "printing/texts.h"
#include "printing/ui/send_listing.h"
#include "setup/texts.h"
#include "setup/ui/office/form_cabezal.h"
#include "timetrial/texts.h"

namespace track {

using platform::Command;
using platform::indexed;
using printing::Output;

std::vector<Command> reportMenus(
    platform::Window& window, const common::Folders& folders, const std::vector<ReportEntry>& entries)
{
    const struct {
        Output output;
        QString name;
    } ways[] = {{Output::print, "subimp"}, {Output::edit, "subedit"}, {Output::document, "subW"}};

    std::vector<Command> menus;
    for (const auto& way : ways) {
        std::vector<Command> commands;
        for (const ReportEntry& entry : entries) {
            const Command command(indexed(way.name + u'1', int(commands.size())), entry.caption(way.output),
                [&window, &folders, output = way.output, make = entry.make, mayGoOut = entry.mayGoOut] {
                    if (mayGoOut && !mayGoOut())
                        return;
                    const Report report = make();
                    report.write(folders);
                    printing::sendListing(&window, output, report.listing);
                });
            commands.push_back(entry.isShown ? command.shownWhen(entry.isShown) : command);
        }
        menus.push_back(Command::menu(way.name, printing::captionOf(way.output), commands));
    }
    return menus;
}

std::vector<Command> officeTools(platform::Window& window, const common::Installation& installation, int first)
{
    return {
        Command("Command17", text::headerAndFooter,
            [&] { platform::Window::open(new setup::FormCabezal(installation, &window)); }),
        Command(indexed("Command2", first), text::timeCalculatorEntry,
            common::starter(common::SmallProgram::timeCalculator)),
        common::pocketCalculator(indexed("Command2", first + 1), text::pocketCalculator),
    };
}

}
