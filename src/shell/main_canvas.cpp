#include "shell/main_canvas.h"

#include "core/game/surroundings.h"

DESCRIBE(UICanvasMainScene)
.NotSaved();

static const struct : ISurroundings {
    bool HasCanvas() const override { return bool(UICanvasMainScene::Instance()); }
} surroundings;
