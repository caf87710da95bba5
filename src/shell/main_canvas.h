#pragma once
#include "core/game/singletons.h"

// The canvas above the game that holds its messages. The back key works only while there is one.
class UICanvasMainScene : public MonoSingleton<UICanvasMainScene> {
    COMPONENT(UICanvasMainScene, MonoSingleton<UICanvasMainScene>)
};
