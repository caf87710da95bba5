#pragma once
#include "core/script.h"
#include "engine/draw/camera.h"

// Takes photographs with a camera of its room, which sees what is before it. The base of photo booths and the like.
// Paper with a KTETextureSaver above it keeps its photo through a restart.
class KTCMallPhoto : public KTBehaviour {
    COMPONENT(KTCMallPhoto, KTBehaviour)

    RGameObject rCamera;
    bool handleCameraEnabled = true;                // the camera is on only while it takes a photo
    bool readableTexture = true;                    // keeps a copy that scripts can read
    float noSpriteWidth = 42, noSpriteHeight = 42;  // pixels, on paper that shows nothing yet
    std::vector<Ref<Sprite>> templates;             // only kept
    std::vector<int> ids;                           // the names of the photos, in turn
    int currentIdIndex = 0;

    // Onto the paper, which isn't seen on it.
    void Capture(KTDraggableObject* paper, float quality = 1);
    // Width and height in pixels at quality 1, whatever the quality is.
    Ref<Sprite> Capture(int width, int height, float quality = 1);

  protected:
    Ref<Camera> cam;
};
