#pragma once
#include "behaviours/machines/photo_machine.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"

// The base of machines that print photos: booths, scanners, poster printers. They always have paper, because old photos
// that just lie about come back for it. A photo that slides out can't be taken before it is outside. A save puts it
// there at once. A subclass names the spawner of the paper, and says when a photo is taken and where it comes out:
//
//     void WhenLoaded() override { UsePaper(spawner); }
//     void HandlePressed() {
//         if (auto photo = TakePhoto(2)) SlideOut(photo, tray->Position(), 1, 1);
//     }
//
// Photos are kept after a restart when their template uses "studio/Photo".
class PhotoBooth : public KTCMallPhoto {
    COMPONENT(PhotoBooth, KTCMallPhoto)

  protected:
    PhotoBooth() = default;
    void UsePaper(const Ref<KTClickSpawner>& spawner);
    // The next sheet, not printed yet; null when the spawner has none.
    Ref<KTDraggableObject> NextSheet();
    Ref<KTDraggableObject> TakePhoto(float quality = 1);
    // Slides the sheet to the place, in so many seconds after the delay. Then it falls onto the surface below, or
    // else stays there until somebody takes it.
    void SlideOut(KTDraggableObject* sheet, Vector2 position, float delay, float seconds, bool falls = true);
    bool IsPrinting() const { return bool(slidingPhotos); }

  private:
    Ref<KTClickSpawner> paper;
    TimedWorks slidingPhotos;
};
