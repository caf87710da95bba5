/*
 * Photographs the room and puts the result on a sheet of paper. The paper version finds the pixel
 * size, hides the paper and calls the size version, which works the camera and names the photo.
 */
#include "behaviours/machines/photo_machine.h"

#include "behaviours/machines/photo.h"

DESCRIBE(KTCMallPhoto, rCamera, handleCameraEnabled, readableTexture, noSpriteWidth, noSpriteHeight, templates, ids,
         currentIdIndex)
    .Private({"templates"})
    .NotSaved()
    .NotInContent("photo booths and the like are made of it");

void KTCMallPhoto::Capture(KTDraggableObject* paper, float quality) {
    auto renderer = paper && paper->Sprites() ? paper->Sprites()->MainSprite() : nullptr;
    if (!renderer) return;
    Vector2Int size{int(noSpriteWidth), int(noSpriteHeight)};
    if (auto shown = renderer->GetSprite()) size = Photo::PixelsOf(shown);
    paper->SetActive(false);
    auto photo = Capture(size.x, size.y, quality);
    if (photo) renderer->SetSprite(photo);
    paper->SetActive(true);
}

Ref<Sprite> KTCMallPhoto::Capture(int width, int height, float quality) {
    if (rCamera.IsAssigned()) cam = rCamera.Target()->Get<Camera>();
    // 42 pixels at quality 2 become 84, while 42 at 0.02 are cut to 0 and give null; the paper
    // then keeps the picture it had.
    width = int(float(width) * quality);
    height = int(float(height) * quality);
    if (!cam || width <= 0 || height <= 0) return nullptr;
    cam->SetEnabled(true);
    auto photo = Photo::Print(cam->Photograph(width, height), quality);
    if (handleCameraEnabled) cam->SetEnabled(false);
    if (!ids.empty()) {
        // With ids 7 and 8 and index 1 the photo is called 8, and the index goes back to 0.
        int turn = Wrap(currentIdIndex, ids.size());
        photo->name = std::to_string(ids[turn]);
        currentIdIndex = Wrap(turn + 1, ids.size());
    }
    return photo;
}
