#pragma once
#include "platform/files/paths.h"
#include "racedata/track/event_entries.h"
#include "setup/race/track_meeting.h"
#include "setup/scales/scale.h"
#include "support/office.h"

namespace test {

/// Gives the race these events, in each of which the first places take 10, 6, 3 and 1 points.
inline void holdEvents(common::Race& race, const QStringList& keys)
{
    racedata::TrackEvents events;
    for (const QString& key : keys) {
        events.proves.push_back(racedata::TrackEvent::of(key));
        setup::Scale scale;
        scale.places = {10, 6, 3, 1};
        scale.write(race.file(key + ".pts"), setup::Scale::Layout::plain);
    }
    setup::gravaProvesPista(race, {events});
}

/// The identity number of the invented rider with this bib.
inline QString identityOf(int dorsal)
{
    return QString::number(40000000 + dorsal);
}

/// Under their registered bibs.
inline void enterInto(common::Race& race, const QString& event, const std::vector<int>& bibs)
{
    race.store(common::Change::riders, [&](platform::Transaction& transaction) {
        for (const int dorsal : bibs)
            racedata::insereixCorredorProva(transaction, race, event, identityOf(dorsal), dorsal);
    });
}

/// A track meeting of invented riders: bibs 1, 4, 7 are of one category, 2, 5, 8 of another, 3, 6, 9 of a third.
class OnTheTrack : public Office {
protected:
    void hold(const QStringList& events, int riders = 9)
    {
        const QString made = race(riders, "Reunió de prova")->folder();
        const QString folder = platform::joined(installation().folders().pista, platform::nameOf(made));
        platform::move(made, folder);
        race_ = std::make_shared<common::Race>(installation(), folder);
        holdEvents(*race_, events);
    }
    void enter(const QString& event, const std::vector<int>& bibs) { enterInto(*race_, event, bibs); }
    /// Entered, and arrived in this order.
    void finish(const QString& event, const std::vector<int>& bibs)
    {
        enter(event, bibs);
        run("UPDATE " + event + " SET retirat='',arribada=id");
    }
    void run(const QString& statement)
    {
        race_->store(common::Change::finishes, [&](platform::Transaction& transaction) { transaction.run(statement); });
    }
    /// The rows of a statement as "1 10, 2 6".
    QString stored(const QString& columns, const QString& from) const
    {
        QStringList rows;
        race_->database().each("SELECT " + columns + " FROM " + from, {}, [&](const platform::Row& row) {
            QStringList cells;
            for (int column = 0; column <= columns.count(u','); ++column)
                cells.append(row.text(column).remove(".0"));
            rows.append(cells.join(u' ').trimmed());
        });
        return rows.join(", ");
    }

    std::shared_ptr<common::Race> race_;
};

}
