/*
 * Describes the types for room pictures to the engine, without logic.
 */
#include "shell/runtime_resources.h"

DESCRIBE(KTRuntimeResources, transparentSprite)
.NotSaved();
DESCRIBE(RuntimeResourceBase);
