/*
 * Describes the fields that limit what two places in a socket take.
 */
#include "behaviours/sockets/socket_target.h"

DESCRIBE(KTEMultipleSocketTarget, maxAcceptedItems);
DESCRIBE(KTESimpleSensitiveTargetLists, maxAcceptedItems, IDList);
