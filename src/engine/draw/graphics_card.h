#pragma once
#include "engine/draw/texture.h"

// Brings pictures to the graphics card. Reading one from its file takes longer than a frame has, so other threads do
// it: many at once for pictures that must be seen now, a few at a time for pictures near the view. For the files of
// this folder.
struct GraphicsCard {
    // Brings pictures to the card before it returns. With canWait, a picture that is there, but too small, is used
    // until the larger one has been read.
    static void Upload(std::vector<Texture2D*> textures, bool canWait);
    // Threads begin to read the largest of these pictures now, and the others later. The frames go on meanwhile.
    static void ReadSoon(std::vector<Texture2D*> textures);
    // The same, but only a few at a time, the last one first. These pictures replace those of the last call.
    static void ReadAhead(std::vector<Texture2D*> textures);
    static void ContinueReading();  // once a frame
    static void StopReading(const Texture2D& texture);
    // When the pictures take too much memory, removes those from files that were drawn longest ago.
    static void RemoveIdlePictures();

  private:
    static void UploadNow(std::vector<Texture2D*> textures);
    static void StartReading(Texture2D& texture);
    static void FinishReading(Texture2D& texture);  // waits for its end, and brings the picture to the card
    static void FinishOneReading();
    static void StartReadings(size_t most);
};
