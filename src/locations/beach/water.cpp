/*
 * Lets things float on the sea and on smaller waters, on top of the shared Floating class. When a
 * thing lands, HandleCatch makes the splash, starts a fish on its way down and hooks a surfboard
 * to the pointer events. A board's state between those events lives in its own KTEDataHolder: ints
 * holds its resting height times 10000, floats the last x it was pulled to. Diving takes two
 * partners: KTCWaterHelper lets a released thing pass through a surface, and
 * KTCBeachBottomCollider makes the surfaces solid for it again and sends it up.
 */
#include "locations/beach/water.h"

#include "behaviours/characters/character.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/things/looks_by_place.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/names.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "ui/gifts.h"

DESCRIBE_WITH_UNUSED(KTCWater, splashSound, surfboardMovingSound, volume, wave, waterEffectsContainer, water_splash,
                     UNUSED_FIELD(List<Ref<GameObject>>, waves), leftLimit, rightLimit, width, height, heartPrefab);
METHODS(KTCWater, SetBoardSprite);

// Draws an effect in front of a picture, unless content has placed the effect in front already. Effects that aren't
// below the picture's object have to be in front of that object's whole group.
static void BringInFront(GameObject* effect, const Component* background, int steps) {
    // A sorting group is drawn as one unit, so where there is one, its order counts and not that
    // of a picture inside it.
    auto lookOf = [](const GameObject* object) -> Ref<Sorted> {
        if (auto group = object->Get<SortingGroup>()) return group;
        return object->Get<SpriteRenderer>();
    };
    bool isBelow = effect->transform->IsWithin(background->transform);
    Ref<Sorted> back = isBelow ? background->Get<SpriteRenderer>() : lookOf(background->gameObject);
    auto front = lookOf(effect);
    // With the picture at 5 and 2 steps, an effect at 3 is raised to 7, while one at 9 keeps its
    // order.
    int order = (back ? back->SortingOrder() : 0) + steps;
    if (front && front->SortingOrder() < order) front->SetSortingOrder(order);
}

// Also null without a template or a gifts manager, so callers must expect null. The heart becomes
// a child of "from" and can be used only after a second, when most of its rise is over.
Ref<KTCHeart> LetHeartRise(const Ref<GameObject>& heartPrefab, Component* from, Vector2 place, float distance) {
    if (!heartPrefab || !KTGiftsManager::Instance() || !KTGiftsManager::Instance()->GetRandomGift()) return nullptr;
    Ref<GameObject> heart = Instantiate(heartPrefab, Vector3(place), {}, from->transform);
    heart->hideFlags |= GameObject::DontSave;
    BringInFront(heart, from, 1);
    Tween::MoveBy(heart, {0, distance}).Ease(Ease::OutElastic);
    // The heart may be gone before the second is over, hence the check inside.
    from->After(1, [heart] {
        if (heart) heart->Get<KTCHeart>()->EnableMe();
    });
    return heart->Get<KTCHeart>();
}

// Waters without a surface collider are left out, so callers can hand SurfaceCollider() to the
// physics without a check of their own.
List<KTCWater*> KTCWater::FindAll() {
    auto waters = GameObject::FindAll<KTCWater>(Inactive::Include);
    std::erase_if(waters, [](auto* water) { return !water->SurfaceCollider(); });
    return waters;
}

void KTCWater::Start() {
    Super::Start();
    if (auto picture = Get<SpriteRenderer>(); picture && width > 0 && height > 0) picture->SetSize({width, height});
    surfboardAC = LoopSound(surfboardMovingSound, 0.5f);
}

void KTCWater::WhenLoaded() {
    Super::WhenLoaded();
    for (auto* child : transform->Children()) {
        auto board = child->Get<KTDraggableObject>();
        if (!board || !IsBoard(board)) continue;
        auto& height = board->Get<KTEDataHolder>()->ints;
        // Zero means that no height was stored yet. A board at y = -3.25 gets -32500, which
        // HandleHold and HandleUp divide by 10000 again.
        if (height == 0) height = int(board->WorldPosition().y * 10000);  // content has put it here
        AddBoard(board);
    }
}

void KTCWater::BeforeSave() {
    Super::BeforeSave();
    // Sink waits a moment before it removes a fish, and a save can fall into that wait. WhenLoaded
    // starts no new Sink here, so such a fish is removed now.
    for (auto* fish : gameObject->AllWithin<KTDraggableObject>())
        if (IsFish(fish) && Carries(fish)) fish->DestroyMe();  // it was about to sink
}

