/*
 * Registers a component whose events follow its object's switching on and off.
 */
#include "locations/amusement/trigger.h"

DESCRIBE(KTCVimble1Trigger).NotSaved();
EVENTS(KTCVimble1Trigger, onEnable, onDisable);
