#include "locations/beach/water.h"

#include "behaviours/characters/character.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "ui/gifts.h"

DESCRIBE_WITH_UNUSED(KTCWater, splashSound, surfboardMovingSound, volume, wave, waterEffectsContainer, water_splash,
                     UNUSED_FIELD(List<Ref<GameObject>>, waves), leftLimit, rightLimit, width, height,
                     heartPrefab);

void LetHeartRise(const Ref<GameObject>& heartPrefab, Component* from, Vector2 place, float distance) {
    if (!heartPrefab || !KTGiftsManager::Instance() || !KTGiftsManager::Instance()->GetRandomGift()) return;
    Ref<GameObject> heart = Instantiate(heartPrefab, Vector3(place), {}, from->transform);
    heart->hideFlags |= GameObject::DontSave;
    Tween::MoveBy(heart, {0, distance}).Ease(Ease::OutElastic);
    from->After(1, [heart] {
        if (heart) heart->Get<KTCHeart>()->EnableMe();
    });
}

void KTCWater::Start() {
    Super::Start();
    if (auto picture = Get<SpriteRenderer>()) picture->SetSize({width, height});
    surfboardAC = LoopSound(surfboardMovingSound, 0.5f);
}

void KTCWater::WhenLoaded() {
    Super::WhenLoaded();
    for (auto* child : transform->Children())
        if (auto thing = child->Get<KTDraggableObject>(); thing && IsBoard(thing)) AddBoard(thing);
}

void KTCWater::HandleCatch(KTDraggableObject* thing) {
    PlaySoundHere(splashSound, volume);
    if (water_splash) {
        Ref<GameObject> splash =
            Instantiate(water_splash->gameObject, {thing->WorldPosition().x, SurfaceHeight(), 0}, {}, transform);
        splash->hideFlags |= GameObject::DontSave;
        splash->Get<KTEObjectAnimation>()->PlayTheAnimation();
        Destroy(splash, 0.7f);
    }
    if (IsFish(thing)) StartRoutine(Sink(thing));
    if (!IsBoard(thing)) return;
    auto data = thing->Get<KTEDataHolder>();
    data->ints = int((SurfaceHeight() - Depth(thing)) * 10000);
    data->floats = kNoPlaceYet;
    AddBoard(thing);
}

GameObject* KTCWater::Wavelet(KTDraggableObject* thing) {
    if (!wave || IsFish(thing)) return nullptr;
    auto container = waterEffectsContainer.Target();
    auto* strip = Instantiate(wave, {thing->WorldPosition().x, SurfaceHeight(), 0}, {},
                              container ? container->transform : transform);
    strip->hideFlags |= GameObject::DontSave;
    float wide = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width + 0.2f;
    for (auto* picture : strip->AllWithin<SpriteRenderer>(Inactive::Include))
        picture->SetSize({wide, picture->Size().y});
    return strip;
}

// ---- fish

Routine KTCWater::Sink(Ref<KTDraggableObject> fish) {
    co_await Seconds(0.3f);
    if (!fish || fish->IsMoving()) co_return;
    Vector2 place = fish->WorldPosition();
    fish->Physics()->DraggableCollider()->SetEnabled(true);
    fish->DestroyMe();
    if (Random::Value() > 0.5f) LetHeartRise(heartPrefab, this, place, 1.3f);
}

// ---- boards

bool KTCWater::IsBoard(const KTDraggableObject* thing) {
    auto data = thing->Get<KTEDataHolder>();
    return data && data->strings.find("surfboard") != std::string::npos;
}

void KTCWater::AddBoard(KTDraggableObject* board) {
    Listen(board->OnPointerDown, &Self::HandleDown);
    Listen(board->OnPointerHold, &Self::HandleHold);
    Listen(board->OnPointerUp, &Self::HandleUp);
}

static bool IsRidden(const KTDraggableObject* board) { return board->Within<KTECharacterController>(); }

void KTCWater::HandleDown(Object* sender) {
    auto* board = As<KTDraggableObject>(sender);
    if (IsRidden(board)) Effect(board->Within<KTEInstantiateParticleSystem>()).Play();
}

// A board with a rider stays on the water, and follows the finger to the left and right.
void KTCWater::HandleHold(Object* sender, Vector2 finger) {
    auto* board = As<KTDraggableObject>(sender);
    if (!IsRidden(board)) {
        SetSurfboardWaves(board, Waves::None);
        return;
    }
    auto sea = Get<SortingGroup>();  // people in front of the sea stay in front of the board
    board->UpdateSorting(sea->SortingOrder() + 1, sea->SortingLayer());
    auto data = board->Get<KTEDataHolder>();
    float leftmost = LeftEnd() + leftLimit;
    float rightmost = std::max(RightEnd() - rightLimit, leftmost);
    float x = std::clamp(finger.x, leftmost, rightmost);
    auto waves = WavesBetween(data->floats, x);
    data->floats = x;
    board->SetWorldPosition({x, float(data->ints) / 10000 + WaveAt(x)});
    SetSurfboardWaves(board, waves);
    constexpr float kLean = 5;  // degrees
    float lean = 0;
    if (waves == Waves::ToLeft) lean = -kLean;
    if (waves == Waves::ToRight) lean = kLean;
    board->Sprites()->SetLocalRotation(lean);
}

