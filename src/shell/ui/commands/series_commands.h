#pragma once
#include "shell/ui/main/main_desk.h"

/// The main window's commands on a whole challenge or stage race, wherever the operator is.
namespace shell {

/// Asks, and which; classifies all its races again and shows the standings after the last.
void recalculateSeries(MainDesk& desk, List list);

/// Asks for a challenge and a surname, and shows in which of its races somebody of that name was entered.
void trobarCorredor(MainDesk& desk);
/// Asks for a challenge, and shows for each of its riders in which races he was marked to score.
void trobarAsterisc(MainDesk& desk);

}
