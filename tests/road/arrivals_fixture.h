#pragma once
#include "road/arrivals/arrival_book.h"
#include "support/office.h"

namespace road {

/// A race whose riders are as a statement has stored them.
class ArrivalsFixture : public test::Office {
protected:
    void makeRace(int riders) { race_ = race(riders); }
    void sql(const QString& statement)
    {
        race_->store(common::Change::riders, [&](platform::Transaction& transaction) { transaction.run(statement); });
    }
    QString stored(const QString& columns)
    {
        QStringList rows;
        for (const QString& row : race_->database().read("SELECT " + columns + " FROM master ORDER BY id", {},
                 [](const platform::Row& row) { return row.text(0); }))
            rows << row;
        return rows.join(u' ');
    }

    std::shared_ptr<common::Race> race_;
};

}
