#pragma once
#include "mtb/lap_fixture.h"
#include "mtb/link/exchange.h"
#include "mtb/passes/typed_start.h"
#include "support/other_computer.h"

namespace mtb {

/// An event that is timed here, and a copy of it on another computer, whose drive is R: here.
class TwoComputers : public TimedLapEvent {
protected:
    void linkCopy()
    {
        there_ = "R:\\Tascor\\cursa\\Open";
        test::copyRace(*event_, there_);
    }

    OtherComputer other() const { return {there_, race_->timed()}; }
    void rideThere(const LapPasses& passes) const { filesThere().lap(1).rewrite(passes); }
    racedata::LapFiles filesThere() const { return {there_, race_->timed().setup.races, race_->timed().number()}; }

    /// "5@10:00 9@10:10 0 ": bibs with minutes and seconds; "!" marks a repeated read.
    static LapPasses passes(const QString& story)
    {
        LapPasses list;
        for (const QString& word : story.split(u' ', Qt::SkipEmptyParts)) {
            DadesPas pass;
            pass.Posicio = int(list.size()) + 1;
            pass.Dorsal = word.section(u'@', 0, 0).remove(u'!').toInt();
            pass.Temps = word.contains(u'@') ? "00:" + word.section(u'@', 1) : QString();
            if (word.contains(u'!'))
                pass.markRepeated();
            else if (pass.Dorsal > 0)
                pass.Nom = "X,Y";
            list.push_back(pass);
        }
        return list;
    }
    static QString bibs(const LapPasses& list)
    {
        QStringList words;
        for (const DadesPas& pass : list)
            words << QString::number(pass.Dorsal) + (pass.kind() == DadesPas::Kind::repeated ? "!" : "");
        return words.join(u' ');
    }

    /// What is open on the other computer.
    struct ConsoleThere {
        explicit ConsoleThere(const TwoComputers& here)
            : event(here.installation(), here.there_)
            , race(event, 0, here.clock_)
            , registration(race)
        {
        }

        common::Race event;
        LapRace race;
        PassRegistration registration;
    };

    /// Returns whose passes keep their times.
    static std::vector<int> putStartRight(LapRace& race, common::RaceTime hour)
    {
        race.desactivarRavod();
        return startAt(race, hour);
    }

    void sqlThere(const QString& sql) const { test::runThere(there_, sql); }

    QString there_;
};

}
