#include "racedata/ranking/resets.h"

#include "common/stored_names.h"
#include "racedata/kind_rules.h"
#include "racedata/result_columns.h"
#include "racedata/rider.h"

namespace racedata {

namespace {

const QStringList prizes = {"premiGeneral", "premiCategoria", "premiCategoria2", "premiMuntaya", "premiMetesVolants",
    "premiEsprintEspecial", "premiInterVolta", "premiClasEspecial", "premiClas1", "premiClas2", "premiClas3",
    "premiClas4", "premiDieta", "premiDieta2"};
const QStringList passPoints
    = {"puntsMunt", "llocsCatPort", "ultimpasMunt", "puntsMV", "llocsMV", "ultimpasMV", "puntsES", "llocsES",
        "ultimpasES", "puntsIV", "llocsIV", "ultimpasIV", "puntsCS", "llocsCS", "ultimpasCS", "puntsRegularitat"};
const QStringList starts = {"sortit1", "sortit2"};
const QStringList trackResults = {"exequo", "VictoriesVelo", "arribada", "clasificacio", "puntsChallenge", "orden",
    "temps", "centesimes", "tempsTotal", "centesimesTotals", "retirat", "puntos", "Pllocs", "Sllocs", "Tllocs",
    "voltes", "voltesG", "voltesP", "puntsTotals", "puntsFondo", "puntsVelocidad", "puntsCategoria", "puntsTotalsAd",
    "puntsFondoAd", "puntsVelocidadAd", "puntsCategoriaAd"};

platform::Value startOf(const QString& column)
{
    static const QHash<QString, QString> special = {{"retirat", "A"}, {"llocsCatPort", "00000"}, {"llocsMV", "000"},
        {"llocsES", "000"}, {"llocsIV", "000"}, {"llocsCS", "000"}, {"ultimpasMunt", "0000"}, {"ultimpasMV", "00"},
        {"ultimpasES", "00"}, {"ultimpasIV", "00"}, {"ultimpasCS", "00"}};
    const auto found = special.find(column);
    if (found != special.end())
        return *found;
    const auto* known = findColumn<Rider>(column);
    if (!known)
        throw std::logic_error("no column " + column.toStdString());
    return std::holds_alternative<QString Rider::*>(known->member) ? platform::Value(QString()) : platform::Value(0);
}

const Condition notWithdrawn = !Condition::hasWithdrawn();

}

ResetRules ResetRules::of(const common::Race& race)
{
    return {race.kind(), race.isTrackMeeting(), race.record().isStageRace()};
}

void reinicia(
    platform::Transaction& transaction, const QString& table, const QStringList& columns, const Condition& rows)
{
    QStringList changes;
    platform::Values values;
    for (const QString& column : columns) {
        changes.append(column + "=?");
        values.push_back(startOf(column));
    }
    transaction.run("UPDATE " + platform::quotedName(table) + " SET " + changes.join(u',') + rows.where(),
        rows.valuesBehind(values));
}

void esborraClassificacio(platform::Transaction& transaction, const QString& table, const ResetRules& rules)
{
    const bool ofRiders = table.compare(tables::riders, Qt::CaseInsensitive) == 0;
    if (rules::isTeamTimeTrial.holdsFor(rules.kind)) {
        reinicia(transaction, table, {"clasificacio", "exequo"});
        if (ofRiders && !rules.isTrackMeeting)
            reinicia(transaction, table, prizes + passPoints + starts);
        return;
    }
    if (rules.isStageRace)
        reinicia(transaction, table, {"clasificacio"});
    if (rules.isTrackMeeting)
        reinicia(transaction, table, trackResults);
    else
        reinicia(transaction, table,
            QStringList{"ClasCat", "exequo", "diferencia", "Unitats"} + prizes + passPoints + starts);
}

void esborraResultats(platform::Transaction& transaction, const QString& table, const ResetRules& rules)
{
    if (rules::isTeamTimeTrial.holdsFor(rules.kind)) {
        reinicia(transaction, table, {"temps", "exequo", "centesimes", "puntometro", "tempsArribada"});
        return;
    }
    const Condition riding = rules.isStageRace ? notWithdrawn : Condition();
    reinicia(transaction, table, {"retirat"}, riding);
    if (!rules.isTrackMeeting) {
        reinicia(transaction, table, {"etapaRet"}, riding);
        reinicia(transaction, table, {"puntometro"});
    }
    reinicia(transaction, table, {"arribada", "temps", "tempsArribada", "exequo", "exequoArr", "voltes", "centesimes"});
}

void tornaNoArribats(platform::Transaction& transaction, const QString& table, const ResetRules& rules)
{
    reinicia(transaction, table, {"retirat"}, rules.isStageRace ? Condition{"retirat=''", {}} : Condition());
}

void esborraTemps(platform::Transaction& transaction, const QString& table, const QString& club)
{
    const Condition riders = club.isEmpty() ? Condition() : Condition::club(club);
    reinicia(transaction, table,
        {"clasificacio", "orden", "tempsTotal", "temps", "centesimesTotals", "centesimes", "arribada"}, riders);
    reinicia(transaction, table, {"retirat"}, riders && notWithdrawn);
}

void esborraCorredorsDoblats(platform::Transaction& transaction, const QString& table)
{
    reinicia(transaction, table, {"retirat", "tempsTotal", "temps", "centesimesTotals", "centesimes", "arribada"},
        Condition{"voltes>0", {}} && notWithdrawn);
}

void esborraCorredor(platform::Transaction& transaction, const QString& table, const Condition& rider)
{
    reinicia(transaction, table, resultColumns(ResultOf::arrival), rider);
}

void inicialitzaResultats(platform::Transaction& transaction, const QString& table)
{
    reinicia(transaction, table, resultColumns() + QStringList{"orden"});
}

void marcaArribatsAmbTemps(platform::Transaction& transaction, const QString& table, const Condition& riders)
{
    posaCamp(transaction, table, "retirat", QString(), Condition::hasTime("tempsTotal") && notWithdrawn && riders);
}

void marcaNoArribatsSenseTemps(platform::Transaction& transaction, const QString& table, const Condition& riders)
{
    reinicia(transaction, table, {"retirat"}, !Condition::hasTime("tempsTotal") && notWithdrawn && riders);
}

void esborraSegonaManga(platform::Transaction& transaction, const QString& table)
{
    reinicia(transaction, table, resultColumns(ResultOf::secondRun) + QStringList{"orden2", "tempsSortida2"});
    posaCamp(transaction, table, "sortit2", "0");
}

}
