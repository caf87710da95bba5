#include "ui/bottom_menu.h"

DESCRIBE(BottomMenu, wall, maxOffset, yOffset, spaceBetwenObjects, isVisible, isClosing);
