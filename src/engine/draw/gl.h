#pragma once
#include <GLES3/gl3.h>

#include "engine/draw/camera.h"

// OpenGL for the files of this folder.
namespace gl {

constexpr int kTextures = 3;  // the most that one draw call can use

// Makes the town's one context on first use. False, after one line in the log, on a machine that can't draw.
bool Ready();

// Until its scope ends, all drawing goes into a part of a picture, in pixels. There may be only one at a time.
struct Target {
    Target(RenderTexture& picture, Rect area);
    ~Target();
};
void Clear(Color color);

bool IsOpaque(Texture2D& texture);  // everywhere; false as long as it isn't on the card
// Pictures share textures on the card. Answers which part of its texture this picture has, 0 to 1.
Rect PartOnCard(Texture2D& texture);
void GiveOwn(Texture2D& texture);  // from now on it shares none: some shaders need a whole texture
// A picture from a file is made smaller before it goes to the card, as far as nobody can see it: its width and height
// are halved, at most as often as everything that draws it allows.
constexpr int kMostHalvings = 4;
void AllowHalvings(Texture2D& texture, int times);
bool IsOnCard(Texture2D& texture);  // and large enough for all that draw it
// Brings pictures to the card. canWait: one that is there, but too small, is used until the larger one has been read.
void Upload(std::vector<Texture2D*> textures, bool canWait);
// Other threads begin to read the largest of these pictures now, while the frames go on. The others follow later.
void ReadBeside(std::vector<Texture2D*> textures);

}  // namespace gl
