// What stands where in the window, and its menus.
#include "common/texts.h"
#include "common/ui/form_reglaments.h"
#include "common/ui/frm_about.h"
#include "common/ui/small_programs.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/entry_box.h"
#include "printing/ui/form_rich_text.h"
#include "printing/ui/send_listing.h"
#include "racedata/ranking/marked_classification.h"
#include "results/exports/result_workbooks.h"
#include "results/reports/workbook_lines.h"
#include "results/texts.h"
#include "results/ui/form_classificacions.h"
#include "results/ui/result_grids.h"
#include "riders/texts.h"
#include "setup/ui/office/form_cabezal.h"
#include "tools/texts.h"

#include <QBoxLayout>

namespace results {

using platform::Command;
using platform::indexed;
using platform::on;
using printing::Output;

Command FormClassificacions::fileMenu()
{
    return Command::menu("menuArxiu", text::arxiu,
        {
            reportMenu("menuImpressio", Output::print),
            reportMenu("menuEdicio", Output::edit),
            reportMenu("menuWord", Output::document),
            workbookMenu("menuEXCEL"),
            Command::separator(),
            Command("Command6(4)", text::webPageCommand, [this] { openWebPage(); }).when([this] {
                return shown_.has_value();
            }),
            Command("Command2(15)", text::mailCommand, [this] { mailResults(); })
                .withTip(text::envieCorreuTotsInscritsTinguinAdreca)
                .when([this] { return shown_.has_value(); }),
            Command::separator(),
            Command("sort", text::sortida, [this] { close(); }),
        });
}

Command FormClassificacions::workbookMenu(const QString& name)
{
    const common::Folders& folders = race().installation().folders();
    const auto hasRiders = [this] { return shown_ && !shown_->isOfTeams() && !shown_->riders().empty(); };
    std::vector<Command> entries;
    for (const ResultWorkbook& workbook : resultWorkbooks())
        entries.push_back(Command(workbook.command, workbook.caption, [this, &workbook, &folders] {
            if (mayGoOut(this))
                common::orderWorkbook(this, folders, prepareWorkbook(workbook, *shown_, folders));
        }).when(hasRiders));
    const auto writeTimes = [this, &folders] {
        if (mayGoOut(this))
            report(text::fileWritten.with(platform::realPath(writeTimesFile(*shown_, folders))));
    };
    entries.insert(entries.end() - 1, Command::separator());
    entries.insert(entries.end() - 1,
        Command("submenuEXCE2(0)", text::extreureFitxerCsvDorsalTempsVoltes, writeTimes).when(hasRiders));
    entries.push_back(twoRunWorkbook());
    return Command::menu(name, text::extreureFullExcel, entries);
}

Command FormClassificacions::twoRunWorkbook()
{
    const auto order = [this] {
        if (mayGoOut(this))
            common::orderWorkbook(this, race().installation().folders(), writeTwoRunWorkbook(race(), shown_->riders()));
    };
    return Command("excelMangues", text::twoRunWorkbook, order).shownWhen([this] {
        return shown_ && hasTwoRuns(shown_->riders());
    });
}

Command FormClassificacions::reportMenu(const QString& name, Output output)
{
    const char* row = output == Output::print ? "subimpresionn" : output == Output::edit ? "subedicio" : "subWord";
    std::vector<Command> entries;
    for (const ReportEntry& entry : reportEntries()) {
        const auto offer = [this, &entry] { return shown_ ? offerOf(entry, shown_->race()) : Offer::closed; };
        if (entry.startsGroup)
            entries.push_back(Command::separator());
        entries.push_back(Command(indexed(row, entry.index), entry.caption.caption(), [this, &entry, output] {
            send(entry, output);
        }).when([offer] {
              return offer() == Offer::open;
          }).shownWhen([offer] { return offer() != Offer::hidden; }));
    }
    return Command::menu(name, captionOf(output), entries);
}

Command FormClassificacions::classificationMenu()
{
    const auto view = [this](int index, const QString& caption, ColumnView columns) {
        return Command(indexed("Command2", index), caption, [this, columns] { showColumns(columns); }).when([this] {
            return holds(resultLists().front());
        });
    };
    const auto entrants = [this](int index, const QString& caption, const QString& only) {
        return Command(indexed("Option1", index), caption, [this, only] {
            chooseCompetition(only);
        }).ticked([this, only] {
              return race().record().competicio == only;
          }).shownWhen([this] { return race().record().takesDayLicences(); });
    };
    return Command::menu("menuClassificacio", text::classificacio,
        {
            view(6, text::classificacionsNormals, ColumnView::times),
            view(5, text::classifiacionesAmbPremis, ColumnView::prizes),
            view(7, text::classifiacionsAmbPuntsDeLesChallenges, ColumnView::points).when([this] {
                return !race().record().isStageRace();
            }),
            Command::separator(),
            entrants(0, text::competicioPopulars, ""),
            entrants(1, text::competicio, "C"),
            entrants(2, text::populars, "P"),
            Command::separator(),
            Command("Command2(12)", text::provisionalSpecials, [this] { makeProvisional(); }).when([this] {
                return canBeProvisional();
            }),
            Command::separator(),
            Command("Command2(0)", text::zezavorur, [] { common::start(common::SmallProgram::timeCalculator); }),
            Command("Command17", text::modificarCapsalImpresio,
                [this] { open(new setup::FormCabezal(race().installation(), this)); }),
        });
}

Command FormClassificacions::helpMenu()
{
    const auto showHelp = [this] {
        const common::Installation& installation = race().installation();
        open(new printing::FormRichText(installation.folders(),
            {installation.helpFile("clasificaciones.rtf"), text::ajudaGeneralClassificacions}, this));
    };
    return Command::menu("menuAjuda", text::ajuda,
        {
            {"subayuda(1)", text::ajudaGeneralClassificacions, showHelp},
            {"Command8", text::reglaments, [this] { open(new common::FormReglaments(race().installation(), this)); }},
            Command::separator(),
            {"subayuda(3)", text::aPropositDelProgramaDeTascor, [this] { open(new common::FrmAbout(this)); }},
        });
}

std::vector<Command> FormClassificacions::listTools()
{
    std::vector<Command> tools;
    for (const ResultList& list : resultLists())
        tools.push_back(Command(list.button, list.caption.caption(), [this, &list] { showList(list); })
                            .withTip(list.tip)
                            .when([this] { return shown_.has_value(); })
                            .shownWhen([this, &list] { return !shown_ || holds(list); })
                            .ticked([this, &list] {
                                return shown_ && &shown_->list() == &list
                                    && (list.kind != ResultKind::general || shown_->isWhole());
                            }));
    return tools;
}

QLayout* FormClassificacions::selectionRow()
{
    auto* row = new QHBoxLayout;
    row->setSpacing(8);
    categoryBox_->setMinimumWidth(220);
    on(categoryBox_, &QComboBox::activated, this, [this](int entry) { attempt([&] { chooseCategories(entry); }); });
    row->addWidget(platform::withTip(text::seleccionaCategoriesTinteressi, categoryBox_));
    for (const int marks : {1, 2}) {
        const racedata::MarkedClassification& marked = racedata::markedClassifications[size_t(marks - 1)];
        row->addWidget(
            commands().checkBox(Command(indexed("Check2", marks - 1), marked.name(race().record()), [this, marks] {
                toggleMarks(marks);
            }).ticked([this, marks] {
                  return shown_ && shown_->marks() == marks;
              }).shownWhen([held = marked.isHeld(race().record())] { return held; })));
    }
    row->addStretch(1);
    row->addWidget(commands().checkBox(Command("Check1", text::activaDiplomaDobleclik, [this] {
        printsDiplomas_ = !printsDiplomas_;
    }).ticked([this] {
          return printsDiplomas_;
      }).withTip(text::permetImprimirDiplomaClassificatsFent)));

    search_->setPlaceholderText(text::buscaPerDorsal.caption());
    search_->setFixedWidth(140);
    on(search_, &platform::EntryBox::entered, this, [this] { findBib(); });
    row->addWidget(platform::withTip(text::buscaPerDorsal, search_));
    row->addWidget(commands().button(
        Command("Command1(1)", "l<<", [this] { grids_->goToFirst(); }).withTip(text::anarAlPrimerRegistre)));
    row->addWidget(commands().button(
        Command("Command1(0)", ">>l", [this] { grids_->goToLast(); }).withTip(text::anarAUltimRegistre)));
    return row;
}

}
