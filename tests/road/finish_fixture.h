#pragma once
#include "road/finish_entry.h"
#include "support/office.h"
#include "support/set_clock.h"

#include <QRegularExpression>

namespace road {

/// A race whose riders come in, and the official who types them.
class FinishFixture : public test::Office {
protected:
    using Type = common::RaceType;
    using Settings = std::function<void(common::RegistreCursa&)>;

    void open(int riders, const Settings& settings = {}, int number = 0)
    {
        race_ = this->race(riders);
        if (settings)
            race_->changeRecord(settings);
        start(number);
    }
    void open(int riders, Type type)
    {
        open(riders, [&](common::RegistreCursa& record) { record.modalitat = installation().word(type); });
    }
    void openCircuit(int riders, int laps = 1, Type type = Type::linea)
    {
        open(riders, [&](common::RegistreCursa& record) {
            record.tipusEscenari = "Circuito";
            record.modalitat = installation().word(type);
            record.grup(1).voltes = laps;
        });
    }
    void openDownhill(int riders)
    {
        open(riders, [&](common::RegistreCursa& record) {
            record.modalitat = installation().word(Type::contrarrellotgeIndividual);
            record.categoriaCursa = installation().word(common::RaceCategory::descens);
        });
    }
    /// Bibs 1, 4, 7... ride in the first race, and 2, 5, 8... in the second. Nobody admits the others.
    void openEvent(int riders, int number = 0)
    {
        open(
            riders, [](common::RegistreCursa& record) { test::splitInTwo(record, "'ELITE')", "'SUB23')"); }, number);
    }
    /// As when the window opens: for one race of an event, or for all of them.
    void start(int number = 0)
    {
        Official official;
        official.agrees = [this](const EntryDoubt& doubt) {
            asked_ << (doubt.shown.isEmpty() ? QString(doubt.text) : doubt.shown);
            return agrees_;
        };
        official.edits = [this](const racedata::Finisher& rider) { edited_ = rider.dorsal; };
        entry_ = std::make_unique<FinishEntry>(race_, number, official, clock_);
    }
    common::Race& race() { return *race_; }
    using test::Office::race;

    void sql(const QString& statement, const platform::Values& values = {})
    {
        race_->store({}, [&](platform::Transaction& transaction) { transaction.run(statement, values); });
    }

    /// Each word is typed where the focus is, and Enter. The box for times puts the colons in.
    void keys(const QString& words)
    {
        static const QRegularExpression time(R"(^(\d\d)(\d\d)(\d\d)$)");
        for (QString word : words.split(u' ')) {
            if (entry_->boxes().focus == FinishBox::list && word != "-")
                entry_->awaitDorsal();
            const FinishBox focus = entry_->boxes().focus;
            if (focus == FinishBox::temps)
                word.replace(time, R"(\1:\2:\3)");
            entry_->enter(focus, word == "-" ? "" : word);
        }
    }
    void choose(int dorsal)
    {
        const auto rows = entry_->rows();
        for (size_t i = 0; i < rows.size(); ++i)
            if (rows[i]->dorsal == dorsal)
                return entry_->choose(int(i));
        FAIL() << dorsal;
    }
    void press(int dorsal, EntryMode mode)
    {
        choose(dorsal);
        entry_->press(mode);
    }
    void doOnce(int dorsal, EntryMode mode)
    {
        choose(dorsal);
        entry_->doOnce(mode);
    }
    /// From the menu.
    void correctTime(int dorsal, const QString& time)
    {
        doOnce(dorsal, EntryMode::time);
        keys(time);
    }
    void move(int dorsal, int before, FinishEntry::Copied afterwards = FinishEntry::Copied::forgotten)
    {
        choose(dorsal);
        entry_->copy();
        choose(before);
        entry_->paste(afterwards);
    }
    /// Among those on the road: he has the time of the last arrival.
    void pickTwice(int dorsal)
    {
        entry_->pick(dorsal);
        entry_->pickAgain();
    }

    /// "4 2* 7*F": bibs in the order of the list, ties, and who was too late.
    QString list() const
    {
        QStringList texts;
        for (const auto& rider : entry_->rows())
            texts << QString::number(rider->dorsal) + rider->exequoArr + letterOf(rider->retirat);
        return texts.join(u' ');
    }
    FinishEntry::Row rider(int dorsal) const { return entry_->book().arrivals().withDorsal(dorsal).at(0); }

    test::SetClock clock_;
    std::shared_ptr<common::Race> race_;
    std::unique_ptr<FinishEntry> entry_;
    QStringList asked_;
    bool agrees_ = true;
    int edited_ = 0;
};

}
