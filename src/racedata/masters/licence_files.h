#pragma once
#include "platform/reached.h"
#include "platform/text/text.h"
#include "racedata/rider.h"

#include <functional>

/// Federations send their licence holders as text files. Each fills a master of its own, which
/// it replaces whole.
namespace racedata {

/// What a line depends on besides itself.
struct LicenceContext {
    int year; ///< youth categories follow the age in this year
    int tipusDNI = 0; ///< 1: riders are told apart by their licence, not by the identity number
};

struct Licence {
    Rider rider;
    QChar tipus; ///< kind of licence; in the Balearic file "C" road and "B" mountain bike
};

struct LicenceForm;

/// A federation, or another source, and the master that it fills.
struct LicenceSource {
    QString table;
    platform::Text contingut; ///< what the question before emptying says is to come
    QString fitxer; ///< the file's usual name
    QString historial; ///< the beginning of the line in the history of loads
    QString columnaData; ///< where the masters keep the day of the load; may be missing
    const LicenceForm* form;
};
/// Nothing for a master that no file fills.
const LicenceSource* licenceSource(const QString& table);

/// A licence file that has been read through once, so that the operator knows what it brings
/// before anything is replaced.
class LicenceFile {
public:
    /// Throws a Failure when there is no readable file.
    static LicenceFile read(const QString& path, const LicenceSource& source, const LicenceContext& context);

    int riders() const { return riders_; }
    struct LeftOut {
        int number; ///< in the file, from 1
        QString text;
        bool isShort; ///< it lacks fields; else it names nobody
    };
    /// Lines that are not empty and bring no rider: a heading, garbled ones and half a last line among them.
    const std::vector<LeftOut>& leftOut() const { return leftOut_; }
    int notUnderstood() const { return int(leftOut_.size()); }
    /// Lines that bring a rider, but with words where this federation has numbers.
    int doubtful() const { return doubtful_; }
    /// Categories come from the code and the age; else the file names them.
    bool hasCategoriesByYear() const { return hasCategoriesByYear_; }
    /// No text at all, but what a spreadsheet program stores.
    bool isWorkbook() const { return text_.startsWith(u"PK"); }
    const LicenceSource& source() const { return *source_; }

    /// Calls `take` for each rider, as long as it answers true.
    void each(const std::function<bool(const Licence&)>& take) const;

private:
    LicenceFile(const LicenceSource& source, const LicenceContext& context)
        : source_(&source)
        , context_(context)
    {
    }

    const LicenceSource* source_;
    LicenceContext context_;
    QString text_;
    int riders_ = 0;
    int doubtful_ = 0;
    bool hasCategoriesByYear_ = false;
    std::vector<LeftOut> leftOut_; ///< in the order of the file
};

struct LoadedMaster {
    int riders = 0; ///< 0 when nothing has changed
    QStringList avisos; ///< what could not be written beside the masters: their history, lists of bibs
};
/// Replaces the master by the riders of the file and keeps the old ones, if there are any, in the
/// automatic backup: all of it or nothing. Nothing changes without riders, or when `reached` stops it.
LoadedMaster carregaFitxerLlicencies(
    const QString& masters, const LicenceFile& file, const platform::Reached& reached = {});

/// The masters keep the day on which each of them was last loaded or merged. `columna` may be missing: not every
/// federation has one.
void anotaData(platform::Transaction& transaction, const QString& columna);
/// Adds a line "message date - time" to the history of loads and merges beside the masters; of
/// 2000 lines the oldest goes.
void anotaHistorial(const QString& masters, const QString& message);

}
