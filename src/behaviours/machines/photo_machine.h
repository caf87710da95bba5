#pragma once
#include "core/script.h"
#include "engine/draw/camera.h"

// The base of photo booths and the like: takes photographs with a camera that stands in the room. Paper with a
// KTETextureSaver above it keeps its photo after a restart.
class KTCMallPhoto : public KTBehaviour {
    COMPONENT(KTCMallPhoto, KTBehaviour)

    RGameObject rCamera;
    bool handleCameraEnabled = true;                // the camera is on only while it takes a photo
    bool readableTexture = true;                    // not used; saved rooms contain it
    float noSpriteWidth = 42, noSpriteHeight = 42;  // pixels, on paper that shows nothing yet
    List<Ref<Sprite>> templates;                    // not used, either
    List<int> ids;                                  // the photos get these names, one after the other
    int currentIdIndex = 0;

    // Puts a new photo onto the paper. The paper is hidden while the photo is taken.
    void Capture(KTDraggableObject* paper, float quality = 1);
    // Width and height are given in pixels for quality 1, also when the quality is another one.
    Ref<Sprite> Capture(int width, int height, float quality = 1);

  protected:
    Ref<Camera> cam;
};
