/*
 * SpawnPhoto remembers the camera and asks the spawner for an item, and the handler of the
 * spawner's event passes that item to Capture and lets it fall from the camera's position.
 */
#include "behaviours/machines/photo_machine.h"
#include "core/objects/spawners.h"

namespace {

// A photo corner. Its photos fall out below the camera that took them.
class KTCBakeryPhotograph : public KTCMallPhoto {
    COMPONENT(KTCBakeryPhotograph, KTCMallPhoto)
    Event<> OnPhotoTaken;
    Ref<KTClickSpawner> spawner;

    void WhenLoaded() override {
        if (spawner) Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
    }

    void SpawnPhoto(Ref<Object> camera) {
        // Set before the spawner runs, because the handler reads it; while it is null, the photo
        // stays where it was spawned.
        photoCamera = As<Component>(camera);
        if (spawner) spawner->GenerateNewItem();
        OnPhotoTaken();
    }

  private:
    void Spawner_OnDraggableSpawned(KTDraggableObject* photo) {
        Capture(photo);
        photo->Physics()->SetKinematic(false);
        if (photoCamera) photo->SetWorldPosition(photoCamera->transform->Position());
        photo->BeginDrop();
    }

    Ref<Component> photoCamera;
};
DESCRIBE(KTCBakeryPhotograph, spawner);
EVENTS(KTCBakeryPhotograph, OnPhotoTaken);
METHODS(KTCBakeryPhotograph, SpawnPhoto);

}  // namespace
