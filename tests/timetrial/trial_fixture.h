#pragma once
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "support/office.h"
#include "support/set_clock.h"
#include "timetrial/start/new_order.h"
#include "timetrial/start/start_data.h"
#include "timetrial/timing/chronometer_lines.h"

namespace timetrial {

inline RaceTime at(const char* text)
{
    return RaceTime::parse(QString(text)).value();
}

/// A time trial of a few riders, who start a minute apart once `begin` has ordered them: the highest bib first.
class TrialFixture : public test::Office {
protected:
    using Type = common::RaceType;

    void makeRace(int riders, Type type = Type::contrarrellotgeIndividual,
        const std::function<void(common::RegistreCursa&)>& more = {})
    {
        race_ = race(riders);
        race_->changeRecord([&](common::RegistreCursa& record) {
            record.modalitat = installation().word(type);
            record.grup(1).km = 16.4;
            if (more)
                more(record);
        });
    }
    void makeDownhill(int riders)
    {
        makeRace(riders, Type::contrarrellotgeIndividual, [&](common::RegistreCursa& record) {
            record.categoriaCursa = installation().word(common::RaceCategory::descens);
        });
    }
    /// Everybody rides in the event.
    TimedEvent makeTrackEvent(int riders, const QString& table)
    {
        makeRace(riders, Type::linea);
        sql("CREATE TABLE " + table + " AS SELECT * FROM Pista");
        const QStringList columns = race_->database().columns("Pista");
        sql(QString("INSERT INTO %1 (%2) SELECT %2 FROM master").arg(table, columns.join(u',')));
        return {table, table};
    }

    /// As when the window opens.
    void open(std::optional<TimedEvent> track = {})
    {
        timekeeper_.reset();
        trial_.emplace(race_, std::move(track), hour_);
        timekeeper_.emplace(*trial_);
    }
    void begin()
    {
        open();
        desaDadesCRI(*trial_, {at("10:00:00"), at("00:01:00"), {}, 0, false, RaceTime()});
        ordreInversDelDorsal(*trial_);
    }
    Taken finish(int dorsal, const char* reading)
    {
        timekeeper_->awaitDorsal(dorsal);
        return timekeeper_->takeReading(at(reading));
    }
    /// Of a chronometer.
    Taken line(const char* text) { return tractament(*timekeeper_, {text}, false); }

    void sql(const QString& statement)
    {
        race_->store(common::Change::riders, [&](platform::Transaction& transaction) { transaction.run(statement); });
        if (trial_)
            trial_->refresh();
    }
    /// What the database holds: the rows parted by blanks, their values by bars.
    QString stored(const QString& columns, const QString& rest = "master ORDER BY dorsal") const
    {
        const QString values = columns.split(u',').join("||'|'||");
        const auto rows = race_->database().read(
            "SELECT " + values + " FROM " + rest, {}, [](const platform::Row& row) { return row.text(0); });
        return QStringList(rows.begin(), rows.end()).join(u' ');
    }
    QString storedOf(int dorsal, const QString& columns) const
    {
        return stored(columns, "master WHERE dorsal=" + QString::number(dorsal));
    }
    QString fileWith(const QStringList& lines) const
    {
        platform::writeLines(race_->file("order.txt"), lines);
        return race_->file("order.txt");
    }

    test::SetClock hour_;
    std::shared_ptr<common::Race> race_;
    std::optional<Trial> trial_;
    std::optional<Timekeeper> timekeeper_;
};

}
