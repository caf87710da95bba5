/*
 * Builds a trigger area as large as a worn thing's collider, and hands a drag that starts there
 * over to the camera manager for a draggable chosen beforehand.
 */
#include "behaviours/wearables/grip.h"

#include "core/objects/camera_manager.h"

DESCRIBE(Grip, gives).NotSaved().NotInContent("code makes it");

GameObject* Grip::AddTo(KTDraggableObject* worn, KTDraggableObject* gives) {
    auto* object = GameObject::CreateAsleep("Grip", worn->transform);
    object->hideFlags |= GameObject::DontSave;
    object->SetLayer(PhysicsLayer::L_INTERACTIVE());
    // This collider has to be a box. Its size is copied once, so later changes to it don't reach
    // the grip.
    auto* size = As<BoxCollider2D>(worn->Physics()->DraggableCollider());
    auto* area = object->Add<BoxCollider2D>();
    area->SetTrigger(true);
    area->SetSize(size->Size());
    area->SetOffset(size->Offset());
    object->Add<KTClickableObject>()->actAsBackground = false;
    object->Add<Grip>()->gives = gives;
    object->WakeUp();
    return object;
}

void Grip::OnPointerDrag(Vector2 position) {
    if (gives) KTCameraManager::Instance()->SetDraggable(Clickable().get(), gives, position);
}
