/*
 * Lists the holder's fields for the engine and adds no logic.
 */
#include "behaviours/things/data_holder.h"

DESCRIBE(KTEDataHolder, bools, boolsArray, ints, floats, strings, colors, gameObjectsArray);
