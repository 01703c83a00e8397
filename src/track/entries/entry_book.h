#pragma once
#include "track/meeting/meeting.h"
#include "track/meeting/standing.h"

namespace track {

/// Who is entered in the event in work, and who of the meeting's riders is not. What it refuses is a Failure.
class EntryBook {
public:
    enum class Order { dorsal, name, category, sponsor };

    explicit EntryBook(Meeting& meeting)
        : meeting_(meeting)
    {
    }

    void read();
    void sortBy(Order order);
    const Entrants& entered() const { return entered_; }
    /// By bib.
    const Standings& others() const { return others_; }

    /// The identity number of the rider who is registered with this bib.
    QString registeredAs(int dorsal) const;
    /// Who else is registered with it and not entered yet; nobody where a bib may be shared.
    QStringList alsoRegisteredAs(int dorsal, const QString& DNI) const;

    /// Stores the rider with his registered bib, or the next free one when that is taken. Answers a bib to propose
    /// when the operator is to be asked: in that case, in a Madison, and with `ownBibs`.
    std::optional<int> enter(const QString& DNI, int dorsal, bool ownBibs);
    /// Says which places at sprints are nobody's from now on.
    QString remove(const QString& DNI);

    /// Who else carries this bib; nobody where it may be shared.
    const Entrant* holderOf(int dorsal, const QString& butFor) const;
    std::optional<int> freeBibFrom(int dorsal) const;
    /// Says which places at sprints have followed him.
    QString changeBib(const QString& DNI, int dorsal);

    struct Unpaired {
        QString event;
        std::vector<int> bibs;
    };
    /// Forms the pairs of all Madisons, and answers those in which a bib is not carried by two riders.
    std::vector<Unpaired> close();

private:
    void store(const std::function<void(platform::Transaction&)>& work);
    bool isMadison() const { return meeting_.discipline() == Discipline::Name::madison; }
    std::optional<int> lowestSingleBib() const;

    Meeting& meeting_;
    Order order_ = Order::dorsal;
    Entrants entered_;
    Standings registered_;
    Standings others_;
};

void sortEntries(Entrants& entrants, EntryBook::Order order);

}
