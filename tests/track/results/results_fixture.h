#pragma once
#include "sprints/points_race.h"
#include "track/meeting_fixture.h"
#include "track/results/arrivals.h"
#include "track/results/result_entry.h"
#include "track/results/what_is_missing.h"
#include "track/texts.h"

namespace track {

/// A track meeting whose results are typed.
class ResultsFixture : public test::OnTheTrack {
protected:
    /// The first event, with bibs 1 to 5 in the rows 1 to 5.
    void open(const QStringList& events)
    {
        hold(events);
        enter(events.front(), {1, 2, 3, 4, 5});
        book_.emplace(meeting_.emplace(race_)).chooseEvent(0);
        entry_.emplace(*book_).begin();
    }
    /// Without results and refusals.
    void beginAnew()
    {
        book_->clearEvent();
        entry_->begin();
        entry_->cancel();
    }
    /// Each text between commas ends with Enter.
    void type(const QString& keys)
    {
        for (const QString& text : keys.split(u','))
            entry_->enter(text);
    }
    /// Figures as they are struck, each with its Enter; "-" is an Enter alone, which takes what the box offers.
    void strike(const QString& keys)
    {
        for (QString text : keys.split(u' ')) {
            if (text == u'-')
                text = entry_->proposal();
            else if (entry_->box() == ResultPart::time)
                for (const int colon : {2, 5, 8})
                    if (text.size() > colon)
                        text.insert(colon, u':');
            entry_->enter(text);
        }
    }
    void correct(int row, ResultPart part, const QString& typed)
    {
        entry_->correct(row, part);
        type(typed);
    }
    /// The next finisher takes this place, from 1.
    void insertAt(int place) { entry_->insertBefore(book_->inOrderOfArrival()[size_t(place - 1)].id); }
    void switchTies(std::initializer_list<int> rows)
    {
        for (const int row : rows)
            book_->change(row, commutaExequoArribada);
    }

    QString finishers(const QString& columns) const
    {
        return stored(columns, meeting_->event().clau + " WHERE retirat='' ORDER BY arribada,dorsal");
    }
    /// Everybody in the classification as "bib:laps".
    QString lapsBehindLeader() const
    {
        QStringList behind;
        for (const Entrant& each : book_->classified())
            behind << QString("%1:%2").arg(each.dorsal).arg(each.voltes);
        return behind.join(u' ');
    }
    QString missing() const { return whatIsMissing(*race_, meeting_->event()); }
    static QString notEntered(int dorsal)
    {
        return text::aboutBib.with(dorsal, text::corredorNoEstaInscritInscripcioGeneral);
    }

    /// Of a points race, as somebody opens them now.
    sprints::PointsRace sprints(const QString& event = "Puntuacion_1") const
    {
        return {race_, sprints::TrackRace{event, {}, book_->rules().points}};
    }

    std::optional<Meeting> meeting_;
    std::optional<ResultBook> book_;
    std::optional<ResultEntry> entry_;
};

}
