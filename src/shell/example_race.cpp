#include "shell/example_race.h"

#include "common/office/print_folder.h"
#include "common/stored_names.h"
#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "printing/race/informes.h"
#include "racedata/ranking/passes.h"
#include "results/run/classification_run.h"
#include "setup/race/new_race.h"
#include "setup/race/store_race.h"
#include "shell/race_creation.h"

#include <QMap>

namespace shell {

using common::Race;
using common::RegistreCursa;
using racedata::Rider;

namespace {

/// The lines of a table in the program's data, as their cells.
std::vector<QStringList> cellsOf(const QString& table)
{
    const QByteArray bytes = platform::readBytes(":/example/" + table).value();
    std::vector<QStringList> lines;
    for (const QString& line : QString::fromUtf8(bytes).split(u'\n', Qt::SkipEmptyParts))
        lines.push_back(line.split(u'\t'));
    return lines;
}

using Settings = QMap<QString, QString>;

Settings settings()
{
    Settings all;
    for (const QStringList& cells : cellsOf("race.tsv"))
        all[cells.value(0)] = cells.value(1);
    return all;
}

void takeSettings(RegistreCursa& record, const Settings& values)
{
    using R = RegistreCursa;
    const std::pair<const char*, QString R::*> texts[] = {
        {"entitatOrganitzadora", &R::entitatOrganitzadora},
        {"llicenciaClub", &R::llicenciaClub},
        {"llocCelebracio", &R::llocCelebracio},
        {"caracterProva", &R::caracterProva},
        {"codiClase", &R::codiClase},
        {"claseProva", &R::claseProva},
        {"clasMuntanya", &R::clasMuntanya},
        {"passosMuntanya", &R::passosMuntanya},
        {"fitxersMuntanya", &R::fitxersMuntanya},
        {"clasMetesVolants", &R::clasMetesVolants},
        {"metesVolants", &R::metesVolants},
        {"fitxersMetesVolants", &R::fitxersMetesVolants},
    };
    for (const auto& [name, member] : texts)
        record.*member = values[name];
    record.grup(1).km = values["km"].toDouble();
    record.llistarRetirats = values["llistarRetirats"].toInt();
}

void addRiders(Race& race)
{
    const auto lines = cellsOf("riders.tsv");
    const auto columns = racedata::columnsNamed<Rider>(lines.front());
    race.store(common::Change::riders, [&](platform::Transaction& transaction) {
        for (size_t line = 1; line < lines.size(); ++line) {
            Rider rider;
            for (size_t i = 0; i < columns.size(); ++i)
                std::visit(
                    [&, text = lines[line].value(qsizetype(i))](auto member) {
                        if constexpr (std::is_same_v<decltype(member), QString Rider::*>)
                            rider.*member = text;
                        else if constexpr (std::is_same_v<decltype(member), racedata::Status racedata::Rider::*>)
                            rider.*member = racedata::statusOf(text);
                        else
                            rider.*member = text.toInt();
                    },
                    columns[i]->member);
            racedata::addRow(transaction, tables::riders, rider);
        }
    });
}

/// Who crossed the climbs and sprints first.
void addPasses(const Race& race)
{
    for (const auto& kind : {racedata::Special::muntanya, racedata::Special::metesVolants})
        for (const racedata::RacePass& pass : racedata::passesOf(race.record(), kind)) {
            racedata::PassOrder order{pass.title, {}};
            for (const QStringList& cells : cellsOf("passes.tsv"))
                if (cells.value(0) == racedata::passColumnsOf(kind)->code && cells.value(1).toInt() == pass.number)
                    order.places.push_back({cells.value(3), cells.value(4).toInt()});
            order.write(race.file(pass.fileName()));
        }
}

}

void addExampleRace(const common::Installation& installation)
{
    const Settings values = settings();
    const Place races = Place::of(installation, List::curses);
    const QString title = values["titolCursa"];
    const QDate day = common::parseDate(values["dataCursa"]).value();
    const QString made = createRace(installation, races, title, day, [&](const QString& aside) {
        Race race(installation, aside);
        const QString folder = race.record().camiCursa;
        setup::valorsCursaNova(race, [](const QString& fault) { throw platform::Failure(fault); });
        race.changeRecord([&](RegistreCursa& record) { takeSettings(record, values); });
        setup::desaDadesCursa(race, setup::RaceEntries::of(race));
        race.changeRecord([&](RegistreCursa& record) { record.camiCursa = folder; });
        addRiders(race);
        addPasses(race);
    });

    Race race(installation, made);
    printing::escriureInformes(results::ferClassificacioCursa(race), installation.folders());
    common::PrintFolder(installation).markAsOf(made);
}

}
