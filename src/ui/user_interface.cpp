#include "ui/user_interface.h"

DESCRIBE(KTUserInterface)
.NotSaved();

std::vector<KTUserInterface*> KTUserInterface::interfaces;
