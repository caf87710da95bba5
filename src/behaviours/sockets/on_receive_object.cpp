/*
 * Hands the six settings of the socket's switch to DESCRIBE.
 */
#include "behaviours/sockets/on_receive_object.h"

DESCRIBE(KTCHomeOnReceiveObject, items, disableObject, colorPs, soundController, negateCurrentValue,
         disableFirstReceive);
