#pragma once
#include "platform/files/files.h"
#include "racedata/entries/registration.h"
#include "racedata/masters/merging.h"
#include "riders/exchange/keyed_files.h"
#include "riders/exchange/pasting/pasted_rows.h"
#include "riders/exchange/rider_files.h"
#include "support/office.h"

namespace riders {

using platform::Transaction;
using racedata::Rider;

/// A race whose list takes riders from files, and gives them to others.
class Exchange : public test::Office {
protected:
    void SetUp() override
    {
        Office::SetUp();
        race_ = race(3);
        run("INSERT INTO categorias (orden,categoria,Edad_Inicial,Edad_Final,ELITES_SUB23)"
            " VALUES (1,'ELITE',23,99,'*'),(2,'SUB23',19,22,'*')");
    }

    void run(const QString& statement)
    {
        race_->store(common::Change::riders, [&](Transaction& transaction) { transaction.run(statement); });
    }

    QString shown(const QString& columns, const platform::Database* database = nullptr, const QString& table = "master")
    {
        QStringList rows;
        (database ? *database : race_->database())
            .each("SELECT " + QString(columns).replace(",", "||'|'||") + " FROM " + table + " ORDER BY id", {},
                [&](const platform::Row& row) { rows.append(row.text(0)); });
        return rows.join("; ");
    }

    QString file() const { return race_->file("in.csv"); }

    ImportReport take(const ImportFormat& format, const QString& path, const platform::Reached& reached = {})
    {
        ImportTarget target{"master"};
        target.rules = racedata::EntryRules::of(*race_);
        target.masters = {master()};
        target.offer = EntryOffer::of(RiderTable(race_), installation());
        return runImport(race_->database().path(), format, format.read(path), target, reached);
    }

    ImportReport takeText(const ImportFormat& format, const QByteArray& content)
    {
        platform::writeBytes(file(), content);
        return take(format, file());
    }

    racedata::MasterChoice master() const { return racedata::masterOf(*race_); }
    ListRows rows() const { return readByNames(race_->database(), "master"); }

    void addHolders(const QString& table, const std::vector<Rider>& holders)
    {
        racedata::Masters(installation()).store([&](Transaction& transaction) {
            for (Rider holder : holders)
                afegeixCorredor(transaction, table, holder);
        });
    }

    std::shared_ptr<common::Race> race_;
};

}
