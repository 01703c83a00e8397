#pragma once
#include "racedata/track/entrant.h"
#include "support/office.h"

#include <QRegularExpression>

namespace track {

/// Adds an event in which the first riders of the registration list are entered. In a sprint bib 1 has the best 200 m.
inline void addEvent(common::Race& race, const QString& event, int riders)
{
    race.store({}, [&](platform::Transaction& transaction) {
        QString table = *race.database().readOne("SELECT sql FROM sqlite_master WHERE name='Pista'", {},
            [](const platform::Row& row) { return row.text(0); });
        transaction.run(table.replace(QRegularExpression("^CREATE TABLE Pista"), "CREATE TABLE " + event));
        const QString result = event.startsWith("Velocidad") ? "'',printf('00:00:10:%03d',dorsal)" : "'A',''";
        transaction.run("INSERT INTO " + event + " (dorsal,DNI,orden,retirat,temps) SELECT dorsal,DNI,dorsal," + result
                + " FROM master WHERE dorsal>0 ORDER BY dorsal LIMIT ?",
            {riders});
    });
}

class TournamentFixture : public test::Office {
protected:
    void enter(const QString& event, int riders)
    {
        if (!race_)
            race_ = race(30);
        addEvent(*race_, event_ = event, riders);
    }

    /// Riders of the registration list who get no place in the start order.
    void enterLate(const std::vector<int>& bibs)
    {
        race_->store({}, [&](auto& transaction) {
            for (const int dorsal : bibs)
                transaction.run("INSERT INTO " + event_
                        + " (dorsal,DNI,orden,retirat,temps) SELECT dorsal,DNI,0,'A','' FROM master WHERE dorsal=?",
                    {dorsal});
        });
    }

    std::shared_ptr<common::Race> race_;
    QString event_;
};

}
