#include "behaviours/sockets/socket_target.h"

DESCRIBE(KTEMultipleSocketTarget, maxAcceptedItems);
