#pragma once
#include "common/office/installation.h"
#include "common/race/registre_cursa.h"
#include "platform/tables/database.h"
#include "platform/tables/presence.h"

#include <QObject>

namespace common {

/// What a command has changed; windows read again what they show of it.
enum class Change {
    riders = 1,
    finishes = 2,
    places = 4,
    settings = 8,
};
Q_DECLARE_FLAGS(Changes, Change)
Q_DECLARE_OPERATORS_FOR_FLAGS(Changes)

/// One opened race: its folder, its record, its database. A window gets it when it opens
/// and keeps it, so what is typed there never lands in another race. It belongs to the thread
/// that opened it: work in the background opens the race, or only its Database, again.
class Race : public QObject {
    Q_OBJECT

public:
    /// Throws a Failure when the folder holds no readable race.
    Race(const Installation& installation, const QString& folder);

    const Installation& installation() const { return installation_; }
    const QString& folder() const { return folder_; }
    /// In which the races of its list lie, or those of its series.
    QString folderAround() const;
    /// A file in the race's folder.
    QString file(const QString& name) const;

    const RegistreCursa& record() const { return record_; }
    RaceKind kind() const;
    /// It stands in the list of track meetings, or in a challenge of them.
    bool isTrackMeeting() const;

    /// Of an event with several races the one that was chosen last, from window to window, by its number in the finish
    /// entry; 0 is the whole event. Only windows set it. Where races join groups, see `racedata::chosenJointRace`.
    int cursaTriada = 0;
    // What else a window leaves for those that come after it.
    int puntControl = 0; ///< of a time trial, to which its timekeeper comes back; 0 is the finish
    bool isBoardOpen = false; ///< the screen with its results, which returns with the window
    QString provaActual; ///< of a track meeting, the key of the event in work
    bool isShownHere = false; ///< the public sees it on a screen of this computer

    /// The one way to change the record: it is read afresh, `change` sets what it is about,
    /// and the file is replaced, so nothing that another window or computer stored is lost.
    void changeRecord(const std::function<void(RegistreCursa&)>& change);

    platform::Database& database() { return *database_; }
    const platform::Database& database() const { return *database_; }

    /// One command: all that `work(transaction)` stores, or nothing. Ask the operator before.
    template <class Work>
    void store(Changes what, Work work)
    {
        platform::Transaction transaction(*database_);
        work(transaction);
        transaction.commit();
        notify(what);
    }
    /// For files beside the database: until it goes, other computers wait with their changes of the race, so that none
    /// is lost between reading and writing. Nothing while a change is under way here already.
    std::unique_ptr<platform::Transaction> turn();
    /// Every window of the race reads again what it shows of these.
    void notify(Changes what) { Q_EMIT changed(what); }

    /// Once a second: what another computer has stored is told as a change of everything.
    void lookForForeignChanges();

    /// From now on other computers can see that the race is open.
    void showAsOpen();
    /// Known of races that are shown as open, here and there.
    bool isOpenElsewhere() { return presence_ && presence_->isShared(); }

    /// Closes the files while `work` moves, packs or replaces them, and opens them again, in
    /// `folder()` or where `work` says that the race lies now.
    void letGoWhile(const std::function<QString()>& work);

Q_SIGNALS:
    void changed(common::Changes what);

private:
    void open(const QString& folder);

    const Installation& installation_;
    QString folder_;
    QByteArray recordBytes_;
    RegistreCursa record_;
    std::unique_ptr<platform::Database> database_;
    int foreignVersion_ = 0;
    bool isShownAsOpen_ = false;
    std::unique_ptr<platform::Presence> presence_;
};

}
