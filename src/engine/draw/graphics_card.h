#pragma once
#include "engine/draw/texture.h"

// The pictures on the graphics card. Reading one from its file takes longer than a frame has, so other threads do it:
// many at once for pictures that must be seen now, a few at a time for pictures near the view. Small pictures share a
// texture on the card. For the files of this folder.
struct GraphicsCard {
    // Brings pictures to the card before it returns. With canWait, a picture that is there, but too small, is used
    // until the larger one has been read.
    static void Upload(std::vector<Texture2D*> textures, bool canWait);
    // Threads begin to read the largest of these pictures now, and the others later. The frames go on meanwhile.
    static void ReadSoon(std::vector<Texture2D*> textures);
    // The same, but only a few at a time, the last one first. These pictures replace those of the last call.
    static void ReadAhead(std::vector<Texture2D*> textures);
    static void ContinueReading();  // once a frame
    // When the pictures take too much memory, removes those from files that were drawn longest ago.
    static void RemoveIdlePictures();

    // A picture from a file is made smaller before it goes to the card, as far as nobody can see it: its width and
    // height are halved, at most as often as everything that draws the picture allows.
    static constexpr int kMostHalvings = 4;
    static void AllowHalvings(Texture2D& texture, int times);
    static bool IsSharp(Texture2D& texture);   // it is on the card, and large enough for everything that draws it
    static bool IsOpaque(Texture2D& texture);  // everywhere; false as long as it isn't on the card
    static Rect PartOf(Texture2D& texture);    // which part of its texture on the card the picture has, 0 to 1
    // From now on the picture shares its texture with no other one: some shaders need a whole texture.
    static void StopSharing(Texture2D& texture);

  private:
    static void UploadNow(std::vector<Texture2D*> textures);
    static void FinishOneReading();
    static void StartReadings(size_t most);
};
