/*
 * Describes maxAcceptedItems, the field that limits how many children the target takes.
 */
#include "behaviours/containers/socket_target.h"

DESCRIBE(KTEMultipleSocketTarget, maxAcceptedItems);
