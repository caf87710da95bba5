#include "shell/main_canvas.h"

DESCRIBE(UICanvasMainScene)
.NotSaved();
