#include "locations/amusement/trigger.h"

DESCRIBE(KTCVimble1Trigger).NotSaved();
