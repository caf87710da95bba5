/*
 * SpawnPhoto remembers the camera and asks the spawner for a photo, and the spawner's event then
 * captures the picture and lets the photo drop from a free place near that camera.
 */
#include "behaviours/generic/free_place.h"
#include "behaviours/generic/photo_machine.h"
#include "core/game/named_events.h"
#include "core/objects/spawners.h"

namespace {

// A photo corner. Its photos fall out below the camera that took them, one beside the other.
class KTCBakeryPhotograph : public KTCMallPhoto {
    COMPONENT(KTCBakeryPhotograph, KTCMallPhoto)
    Event<> OnPhotoTaken;
    Ref<KTClickSpawner> spawner;

    void WhenLoaded() override {
        if (spawner) Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
    }
    void SpawnPhoto(Ref<Object> camera) {
        // Must be set before the photo is made, because the spawn handler reads it.
        photoCamera = As<Component>(camera);
        if (spawner) spawner->GenerateNewItem();
        OnPhotoTaken();
    }

  private:
    void Spawner_OnDraggableSpawned(Object*, KTDraggableObject* photo) {
        Capture(photo);
        photo->Physics()->SetKinematic(false);
        // Without a camera the photo drops from where the spawner put it.
        if (photoCamera) photo->SetWorldPosition(FreePlace(photo, photoCamera->transform->Position(), 0.9f));
        photo->BeginDrop();
    }
    Ref<Component> photoCamera;
};
DESCRIBE(KTCBakeryPhotograph, spawner);
EVENTS(KTCBakeryPhotograph, OnPhotoTaken);
METHODS(KTCBakeryPhotograph, SpawnPhoto);

}  // namespace