void KTCWater::HandleCatch(KTDraggableObject* thing) {
    PlaySoundHere(splashSound, volume);
    if (water_splash) {
        Ref<GameObject> splash =
            Instantiate(water_splash->gameObject, {thing->WorldPosition().x, SurfaceHeight(), 0}, {}, transform);
        splash->hideFlags |= GameObject::DontSave;
        BringInFront(splash, this, 2);
        Listen(splash->Get<KTEObjectAnimation>()->onEndAnimReached, &Self::HandleSplashed);
        splash->Get<KTEObjectAnimation>()->PlayTheAnimation();
    }
    // Sink runs as a routine, so the fish is still there when this method returns.
    if (IsFish(thing)) StartRoutine(Sink(thing));
    if (!IsBoard(thing)) return;
    auto data = thing->Get<KTEDataHolder>();
    // The height is that of the board after it has settled by its depth: caught at y = 2.5 with a
    // depth of 0.5, it stores 20000, which means 2.
    data->ints = int((thing->WorldPosition().y - Depth(thing)) * 10000);
    data->floats = kNoPlaceYet;
    AddBoard(thing);
}

// The sender is the animation component; the whole splash object has to go, not just that
// component.
void KTCWater::HandleSplashed(Object* splash) { Destroy(As<Component>(splash)->gameObject); }

GameObject* KTCWater::Wavelet(KTDraggableObject* thing) {
    auto picture = Get<SpriteRenderer>();  // hides what is below the surface
    // This comes before the return for fish, so they are covered too, and before BringInFront,
    // which reads the new order. The order only grows: a thing at 14 lifts a picture from 10 to
    // 15, and a later thing at 8 leaves it at 15.
    if (picture) picture->SetSortingOrder(std::max(picture->SortingOrder(), thing->SortingOrder() + 1));
    if (!wave || IsFish(thing)) return nullptr;
    auto container = waterEffectsContainer.Target();
    auto* strip = Instantiate(wave, {thing->WorldPosition().x, SurfaceHeight(), 0}, {},
                              container ? container->transform : transform);
    strip->hideFlags |= GameObject::DontSave;
    BringInFront(strip, this, 1);
    // The strip sticks out a little at the sides: a thing 1.5 wide gets waves 1.7 wide. Their
    // height stays that of the template.
    float wide = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width + 0.2f;
    for (auto* part : strip->AllWithin<SpriteRenderer>(Inactive::Include)) part->SetSize({wide, part->Size().y});
    return strip;
}

// ---- fish

Routine KTCWater::Sink(Ref<KTDraggableObject> fish) {
    co_await Seconds(0.1f);
    // During the wait the fish may have been destroyed or picked up again; then it is left alone.
    if (!fish || fish->IsMoving()) co_return;
    Vector2 place = fish->WorldPosition();
    fish->Physics()->DraggableCollider()->SetEnabled(true);
    fish->DestroyMe();
    // About half of the fish bring a heart, if LetHeartRise has one to give. It hangs on the sea
    // and uses the place read above, as the fish is already on its way out.
    if (Random::Value() > 0.5f) LetHeartRise(heartPrefab, this, place, 1.3f);
}

// ---- boards

bool KTCWater::IsBoard(const KTDraggableObject* thing) {
    // The word may stand anywhere and in any case. A true result also promises a KTEDataHolder,
    // which the board methods use without a check.
    auto data = thing->Get<KTEDataHolder>();
    return data && InSmallLetters(data->strings).find("surfboard") != std::string::npos;
}

// HandleUp takes off the same three listeners, so a change to one list needs the same change in
// the other.
void KTCWater::AddBoard(KTDraggableObject* board) {
    Listen(board->OnPointerDown, &Self::HandleDown);
    Listen(board->OnPointerHold, &Self::HandleHold);
    Listen(board->OnPointerUp, &Self::HandleUp);
}

static bool IsRidden(const KTDraggableObject* board) { return board->Within<KTECharacterController>(); }

