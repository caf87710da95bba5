#pragma once
#include <GLES3/gl3.h>

#include "engine/draw/camera.h"

// OpenGL for the files of this folder.
namespace gl {

constexpr int kTextures = 3;  // that one call can draw with

// Makes the town's one context on first use. False, after one line in the log, on a machine that can't draw.
bool Ready();

// Leads all drawing into a part of a picture, in pixels, until the scope ends. Not within another one.
struct Target {
    Target(RenderTexture& picture, Rect area);
    ~Target();
};
void Clear(Color color);

bool IsOpaque(Texture2D& texture);  // everywhere; false as long as it isn't on the card
// Pictures share textures there: which part of its own this one is, 0 to 1.
Rect PartOnCard(Texture2D& texture);
void GiveOwn(Texture2D& texture);  // from now on, for a shader that needs all of a texture
// A picture from a file is made smaller before it goes to the card, as far as nobody who draws it can tell: its sides
// are halved, at most as often as all of them allow.
constexpr int kMostHalvings = 4;
void AllowHalvings(Texture2D& texture, int times);
bool IsOnCard(Texture2D& texture);  // as fine as that
// Brings pictures there. One that is there, but not fine enough, can wait: it is seen as it is until it has been read.
void Upload(std::vector<Texture2D*> textures, bool canWait);
// Has the largest of them read from now on, while frames are busy with something else, and the others later.
void ReadBeside(std::vector<Texture2D*> textures);

}  // namespace gl
