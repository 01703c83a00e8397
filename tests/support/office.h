#pragma once
#include "common/race/race.h"
#include "racedata/rider.h"
#include "support/printed.h"

#include <gtest/gtest.h>

namespace test {

/// A computer on which the system is installed.
class Office : public testing::Test {
protected:
    void SetUp() override;

    const common::Installation& installation() const { return *installation_; }

    /// A race of `riders` riders with bibs from 1, none of whom has arrived.
    std::unique_ptr<common::Race> race(int riders, const QString& title = "Cursa de prova");

    std::vector<racedata::Rider> ridersOf(common::Race& race, const QString& rest = "ORDER BY id") const
    {
        return racedata::readRows<racedata::Rider>(
            race.database(), "master", racedata::allColumns<racedata::Rider>(), rest);
    }

private:
    std::optional<common::Installation> installation_;
};

/// An event of two races, each for these categories.
void splitInTwo(common::RegistreCursa& event, const QString& first, const QString& second);

/// For functions that have a word for the operator where nothing should be wrong.
void unexpected(const QString& message);

/// Invented riders with bibs from 1, the same at every call.
std::vector<racedata::Rider> someRiders(int count);

}
