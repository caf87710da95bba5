#pragma once
#include <GLES3/gl3.h>

#include "engine/draw/render_texture.h"

// OpenGL for the files of this folder.
namespace gl {

constexpr int kTextures = 3;  // the most that one draw call can use

// Makes the town's one context on first use. False, after one line in the log, on a machine that can't draw.
bool EnsureContext();

// Until its scope ends, all drawing goes into a part of a picture, in pixels. There may be only one at a time.
struct Target {
    Target(RenderTexture& picture, Rect area);
    ~Target();
};
void Clear(Color color);

}  // namespace gl
