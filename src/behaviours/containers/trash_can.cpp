#include "behaviours/food/food_item.h"
#include "core/game/sound_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/response.h"

namespace {

// A trash can. Things that it receives go back to their own places.
class KTETrash : public KTResponse {
    COMPONENT(KTETrash, KTResponse)
    Ref<AudioClip> throwSound;

    void OnReceivedObject(KTDraggableObject* draggable) override {
        auto* tag = draggable->ContainsTagType(Socket()->socketTag.name);
        if (!tag || !tag->enterClip) PlaySound(throwSound);
        StartRoutine(DisableObject(draggable));
    }

    Routine DisableObject(Ref<KTDraggableObject> draggable) {
        co_await FrameEnd();
        if (!draggable) co_return;
        Socket()->Remove(draggable);
        for (Ref<KTDraggableObject> inside : draggable->gameObject->AllBelow<KTDraggableObject>())
            if (inside && inside != draggable) inside->DestroyMe();
        auto food = draggable->Get<KTEFoodItem>();
        if (food && food->destroyForever)
            Destroy(draggable->gameObject);
        else
            draggable->DestroyMe();
    }
};
DESCRIBE(KTETrash, throwSound);

}  // namespace
