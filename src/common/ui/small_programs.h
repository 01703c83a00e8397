#pragma once
#include "common/office/installation.h"
#include "common/office/workbook_order.h"
#include "platform/ui/commands/command.h"

#include <functional>

class QWidget;

/// The programs that lie beside the main one. They are started without arguments, and nobody waits for them.
namespace common {

enum class SmallProgram {
    decoderLink, ///< amb
    spreadsheet, ///< Excel
    upload, ///< Zuzaziv
    qrCode, ///< Qubrix
    startClock, ///< ravod
    stopwatch, ///< Zadidaroza
    timeCalculator, ///< calculadora
};

/// A Failure when it is missing or does not start.
void start(SmallProgram program);
/// The same as the work of a command.
inline std::function<void()> starter(SmallProgram program)
{
    return [program] { start(program); };
}

/// The computer's own calculator. The command is off where there is none.
platform::Command pocketCalculator(const QString& name, const QString& caption);

/// Of a program that runs alone: whether it is open in this installation.
bool isOpen(SmallProgram program, const Folders& folders);

/// In a small program: false while another of its kind is open in this installation, which then comes to the front.
/// A Failure when that one is on another computer.
bool runsAlone(SmallProgram program, const Folders& folders);
/// In a small program: the edition that started it, whose folders it uses.
const Edition& startingEdition();

/// Hands the order to the spreadsheet program. While an earlier one is unread it waits its turn
/// and the window goes on, so two can be ordered one after the other.
void orderWorkbook(QWidget* window, const Folders& folders, const WorkbookOrder& order);

}