KTCWater::Waves KTCWater::WavesBetween(float lastX, float x) {
    if (lastX == kNoPlaceYet) return Waves::None;
    if (std::abs(x - lastX) < 0.001f) return Waves::AtRest;
    return x < lastX ? Waves::ToLeft : Waves::ToRight;
}

void KTCWater::HandleUp(Object* sender) {
    auto* board = As<KTDraggableObject>(sender);
    SetSurfboardWaves(board, Waves::None);
    board->Sprites()->SetLocalRotation(0);
    if (IsRidden(board) && board->DoNotHaveASocketParent()) {
        auto data = board->Get<KTEDataHolder>();
        float x = data->floats == kNoPlaceYet ? board->WorldPosition().x : data->floats;
        Float(board, WorldToLocal({x, float(data->ints) / 10000}));
        return;
    }
    Unlisten(board->OnPointerDown, &Self::HandleDown);
    Unlisten(board->OnPointerHold, &Self::HandleHold);
    Unlisten(board->OnPointerUp, &Self::HandleUp);
}

void KTCWater::SetSurfboardWaves(const KTDraggableObject* board, Waves waves) {
    bool moving = waves == Waves::ToLeft || waves == Waves::ToRight;
    if (!moving)
        surfboardAC.Stop();
    else if (!surfboardAC.IsPlaying())
        surfboardAC.Play();
    auto& looks = board->Get<KTEDataHolder>()->gameObjectsArray;
    if (looks.size() < 2 || !looks[0] || !looks[1]) return;
    auto& ripples = looks[0];
    auto& wake = looks[1];
    ripples->SetActive(waves == Waves::AtRest);
    wake->SetActive(moving);
    wake->transform->SetLocalScale({waves == Waves::ToLeft ? -1.f : 1, 1, 1});
    wake->transform->SetEuler({});
}

// ---- above and below
namespace {

// Things that are let go in a sea, or close above it, dive. Things that fall from higher land on its surface.
class KTCWaterHelper : public KTBehaviour {
    COMPONENT(KTCWaterHelper, KTBehaviour)
    List<Ref<KTDraggableObject>> draggedObjects;  // which fingers hold now

    void Update() override {
        List<Ref<KTDraggableObject>> held;
        for (auto* input : KTCameraManager::Instance()->GetCurrentObjects()) {
            auto* thing = As<KTDraggableObject>(input);
            if (!thing) continue;
            held.push_back(thing);
            bool isNew = !IsListed(draggedObjects, held.back());
            if (isNew) ListenOnce(thing->OnPointerUp, &Self::CheckStuff);
        }
        draggedObjects = std::move(held);
    }

    void BeforeSave() override { draggedObjects.clear(); }

  private:
    void CheckStuff(Object* sender) {
        constexpr float kClose = 0.5f;
        auto thing = As<Component>(sender)->Get<KTDraggableObject>();  // the sender may be a handle
        auto support = thing->Physics()->SupportCollider();
        for (auto* water : KTCWater::FindAll())
            Physics2D::IgnoreCollision(support, water->SurfaceCollider(),
                                       support->GetBounds().Min().y - water->SurfaceHeight() < kClose);
    }
};
DESCRIBE(KTCWaterHelper, draggedObjects);

// The ground of a sea. Things that sink down to it come up again.
class KTCBeachBottomCollider : public KTBehaviour {
    COMPONENT(KTCBeachBottomCollider, KTBehaviour)
    void Start() override { Listen(Get<KTPlacementCollider>()->OnCollision, &Self::HandleCollision); }

  private:
    void HandleCollision(const Collision2D& collision) {
        Ref<KTDraggableObject> thing = collision.otherObject->Get<KTDraggableObject>();
        if (!thing || thing->IsMoving()) return;
        for (auto* water : KTCWater::FindAll()) {
            Physics2D::IgnoreCollision(thing->Physics()->SupportCollider(), water->SurfaceCollider(), false);
            float x = thing->WorldPosition().x;
            if (x > water->LeftEnd() - 1 && x < water->RightEnd() + 1 && !water->Carries(thing)) water->LetRise(thing);
        }
    }
};
DESCRIBE(KTCBeachBottomCollider);

// A pool between rocks, in which the tide has left some water.
class KTCBeachWater : public Floating {
    COMPONENT(KTCBeachWater, Floating)
    Ref<Transform> waterEffectsContainer;
    Ref<GameObject> wave;
    Ref<AudioClip> splashSound;

  protected:
    float Depth(KTDraggableObject* thing) const override { return std::min(Super::Depth(thing), 0.4f); }
    void HandleCatch(KTDraggableObject*) override { PlaySound(splashSound); }
    GameObject* Wavelet(KTDraggableObject* thing) override {
        if (!wave) return nullptr;
        auto* strip = Instantiate(wave, {thing->WorldPosition().x, SurfaceHeight(), 0}, {}, waterEffectsContainer);
        strip->hideFlags |= GameObject::DontSave;
        auto picture = strip->Within<SpriteRenderer>();
        picture->SetSize(
            {KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width + 0.2f, picture->Size().y});
        return strip;
    }
};
DESCRIBE(KTCBeachWater, waterEffectsContainer, wave, splashSound).NotSaved();

}  // namespace
