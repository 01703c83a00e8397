#include "riders/changes/rider_events.h"

#include "platform/failure.h"
#include "racedata/texts.h"
#include "racedata/track/event_entries.h"

namespace riders {

std::vector<RiderEvent> carregaProvesCorredor(const common::Race& race, const QString& DNI)
{
    std::vector<RiderEvent> events;
    for (const racedata::TrackEvent& event : racedata::TrackEvents::read(race.folder()).proves) {
        try {
            events.push_back({event, racedata::buscaCorredorProva(race.database(), event.clau, DNI)});
        } catch (const platform::Failure&) {
            events.push_back({event, {}});
        }
    }
    return events;
}

QStringList gravaProvesCorredor(
    common::Race& race, const QString& DNI, int dorsal, const std::vector<RiderEvent>& wanted)
{
    QStringList remarks;
    race.store(common::Change::finishes, [&](platform::Transaction& transaction) {
        for (const auto& [event, isEntered] : wanted) {
            if (!isEntered || *isEntered == racedata::buscaCorredorProva(transaction, event.clau, DNI))
                continue;
            if (!*isEntered)
                remarks.append(racedata::esborraCorredorProva(transaction, event.clau, DNI));
            else if (const int given = racedata::insereixCorredorProva(transaction, race, event.clau, DNI, dorsal);
                     given != dorsal)
                remarks.append(text::otherBibInEvent.with(event.titol, dorsal, given));
        }
    });
    remarks.removeAll({});
    return remarks;
}

}
