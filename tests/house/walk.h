#pragma once
#include "shell/ui/program.h"
#include "support/desk/clerk.h"
#include "support/desk/desktop.h"
#include "support/printed.h"

#include <gtest/gtest.h>

namespace house {

struct Entrant {
    const char* bib;
    const char* name;
    const char* surname;
    const char* licence;
};

/// The whole program on a computer where it has never run, worked with the officials' keys and in their windows.
class Walk : public testing::Test {
protected:
    void SetUp() override;

    void startTheProgram();
    void endTheProgram();

    const common::Installation& installation() const { return installations_.back(); }

    static void command(const char* window, const char* name);
    /// Of a new rider of the one club.
    static void fillInTheForm(const Entrant& rider);
    /// These columns of a window's main list, once it has rows.
    static QStringList listOf(const char* window, std::initializer_list<int> columns);
    /// Confirms the print dialog; without a printer that opens one PDF.
    void print();

    shell::Installations installations_;
    test::Desktop desktop_;
    test::Clerk clerk_;
};

}
