#pragma once
#include "mtb/leaving.h"
#include "mtb/passes/pass_registration.h"
#include "platform/files/paths.h"
#include "support/office.h"
#include "support/set_clock.h"

namespace mtb {

inline void storeSetup(common::Race& event, const racedata::LapSetup& setup, bool repeatedCategories)
{
    event.store(common::Change::finishes, [&](platform::Transaction& transaction) {
        racedata::gravasortida(transaction, event, setup, repeatedCategories);
    });
}

/// A mountain-bike event. Bibs 1, 4, 7 ... are ELITE, 2, 5, 8 ... SUB23 and 3, 6, 9 ... SUB21.
class LapEvent : public test::Office {
protected:
    /// All categories ride together.
    static racedata::LapSetup oneGroup(int laps)
    {
        racedata::LapSetup setup;
        setup.groups = {{double(laps), 5.0 * laps, 0, {{"ELITE"}, {"SUB23"}, {"SUB21"}}}};
        return setup;
    }

    /// ELITE and SUB23 ride three laps; SUB21 ride two, two minutes later or, with two races, in the second one.
    static racedata::LapSetup twoGroups(int races = 1)
    {
        racedata::LapSetup setup;
        setup.races = races;
        setup.start = racedata::StartType::byGroups;
        const double offset = races == 1 ? 2 : 0;
        setup.groups = {{3, 15, 0, {{"ELITE"}, {"SUB23"}}}, {2, 10, offset, {{"SUB21", offset}}, races}};
        return setup;
    }

    void prepare(int riders, const racedata::LapSetup& setup, common::RaceType type = common::RaceType::linea)
    {
        if (event_)
            platform::removeFolder(event_->folder());
        event_ = race(riders, "Open BTT de la Serra");
        event_->changeRecord([&](common::RegistreCursa& record) {
            record.tipusEscenari = "Circuito";
            record.categoriaCursa = installation().word(common::RaceCategory::mountainBike);
            record.modalitat = installation().word(type);
        });
        storeSetup(*event_, setup, false);
    }
    void prepareTriathlon(int riders, int takings, common::RaceCategory category = common::RaceCategory::triatlo)
    {
        prepare(riders, oneGroup(takings));
        event_->changeRecord(
            [&](common::RegistreCursa& record) { record.categoriaCursa = installation().word(category); });
    }

    void run(const QString& sql)
    {
        event_->store(common::Change::riders, [&](platform::Transaction& transaction) { transaction.run(sql); });
    }

    static common::RaceTime at(const QString& minutesAndSeconds)
    {
        return common::RaceTime::parse(QString("00:" + minutesAndSeconds)).value();
    }

    /// What the lap's file holds, "BIB TIME" or "BIB TIME MARK" for each pass; times without their hours.
    QStringList passesOnDisk(int lap, int race = 1) const
    {
        QStringList lines;
        for (const DadesPas& pass : racedata::LapFiles(event_->folder(), race, race).read(lap)) {
            const QString mark = pass.kind() == DadesPas::Kind::rider ? QString() : pass.Nom;
            lines << QString("%1 %2 %3").arg(pass.Dorsal).arg(pass.Temps.mid(3), mark).trimmed();
        }
        return lines;
    }

    Rider stored(int dorsal) const { return ridersOf(*event_, QString("WHERE dorsal=%1").arg(dorsal)).at(0); }

    test::SetClock clock_;
    std::shared_ptr<common::Race> event_;
};

/// The same with its model open and the clock running.
class TimedLapEvent : public LapEvent {
protected:
    void start(int riders, const racedata::LapSetup& setup, common::RaceType type = common::RaceType::linea)
    {
        prepare(riders, setup, type);
        open();
        race_->startClock();
    }

    /// The last list is that of the finish.
    void startWithPoints(int riders, int points)
    {
        prepare(riders, oneGroup(points + 1));
        event_->changeRecord([points](common::RegistreCursa& record) { record.passosIntermedis = points; });
        open();
        race_->startClock();
    }

    void open()
    {
        classification_.reset();
        registration_.reset();
        race_.emplace(*event_, 0, clock_);
        registration_.emplace(*race_);
        classification_.emplace(*race_);
    }

    /// As another program does: no connection survives a fork.
    void openAnew()
    {
        const auto former = std::exchange(event_, std::make_shared<common::Race>(installation(), event_->folder()));
        open();
    }

    template <class Value>
    void set(Value LapOptions::*option, Value value)
    {
        LapOptions options = race_->options();
        options.*option = value;
        race_->setOptions(options);
    }

    /// "1@10:00 2@10:05 | 1@20:00": bibs with their minutes and seconds; a bar is a change of lap. Whoever passes again
    /// opens no lap.
    void ride(const QString& story)
    {
        for (const QString& word : story.split(u' ', Qt::SkipEmptyParts)) {
            if (word == u'|')
                race_->openNextLap();
            else
                registration_->enter({word.section(u'@', 0, 0).toInt(), at(word.section(u'@', 1))}, no);
        }
    }

    /// The list after a classification, "PLACE:BIB" for each rider.
    QString listed(const View& view = {})
    {
        classification_->setView(view);
        EXPECT_EQ(classification_->faClasificacio(), QStringList());
        QStringList words;
        for (const Rider& rider : classification_->standings().riders)
            words << (view.isRanking() ? QString::number(rider.clasificacio) + u':' : QString())
                    + QString::number(rider.dorsal);
        return words.join(u' ');
    }

    ConsoleLeft leaveConsole() { return desaTancament(*race_, *classification_); }

    static bool yes(int) { return true; }
    static bool no(int) { return false; }

    std::optional<LapRace> race_;
    std::optional<PassRegistration> registration_;
    std::optional<Classification> classification_;
};

}
