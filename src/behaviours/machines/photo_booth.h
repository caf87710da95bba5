#pragma once
#include "behaviours/generic/photo_machine.h"
#include "behaviours/generic/work.h"
#include "core/objects/spawners.h"

// The base of machines that print their photos: booths, scanners, poster printers. It always has paper: the oldest
// photo comes back for that, and one that hangs or is held only when there is no other. A photo that slides out can't
// be taken before it is there; a save puts it there at once. To derive, name the spawner of the paper, and say when a
// photo is taken and where it comes out:
//
//     void WhenLoaded() override { UsePaper(spawner); }
//     void HandlePressed() {
//         if (auto photo = TakePhoto(2)) SlideOut(photo, tray->Position(), 1, 1);
//     }
//
// Photos stay through restarts where their template is made of "studio/Photo".
class PhotoBooth : public KTCMallPhoto {
    COMPONENT(PhotoBooth, KTCMallPhoto)

  protected:
    PhotoBooth() = default;
    void UsePaper(const Ref<KTClickSpawner>& spawner);
    // The next sheet, still as it was; null when there is only the one to be kept.
    Ref<KTDraggableObject> NextSheet();
    Ref<KTDraggableObject> TakePhoto(float quality = 1);
    // After the delay, in so many seconds. There it settles on what is below.
    void SlideOut(KTDraggableObject* sheet, Vector2 place, float delay, float seconds);
    bool IsPrinting() const { return bool(sliding); }

  private:
    Ref<KTClickSpawner> paper;
    Work sliding;
};
