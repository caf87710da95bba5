/*
 * Water comes in as drops and goes out by drinking, and the scale of growThis is the only measure
 * of how much there is. YRain releases the drops one by one, each drop looks for the bowl along
 * its way and calls CatchDrop, and Gather brings them back for the next round. Holding the bowl
 * over a matching mouth starts Drink, which shrinks the water frame by frame until it is gone or
 * StopDrinking ends it.
 */
#include "behaviours/things/cave_bowl.h"

#include "core/game/sound_manager.h"
#include "core/objects/hovering.h"
#include "engine/math/random.h"

DESCRIBE(KTEBowlFromCave, mouth, petMouth, growThis, alreadyCalled, isOver, drinkingSound);

void KTEBowlFromCave::CatchDrop() {
    constexpr float kDrop = 0.07f;
    // The test comes before the growth, so the scale can pass 1 a little: from 0, the fifteenth
    // drop takes it from 0.98 to 1.05.
    if (growThis->LocalScale().x < 1) growThis->SetLocalScale(growThis->LocalScale() + Vector3(kDrop, kDrop, 0));
}

void KTEBowlFromCave::OnOverHoverHold(KTHovering* hover) {
    isOver = isOver || hover->hoverTag == mouth.hoverTag || hover->hoverTag == petMouth.hoverTag;
    if (!isOver || alreadyCalled) return;
    // Keeps later calls from starting a second Drink beside the first. It stays true when the bowl
    // runs dry, so new water is drunk only after StopDrinking has reset it.
    alreadyCalled = true;
    StartRoutine(Drink());
}

Routine KTEBowlFromCave::Drink() {
    constexpr float kSip = 0.02f;  // taken from the water in each frame
    // From a scale of 0.5 this takes about 25 frames, with gulps at frames 0, 10 and 20. The clamp
    // to 0 keeps the scale from turning negative.
    for (int frame = 0; growThis->LocalScale().x > 0; ++frame) {
        if (frame % 10 == 0) gulp.Play();
        Vector3 size = growThis->LocalScale();
        growThis->SetLocalScale({std::max(size.x - kSip, 0.f), std::max(size.y - kSip, 0.f), size.z});
        co_await NextFrame();
    }
}

void KTEBowlFromCave::StopDrinking() {
    alreadyCalled = isOver = false;
    StopAllRoutines();
}

namespace {

// A drop that falls. In the bowl of a cave it adds to the water.
class KTERainDrop : public KTInteractive {
    COMPONENT(KTERainDrop, KTInteractive)
    Ref<AudioClip> dropletSound;

    void OnEnable() override { initPosition = WorldPosition(); }
    void OnAir() override {
        // The line covers the whole way from the start, so a fast drop that is already past the
        // bowl still hits it.
        for (auto& hit : Physics2D::LinecastAll(initPosition, WorldPosition(), LayerMask::Of("L_SOCKET"))) {
            if (hit.collider->gameObject->GetName() != "OldBowlSocketParent_socket") continue;
            if (auto drip = KTSoundManager::Instance()->GetAt(WorldPosition(), dropletSound)) drip->Play();
            if (auto bowl = hit.collider->Within<KTEBowlFromCave>()) bowl->CatchDrop();
            SetActive(false);
            return;
        }
    }

  private:
    Vector2 initPosition;  // where it begins to fall
};
DESCRIBE(KTERainDrop, dropletSound);

// Lets drops fall one after the other, and gathers them when all are down.
class KTERaindropController : public KTBehaviour {
    COMPONENT(KTERaindropController, KTBehaviour)
    List<RGameObject> rainRCompList;

    void WhenPaused() override { Gather(); }
    void Start() override { StartRoutine(YRain()); }

  private:
    static Wait RandomPause() { return Seconds(float(2 + Random::Index(3))); }
    Routine YRain() {
        if (rainRCompList.empty()) co_return;
        co_await Until([this] { return std::ranges::any_of(rainRCompList, &RGameObject::IsAssigned); });
        while (true) {
            Gather();
            for (size_t i = 0; i < rainRCompList.size(); ++i) {
                co_await RandomPause();
                auto drop = rainRCompList[i].Target();
                if (!drop) continue;
                drop->SetActive(true);
                drop->Get<KTDraggableObject>()->BeginDrop();
            }
            // Gives the last drop time to fall before Gather pulls it back.
            co_await RandomPause();
        }
    }

    void Gather() {
        for (auto& linked : rainRCompList) {
            auto drop = linked.Target();
            if (!drop) continue;
            auto thing = drop->Get<KTDraggableObject>();
            thing->StopFalling();
            thing->Physics()->SetKinematic(true);
            thing->Physics()->DraggableCollider()->SetEnabled(false);  // nobody picks up a drop
            drop->transform->SetParent(transform);
            // The drop must be in place before YRain activates it, because OnEnable then records
            // this position as the start of its fall.
            drop->transform->SetLocalPosition({});
            drop->SetActive(false);
            thing->UpdateSorting(500, SpriteLayer::S_INTERACTIVE);
        }
    }
};
DESCRIBE(KTERaindropController, rainRCompList);

}  // namespace
