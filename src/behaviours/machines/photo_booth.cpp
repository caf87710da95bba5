/*
 * Prints photos on sheets from the paper spawner: TakePhoto fetches a sheet and has the inherited
 * camera code draw on it, and SlideOut tweens a sheet out under a timed work of its own.
 */
#include "behaviours/machines/photo_booth.h"

#include "core/objects/spawners.h"
#include "engine/animate/tween.h"

DESCRIBE(PhotoBooth).NotSaved();

void PhotoBooth::UsePaper(const Ref<KTClickSpawner>& spawner) { paper = spawner; }

Ref<KTDraggableObject> PhotoBooth::NextSheet() {
    return paper && paper->GenerateNewItem() ? paper->SpawnedDraggable() : nullptr;
}

Ref<KTDraggableObject> PhotoBooth::TakePhoto(float quality) {
    auto photo = NextSheet();
    if (photo) Capture(photo, quality);
    return photo;
}

void PhotoBooth::SlideOut(KTDraggableObject* sheet, Vector2 position, float delay, float seconds, bool falls) {
    auto& way = slidingPhotos.Of(sheet);
    Ref<KTDraggableObject> page = sheet;
    Tween::MoveTo(sheet, position, seconds).Delay(delay).Ease(Ease::Linear);
    // With delay 1 and seconds 1 the work ends at 2. The tween is stopped before the final
    // position is set, or it could still move the sheet on.
    way.Begin(this, delay + seconds, [page, position, falls] {
        if (!page) return;
        Tween::Stop(page);
        page->SetWorldPosition(position);
        if (falls) page->BeginDrop();
    });
    way.lock.CloseAll(sheet);
}
