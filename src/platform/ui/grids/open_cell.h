#pragma once

namespace platform {

class Grid;

/// Before a button that counts with what the grid shows, or leaves its window: takes what was typed into a cell
/// that is still open, as Enter does. False when it was refused: then the cell stays open.
bool takesOpenCell(Grid& grid);

}
