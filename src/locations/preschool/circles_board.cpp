#include "locations/preschool/circles_board.h"

DESCRIBE(CirclesBoard);

// The track along the top, and the upper ends of the four that lead down from it, where the circles wait.
void CirclesBoard::Start() {
    freeMatrix = {};
    for (int column = 1; column <= 9; ++column) {
        freeMatrix[1][column] = true;
        freeMatrix[2][column] = column % 2 == 0;
    }
}
