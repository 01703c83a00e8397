#include "setup/race/race_passes.h"

#include "common/series/series_record.h"
#include "common/values/names.h"
#include "common/values/scales.h"
#include "platform/files/paths.h"
#include "racedata/texts.h"
#include "setup/race/race_offer.h"
#include "setup/texts.h"

#include <algorithm>

namespace setup {

using common::PassList;
using common::RegistreChallenge;
using common::RegistreCursa;
using racedata::PassOrder;
using racedata::RacePass;

namespace {

PassList::Kind kindOf(const PassClassification& classification)
{
    return classification.isMountain() ? PassList::Kind::mountain : PassList::Kind::plain;
}

/// Where the order at a pass lies, what stands above it and what its places bring.
void rewriteOrder(const common::Race& race, const RacePass& before, const RacePass& pass)
{
    const QString former = race.file(before.fileName()), path = race.file(pass.fileName());
    const bool moves = platform::realPath(former) != platform::realPath(path);
    auto order = PassOrder::read(former);
    if (!order || (moves && platform::exists(path)))
        return;
    const PassOrder entered = *order;
    if (const qsizetype name = order->title.lastIndexOf(before.name); name >= 0)
        order->title.replace(name, before.name.size(), pass.name);
    if (!before.climb.isEmpty())
        order->title.replace(before.climb + " :", pass.climb + " :");
    if (before.scale != pass.scale)
        for (int place = 0; PassOrder::Place & taken : order->places)
            taken.points = pass.scale.of(++place);
    if (moves || *order != entered)
        order->write(path);
    if (moves)
        platform::removeFile(former);
}

/// Whoever corrects the name of a pass, or puts another before it, keeps what was entered there.
void takeOrdersAlong(const common::Race& race, std::vector<RacePass> before, std::vector<RacePass> after)
{
    const auto follow = [&](auto same) {
        std::erase_if(after, [&](const RacePass& pass) {
            const auto old = std::ranges::find(before, std::invoke(same, pass), same);
            if (old == before.end())
                return false;
            rewriteOrder(race, *old, pass);
            before.erase(old);
            return true;
        });
    };
    follow(&RacePass::fileName);
    follow([](const RacePass& pass) { return common::nameKey(pass.name); }); // the boxes change capitals
    follow(&RacePass::number);
    // One that was deleted comes back with what was entered there, for the points of today.
    for (const RacePass& pass : after) {
        RacePass former = pass;
        former.scale = {};
        rewriteOrder(race, former, pass);
    }
}

}

const std::array<PassClassification, 5>& passClassifications()
{
    using S = RegistreChallenge;
    using racedata::passFields;
    static const std::array<PassClassification, 5> all = {{
        {text::premiDeLaMuntanya, text::numeroDePassos, text::nomDelPort, passFields[0], &S::bonifMuntanya},
        {text::metesVolants556, text::numeroDeMetesVolants, text::nomDeLaMetaVolant, passFields[1],
            &S::bonifMetesVolants},
        {text::esprintsEspecials557, text::numeroEsprintsEspecials, text::nomDeEsprintEspecial, passFields[2],
            &S::bonifEsprints},
        {text::interVolta534, text::numeroDePasosInterVolta, text::nomDeLaInterVolta, passFields[3], nullptr},
        {text::classificacioEspecial, text::numeroDePassosDelPremi, text::nomDelPremi, passFields[4], nullptr},
    }};
    return all;
}

const QStringList& climbCategories()
{
    static const QStringList all = {"FC", "1ª", "2ª", "3ª", "4ª"};
    return all;
}

std::vector<PassEntry> readPasses(const RegistreCursa& record, const PassClassification& classification)
{
    std::vector<PassEntry> entries;
    for (const auto& pass : PassList::parse(record.*classification.fields.passes, kindOf(classification)).passes) {
        const qsizetype place = qsizetype(entries.size());
        // Only an "N" says that there are no seconds.
        const bool seconds
            = classification.fields.bonuses && (record.*classification.fields.bonuses).mid(place, 1) != "N";
        entries.push_back({pass.name, pass.climb, seconds});
    }
    return entries;
}

void storePasses(common::Race& race, const PassClassification& classification, const std::vector<PassEntry>& passes)
{
    PassList list;
    QString seconds;
    for (const PassEntry& pass : passes) {
        list.passes.push_back({pass.nom, classification.isMountain() ? pass.port : QString()});
        seconds += pass.bonifica ? u'S' : u'N';
    }
    changePasses(race, [&](RegistreCursa& record) {
        record.*classification.fields.passes = list.text(kindOf(classification));
        if (classification.fields.bonuses)
            record.*classification.fields.bonuses = seconds;
    });
}

void changePasses(common::Race& race, const std::function<void(RegistreCursa&)>& change)
{
    const RegistreCursa before = race.record();
    race.changeRecord(change);
    for (const racedata::PassColumns& columns : racedata::passColumns)
        takeOrdersAlong(
            race, racedata::passesOf(before, columns.kind), racedata::passesOf(race.record(), columns.kind));
}

bool givesSeconds(const common::Race& race, const PassClassification& classification)
{
    if (!classification.segons || seriesOf(race.record()) == Series::day)
        return false;
    const RegistreChallenge series = common::readSeriesRecord(race.folderAround());
    return !(series.*classification.segons).trimmed().isEmpty();
}

}
