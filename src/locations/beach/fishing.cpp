#include "behaviours/characters/character.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/draw/line.h"
#include "locations/beach/water.h"

// Places where people fish.
namespace {

// The base of places to fish. A person who sits here with a rod in the right hand fishes: the hook goes down, after a
// while something bites, and the hook comes up. As soon as the catch is taken off, the hook goes down again. The things
// that can be caught are in the pool of the spawner beside this script.
class FishingPlace : public KTBehaviour {
    COMPONENT(FishingPlace, KTBehaviour)
    Ref<AudioClip> reelSound;  // when a catch is pulled up
    float waitTime = 3;        // seconds until it bites

    void Start() override { spawner = Get<KTClickSpawner>(); }
    void WhenLoaded() override {
        seat = Within<KTSocket>();
        Listen(seat->OnReceivedObject, &Self::HandleOnCharacterReceived);
        Listen(seat->OnRemovedObject, &Self::HandleOnCharacterRemoved);
        Listen(seat->OnGrownBack, &Self::HandleGrownBack);
        Listen(seat->OnGuestHidden, &Self::PutRodAway);
        Listen(seat->OnGuestSeen, &Self::StartFishing);
        if (auto person = seat->FirstChild()) HandleOnCharacterReceived(person);
    }

    void BeforeSave() override { PutRodAway(); }

  protected:
    FishingPlace() = default;
    struct Cast {
        Ref<AudioClip> sound;
        float depth, seconds;
        float top;  // height to which the hook comes up, within the rig
    };
    virtual Cast HowToCast() const = 0;
    virtual int RigNumber() const = 0;  // of the part with line and hook, among the rod's pictures
    virtual Ref<Transform> LineEnd(Transform* /*rig*/) const { return hook->transform; }  // takes the hook along
    virtual float LineBelowHook() const { return -0.1f; }  // from the hook's place down to the line's end
    virtual void HandleCast() {}
    virtual void ShowRipple(float /*x*/) {}  // where the line goes into the water
    virtual void HideRipple() {}
    virtual void HandleFishTaken(KTDraggableObject* /*fish*/) {}

    void GoFishing() {  // casts the line of a rod that is ready, unless it is out already
        if (rod && !fishing) fishing = StartRoutine(Fish());
    }

    float lineEndRestY = 0;  // within the rig

  private:
    static bool IsFishingRod(const Object* thing) { return NameContains(thing, "fishing_rod"); }
    void HandleOnCharacterReceived(KTDraggableObject* person) {
        character = person->Get<KTECharacterController>();
        if (!character) return;
        hand = character->socketData.rightHand;
        Listen(hand->OnReceivedObject, &Self::StartFishing);
        Listen(hand->OnRemovedObject, &Self::ResetFishingRod);
        After(0, &Self::StartFishing);
    }

    void HandleOnCharacterRemoved() {
        ResetFishingRod();
        if (character) {
            Unlisten(hand->OnReceivedObject, &Self::StartFishing);
            Unlisten(hand->OnRemovedObject, &Self::ResetFishingRod);
        }
        character = nullptr;
        hand = nullptr;
    }

    void HandleGrownBack() { After(1, &Self::StartFishing); }  // not before this person has the full size
    void StartFishing() {
        if (rod || !hand || character->IsInMenu() || character->Draggable()->IsGrowingBack()) return;
        auto held = hand->FirstChild();
        if (!held || !held->gameObject->ActiveInHierarchy() || !IsFishingRod(held)) return;
        auto* pictures = held->Sprites()->transform;
        if (RigNumber() >= pictures->ChildCount()) return;
        rig = pictures->Child(RigNumber())->gameObject;
        hook = rig->Within<KTSocket>(Inactive::Include);
        if (!hook) hook = pictures->gameObject->Within<KTSocket>(Inactive::Include);
        if (!hook) return;
        rod = held;
        rod->SetLocalRotation(0);
        rig->SetActive(true);
        line = rig->Within<LineRenderer>(Inactive::Include);
        lineEnd = LineEnd(rig->transform);
        lineEndRestY = lineEnd->LocalPosition().y;
        PlaceHook(lineEndRestY);
        spawner->spawnTarget = hook->transform;
        KeepInSight();
        GoFishing();
    }

    Routine Fish() {
        auto cast = HowToCast();
        for (;;) {
            PlaySound(cast.sound);
            ShowRipple(hook->WorldPosition().x);
            HandleCast();
            co_await MoveHook(lineEndRestY - cast.depth, cast.seconds);
            co_await Seconds(waitTime);
            spawner->GenerateNewItem();
            PlaySound(reelSound);
            Ref<KTDraggableObject> fish = hook->FirstChild();
            if (!fish) {  // there is nothing to catch: the line comes up, and stays there
                co_await MoveHook(cast.top, cast.seconds);
                co_return;
            }
            HangUp(fish);
            KeepInSight();
            float from = lineEnd->LocalPosition().y;
            for (float time = 0; hook->Count(); time += Time::Delta()) {  // a finger may take the catch on its way up
                PlaceHook(Lerp(from, cast.top, time / cast.seconds));
                co_await NextFrame();
            }
            if (fish && fish->IsAlive()) HandleFishTaken(fish);
        }
    }

    void KeepInSight() {  // the person stays while the camera sees the rod or the catch
        auto body = character->Draggable()->Physics();
        Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(character->gameObject, body->customBounds);
        auto probe = character->Visibility();
        probe->transform->SetPosition({pictures.Center(), WorldPosition3().z});
        probe->width = pictures.width;
    }

