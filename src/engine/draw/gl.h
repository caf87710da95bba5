#pragma once
#include <GLES3/gl3.h>

#include "engine/draw/camera.h"

// OpenGL for the files of this folder.
namespace gl {

// Makes the town's one context on first use. False, after one line in the log, on a machine that can't draw.
bool Ready();

// Leads all drawing into a part of a picture, in pixels, until the scope ends. Not within another one.
struct Target {
    Target(RenderTexture& picture, Rect area);
    ~Target();
};
void Clear(Color color);

bool IsOpaque(Texture2D& texture);  // everywhere; false as long as it isn't on the card

}  // namespace gl
