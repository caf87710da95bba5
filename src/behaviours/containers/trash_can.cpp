/*
 * Plays a sound for a received thing, waits for the end of the frame, then takes the thing out of
 * the socket and removes it with its contents.
 */
#include "behaviours/food/food_item.h"
#include "core/game/sound_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/response.h"

namespace {

// A trash can. Things that it receives go back to their own places.
class KTETrash : public KTResponse {
    COMPONENT(KTETrash, KTResponse)
    Ref<AudioClip> throwSound;

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto* tag = thing->ContainsTagType(Socket()->socketTag.name);
        if (!tag || !tag->enterClip) PlaySound(throwSound);
        StartRoutine(DisableObject(thing));
    }

    Routine DisableObject(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        // The thing may have been destroyed during the wait.
        if (!thing) co_return;
        Socket()->Remove(thing);
        // The search can return the thing itself. It is skipped here, because its food settings
        // decide below how it goes.
        for (Ref<KTDraggableObject> inside : thing->gameObject->AllWithin<KTDraggableObject>())
            if (inside && inside != thing) inside->DestroyMe();
        auto food = thing->Get<KTEFoodItem>();
        if (food && food->destroyForever)
            Destroy(thing->gameObject);
        else
            thing->DestroyMe();
    }
};
DESCRIBE(KTETrash, throwSound);

}  // namespace
