#include "behaviours/play/disc.h"

DESCRIBE(KTEDisc, clipIndex);
