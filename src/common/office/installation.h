#pragma once
#include "common/race/race_kind.h"
#include "platform/text/text.h"

#include <QString>
#include <QStringList>

namespace common {

struct RegistreCursa;

/// Which program this is: the same code with another name, language and colour.
struct Edition {
    QString name; ///< "Tascor", "Brunvel"
    platform::Language language;
    QString tint; ///< of the band at the top of each window
};
inline const Edition tascor{"Tascor", platform::Language::catalan, "#FCFFC8"};
inline const Edition brunvel{"Brunvel", platform::Language::spanish, "#DAF6E5"};

/// Chosen in the start window; changes titles and pictures.
enum class Sport { cycling, triathlon, duathlon, mountain };

/// Whose races have legs, with a time for each.
constexpr bool hasLegs(Sport sport)
{
    return sport == Sport::triathlon || sport == Sport::duathlon;
}

/// Full paths of the program's folders, in the order of the folder table.
struct Folders {
    QString unitat; ///< the drive, "C:"
    QString programa;
    QString cursa; ///< one-day races
    QString challenge;
    QString cursa2; ///< only its name is used
    QString challengePista;
    QString pista;
    QString volta; ///< stage races
    QString ajuda;
    QString dades;
    QString punts;
    QString seleccions;
    QString btt;
    QString seleccionsChallenge;
    QString desempats;
    QString imatges;
    QString castella;
    QString catala;
    QString angles;
    QString frances;
    QString euskera;
    QString galego;
    QString copies;
    QString masters;
    QString premis;
    QString plantilles; ///< empty databases for new races
    QString impresio; ///< reports of the race in work
    QString reglaments;
    QString transferencia; ///< what screens and second computers read
    QString lectures; ///< that of the programs on the usual drive, where timing systems leave their reads

    /// Those of the drive in work.
    static Folders read(platform::Language language);
};

/// What is the same for every race on this computer. Nothing changes once the start window has closed.
class Installation {
public:
    /// That of the drive in work: installs what is missing, then reads the folder table, lists and settings.
    static Installation open(const Edition& edition);

    const Edition& edition() const { return edition_; }
    const Folders& folders() const { return folders_; }
    Sport sport() const { return sport_; }
    /// 0: riders are told apart by the identity number, 1: by the UCI ID.
    int tipusDNI() const { return tipusDNI_; }

    /// The words of the race types and categories, position 1 first.
    const QStringList& raceTypes() const { return raceTypes_; }
    const QStringList& raceCategories() const { return raceCategories_; }
    RaceType raceType(const QString& word) const;
    RaceCategory raceCategory(const QString& word) const;
    RaceKind kindOf(const RegistreCursa& record) const;
    QString word(RaceType type) const { return raceTypes_.value(int(type) - 1); }
    QString word(RaceCategory category) const { return raceCategories_.value(int(category) - 1); }

    /// A page of help or a rule book, in the edition's language where there is one.
    QString helpFile(const QString& name) const;

    /// For the start window, before anything else is open.
    static void storeSport(const Folders& folders, Sport sport);
    /// In force from the next start on.
    static void storeTipusDNI(const Folders& folders, int kind);
    /// As stored now, which may be another one than is in force.
    static int storedTipusDNI(const Folders& folders);

private:
    Edition edition_;
    Folders folders_;
    Sport sport_ = Sport::cycling;
    int tipusDNI_ = 0;
    QStringList raceTypes_;
    QStringList raceCategories_;
};

}
