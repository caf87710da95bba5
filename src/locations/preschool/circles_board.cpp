#include "locations/preschool/circles_board.h"

DESCRIBE(CirclesBoard)
.NotPlaced("those who work with it are still to come");

// The track along the top, and the upper ends of the four that lead down from it, where the circles wait.
void CirclesBoard::Start() {
    freeMatrix = {};
    for (int column = 1; column <= 9; ++column) {
        freeMatrix[1][column] = true;
        freeMatrix[2][column] = column % 2 == 0;
    }
}
