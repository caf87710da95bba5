/*
 * Names the six fields of its component that DESCRIBE registers.
 */
#include "behaviours/generic/on_receive_object.h"

DESCRIBE(KTCHomeOnReceiveObject, items, disableObject, colorPs, soundController, negateCurrentValue,
         disableFirstReceive);