void KTCWater::HandleDown(Object* sender) {
    auto* board = As<KTDraggableObject>(sender);
    // The first HandleHold after this finds no earlier x to compare with, and so shows no waves
    // yet.
    board->Get<KTEDataHolder>()->floats = kNoPlaceYet;  // a tap leaves it where it is
    auto seat = board->Within<KTSocket>();
    if (seat && seat->FirstChild()) Effect(board->Own<KTEInstantiateParticleSystem>()).Play();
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
    // In narrow water the limits can cross. With ends at 0 and 3 and both limits 2, the right one
    // would be 1, left of the left one at 2; max makes both 2, and the board stays there.
    float rightmost = std::max(RightEnd() - rightLimit, leftmost);
    float x = Clamp(finger.x, leftmost, rightmost);
    // The old x must be read before the next line overwrites it, or every move would look like
    // rest.
    auto waves = WavesBetween(data->floats, x);
    data->floats = x;
    board->SetWorldPosition({x, float(data->ints) / 10000 + WaveAt(x)});
    constexpr float kLean = 5;  // degrees
    float lean = 0;
    if (waves == Waves::ToLeft) lean = -kLean;
    if (waves == Waves::ToRight) lean = kLean;
    board->Sprites()->SetLocalRotation(lean);
    SetSurfboardWaves(board, waves);
}

KTCWater::Waves KTCWater::WavesBetween(float lastX, float x) {
    // The marker is only ever assigned, not calculated, so an exact comparison of floats works.
    if (lastX == kNoPlaceYet) return Waves::None;
    // The x is compared with that of the previous call, not with the start of the pull: 2 to
    // 2.0005 is rest, 2 to 1.9 is a move to the left.
    if (std::abs(x - lastX) < 0.001f) return Waves::AtRest;
    return x < lastX ? Waves::ToLeft : Waves::ToRight;
}

void KTCWater::HandleUp(Object* sender) {
    auto* board = As<KTDraggableObject>(sender);
    SetSurfboardWaves(board, Waves::None);
    board->Sprites()->SetLocalRotation(0);
    // A ridden board outside a socket floats on and keeps its listeners for the next pull.
    // Otherwise they are removed below, and HandleCatch adds them when the board lands again.
    if (IsRidden(board) && board->DoNotHaveASocketParent()) {
        auto data = board->Get<KTEDataHolder>();
        // After a mere tap the marker is still there; used as an x, it would throw the board far
        // off to the left.
        float x = data->floats == kNoPlaceYet ? board->WorldPosition().x : data->floats;
        Float(board, WorldToLocal({x, float(data->ints) / 10000}));
        return;
    }
    Unlisten(board->OnPointerDown, &Self::HandleDown);
    Unlisten(board->OnPointerHold, &Self::HandleHold);
    Unlisten(board->OnPointerUp, &Self::HandleUp);
}

void KTCWater::SetBoardSprite(const Ref<KTDraggableObject>& board) {
    auto looks = board->Get<KTESpriteManager>();
    auto picture = board->Sprites() ? board->Sprites()->MainSprite() : nullptr;
    if (looks && looks->onGround && picture) picture->SetSprite(looks->onGround);
}

