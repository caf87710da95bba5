#include "behaviours/machines/photo_booth.h"

#include "core/objects/spawners.h"
#include "engine/animate/tween.h"

DESCRIBE(PhotoBooth)
.NotSaved();

void PhotoBooth::UsePaper(const Ref<KTClickSpawner>& spawner) {
    paper = spawner;
    sheets.Find(spawner);
}

Ref<KTDraggableObject> PhotoBooth::NextSheet(const KTDraggableObject* kept) {
    if (!paper) return nullptr;
    sheets.Refill([kept](const KTDraggableObject* sheet) { return sheet == kept || sheet->CurrentSocketParent(); });
    sheets.Refill([kept](const KTDraggableObject* sheet) { return sheet == kept; });
    if (!paper->GenerateNewItem()) return nullptr;
    auto sheet = paper->SpawnedDraggable();
    sheets.HandleGiven(sheet);
    return sheet;
}

Ref<KTDraggableObject> PhotoBooth::TakePhoto(float quality) {
    auto photo = NextSheet();
    if (photo) Capture(photo, quality);
    return photo;
}

void PhotoBooth::SlideOut(KTDraggableObject* sheet, Vector2 place, float delay, float seconds) {
    sliding.Finish();
    Ref<KTDraggableObject> page = sheet;
    Tween::MoveTo(sheet, place, seconds).Delay(delay).Ease(Ease::Linear);
    sliding.Begin(this, delay + seconds, [page, place] {
        if (!page) return;
        Tween::Stop(page);
        page->SetWorldPosition(place);
        page->BeginDrop();
    });
    sliding.lock.CloseAll(sheet);
}
