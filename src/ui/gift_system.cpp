#include "ui/gift_system.h"

DESCRIBE(KTGiftSystem)
.NotSaved();