void KTCWater::SetSurfboardWaves(const KTDraggableObject* board, Waves waves) {
    bool moving = waves == Waves::ToLeft || waves == Waves::ToRight;
    // HandleHold calls this again and again during a pull, so the loop is started only when it is
    // silent, or it would keep beginning anew.
    if (!moving)
        surfboardAC.Stop();
    else if (!surfboardAC.IsPlaying())
        surfboardAC.Play();
    // The first object is shown while a ridden board rests, the second is the wake behind a moving
    // one. Either may be missing.
    auto& looks = board->Get<KTEDataHolder>()->gameObjectsArray;
    if (looks.size() > 0 && looks[0]) looks[0]->SetActive(waves == Waves::AtRest);
    if (looks.size() < 2 || !looks[1]) return;
    auto& wake = looks[1];
    wake->SetActive(moving);
    // The wake is mirrored for a move to the left.
    wake->transform->SetLocalScale({waves == Waves::ToLeft ? -1.f : 1, 1, 1});
    // HandleHold tilts the board's pictures just before this call; the wake's own rotation goes
    // back to zero.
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
            // The listener is added in the first frame of a hold only. Without this test each
            // further frame would add another CheckStuff for the same release.
            bool isNew = !IsListed(draggedObjects, held.back());
            if (isNew) ListenOnce(thing->OnPointerUp, &Self::CheckStuff);
        }
        // A thing that was let go drops out of the list here, so it counts as new at its next
        // hold.
        draggedObjects = std::move(held);
    }

    // The list is among the described fields. A thing still in it after loading could pass for one
    // that already has its listener.
    void BeforeSave() override { draggedObjects.clear(); }

  private:
    void CheckStuff(Object* sender) {
        constexpr float kClose = 0.5f;
        auto thing = As<Component>(sender)->Get<KTDraggableObject>();  // the sender may be a handle
        auto support = thing->Physics()->SupportCollider();
        // Each surface is set either way, which also undoes an earlier choice. With the surface at
        // 2, a thing whose bottom is at 2.4 falls through, and one at 2.6 lands on it. A bottom
        // below the surface gives a negative distance and passes too.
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
        // Takes back what CheckStuff switched off, for every sea, before the thing starts to rise.
        for (auto* water : KTCWater::FindAll())
            Physics2D::IgnoreCollision(thing->Physics()->SupportCollider(), water->SurfaceCollider(), false);
        // A sea goes before other waters, even if one of those has a lower surface.
        Floating* water = WaterAbove<KTCWater>(thing);
        if (!water) water = WaterAbove<Floating>(thing);
        // Without any water above, the thing hovers. One that is already carried is not sent up a
        // second time.
        if (!water)
            LiftOff(thing);
        else if (!water->Carries(thing))
            water->LetRise(thing);
    }

    // The lowest surface of this kind above the thing, or null.
    template <class T>
    static Floating* WaterAbove(const Ref<KTDraggableObject>& thing) {
        constexpr float kBeside = 1;  // a thing may have drifted so far beyond the ends of the water
        float x = thing->WorldPosition().x;
        Floating* lowest = nullptr;
        for (auto* water : GameObject::FindAll<T>(Inactive::Include)) {
            // This search isn't filtered like KTCWater::FindAll, so waters without a surface
            // collider are skipped here.
            if (!water->SurfaceCollider() || water->SurfaceHeight() < thing->Physics()->SupportBottom()) continue;
            if (x < water->LeftEnd() - kBeside || x > water->RightEnd() + kBeside) continue;
            // Of surfaces at 1 and 4 above a thing at 0, the one at 1 wins, as the thing would
            // meet it first.
            if (!lowest || water->SurfaceHeight() < lowest->SurfaceHeight()) lowest = water;
        }
        return lowest;
    }

    // In a room that is wholly under water, the thing hovers above the ground.
    void LiftOff(const Ref<KTDraggableObject>& thing) {
        thing->StopFalling();
        // Gravity would otherwise pull against the tween.
        thing->Physics()->SetKinematic(true);
        // Measured from this ground's own position: a thing 2 high is moved to 1.4 above it.
        float height = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).height / 2 + 0.4f;
        Tween::MoveTo(thing, OnlyY(WorldPosition().y + height)).Speed(5).Ease(Ease::Linear);
        // A tween that is still running would drag the thing away from the finger, so the first
        // touch stops it.
        ListenOnce(thing->OnPointerDown, &Self::HandleTaken);
    }

    void HandleTaken(Object* thing) { Tween::Stop(As<KTDraggableObject>(thing)); }
};
DESCRIBE(KTCBeachBottomCollider);

// A lake, or a pool between rocks in which the tide has left some water.
class KTCBeachWater : public Floating {
    COMPONENT(KTCBeachWater, Floating)
    Ref<Transform> waterEffectsContainer;
    Ref<GameObject> wave;
    Ref<AudioClip> splashSound;
    float maxDepth = 0;  // of things in a shallow pool; 0: in a lake, where half of each thing is below

  protected:
    // With a maxDepth of 0.3, a thing that would go 0.5 deep stops at 0.3. In a lake a thing 2
    // high goes down by 1.
    float Depth(KTDraggableObject* thing) const override {
        if (maxDepth > 0) return std::min(Super::Depth(thing), maxDepth);
        return KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).height / 2;
    }

    float DipTime() const override { return 0.375f; }
    void HandleCatch(KTDraggableObject*) override { PlaySound(splashSound); }
    // Unlike the sea, this water leaves the order of its own picture alone and gives fish a strip
    // as well. One picture of the strip is widened, the one that Within finds.
    GameObject* Wavelet(KTDraggableObject* thing) override {
        if (!wave) return nullptr;
        auto* strip = Instantiate(wave, {thing->WorldPosition().x, SurfaceHeight(), 0}, {}, waterEffectsContainer);
        strip->hideFlags |= GameObject::DontSave;
        BringInFront(strip, this, 1);
        auto picture = strip->Within<SpriteRenderer>();
        picture->SetSize(
            {KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width + 0.2f, picture->Size().y});
        return strip;
    }
};
DESCRIBE(KTCBeachWater, waterEffectsContainer, wave, splashSound, maxDepth).NotSaved();

}  // namespace