    void HangUp(const Ref<KTDraggableObject>& fish) const {  // by its mouth
        fish->RotateAround(fish->WorldPosition(), -90);
        Vector2 mouth = KTUtilities::CalculateBoundsFromRenderers(fish->gameObject).Top();
        fish->SetWorldPosition(fish->WorldPosition() + hook->WorldPosition() - mouth);
    }

    Routine MoveHook(float y, float seconds) {
        return Over(seconds,
                    [this, y, from = lineEnd->LocalPosition().y](float part) { PlaceHook(Lerp(from, y, part)); });
    }

    void PlaceHook(float y) {
        PlaceAt(lineEnd, OnlyY(y));
        if (lineEnd != hook->transform) hook->SetWorldPosition(lineEnd->Position());
        if (line && line->Positions().size() > 1)
            line->SetPosition(1, {lineEnd->LocalPosition().x, y - LineBelowHook(), 0});
    }

    // Ends the fishing while nobody sees it. A fish that still hangs on the hook goes back to the spawner.
    void PutRodAway() {
        if (rod)
            for (auto caught = hook->DraggablesList(); auto& fish : caught) {
                hook->Remove(fish);
                fish->DestroyMe();
            }
        ResetFishingRod();
    }

    void ResetFishingRod() {
        fishing.Stop();
        if (!rod) return;
        hook->DiscardAll();  // the catch falls into the sea
        PlaceHook(lineEndRestY);
        HideRipple();
        rig->SetActive(false);
        auto* grip = rod->CurrentSocketTag();
        if (grip && hand && rod->transform->Parent() == hand->transform) rod->SetLocalRotation(grip->rotate);
        rod = nullptr;
    }

    Ref<KTClickSpawner> spawner;
    Ref<KTSocket> seat, hand, hook;
    Ref<KTECharacterController> character;
    Ref<KTDraggableObject> rod;  // while somebody fishes with it
    Ref<GameObject> rig;
    Ref<LineRenderer> line;
    Ref<Transform> lineEnd;
    RoutineHandle fishing;
};
DESCRIBE(FishingPlace);

// A place to fish at the sea. As soon as somebody takes a fish off the hook, it jumps back into the sea.
class KTCBeachFishingSpot : public FishingPlace {
    COMPONENT(KTCBeachFishingSpot, FishingPlace)
    Event<> OnFishingStart;
    Ref<AudioClip> initiateSound;
    RGameObject wave;  // where the line goes into the water
    float depth = 5, actionTime = 1.5f;

    void BeforeSave() override {
        Super::BeforeSave();
        BringFishBack();
    }

  private:
    Cast HowToCast() const override { return {initiateSound, depth, actionTime, -1}; }
    int RigNumber() const override { return 1; }
    void HandleCast() override { OnFishingStart(); }
    void ShowRipple(float x) override {
        auto ripple = wave.Target();
        if (!ripple) return;
        ripple->SetActive(true);
        auto place = ripple->transform->Position();
        ripple->transform->SetPosition({x, place.y, place.z});
    }

    void HideRipple() override {
        if (auto ripple = wave.Target()) ripple->SetActive(false);
    }

    void HandleFishTaken(KTDraggableObject* fish) override {
        if (IsFish(fish)) StartRoutine(Jump(fish));
    }

    Routine Jump(Ref<KTDraggableObject> fish) {
        BringFishBack();
        jumping = fish;
        co_await FrameEnd();
        if (!fish) co_return;
        KTCameraManager::Instance()->DropDraggable(fish);
        lock.Close(fish->Physics()->DraggableCollider());
        fish->Physics()->SetKinematic(false);
        fish->Physics()->AddForce({-5, 5}, ForceMode2D::Impulse);
        co_await Seconds(2.5f);  // by then the fish is in the sea
        BringFishBack();
    }

    void BringFishBack() {
        lock.Open();
        if (jumping && jumping->Active() && jumping->gameObject->ActiveInHierarchy()) jumping->DestroyMe();
        jumping = nullptr;
    }

    Ref<KTDraggableObject> jumping;
    TouchLock lock;
};
DESCRIBE(KTCBeachFishingSpot, initiateSound, reelSound, wave, depth, actionTime, waitTime);
EVENTS(KTCBeachFishingSpot, OnFishingStart);

// A place to fish where people can keep their catch. The second part of the rod's rig is the hook's picture.
class KTCBeachFishermanManager : public FishingPlace {
    COMPONENT(KTCBeachFishermanManager, FishingPlace)
    Ref<AudioClip> goSound;
    float lineBelowHook = 0.6f;  // units

  private:
    float LineBelowHook() const override { return lineBelowHook; }
    static constexpr float kDepth = 2.8f, kWayUp = 1;
    Cast HowToCast() const override { return {goSound, kDepth, 1, lineEndRestY - kDepth + kWayUp}; }
    int RigNumber() const override { return 2; }
    Ref<Transform> LineEnd(Transform* rig) const override {
        return rig->ChildCount() > 1 ? Ref(rig->Child(1)) : Super::LineEnd(rig);
    }
};
DESCRIBE(KTCBeachFishermanManager, waitTime, goSound, reelSound, lineBelowHook).NotSaved();
METHODS(KTCBeachFishermanManager, GoFishing);

}  // namespace
