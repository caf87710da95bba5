#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/saving.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/draw/material.h"

// The ladder, the safe, and other furniture.
namespace {

// A ladder. A person who is put at its foot climbs to the top.
class KTCGrandparentsLadder : public KTBehaviour {
    COMPONENT(KTCGrandparentsLadder, KTBehaviour)
    Ref<KTSocket> topSocket, bottomSocket;
    Ref<AudioClip> ladderSound;

    void Start() override {
        if (!topSocket || !bottomSocket) return;
        Listen(bottomSocket->OnReceivedObject, &Self::HandleOnReceive);
        Listen(topSocket->OnRemovedObject, &Self::HandleOnRemove);
    }

    void WhenLoaded() override {
        if (topSocket && bottomSocket) bottomSocket->SetCollider(!topSocket->Count());
    }

    void BeforeSave() override { ArriveAtOnce(); }
    void OnRoomShownOrHidden(bool shown) override {
        if (!shown) ArriveAtOnce();  // before people go to wait in the menu strip
    }

  private:
    void HandleOnReceive() {
        lock.CloseAll(bottomSocket->FirstChild());
        climbing = StartRoutine(Climb());
    }

    Routine Climb() {
        co_await Seconds(1);
        PlaySound(ladderSound);
        topSocket->MoveAnimation = true;
        MoveToTopSocket();
    }

    void ArriveAtOnce() {
        if (climbing) {
            climbing.Stop();
            topSocket->MoveAnimation = false;
            MoveToTopSocket();
        }
    }

    void MoveToTopSocket() {
        lock.Open();
        Ref<KTDraggableObject> climber = bottomSocket->FirstChild();
        if (!climber || !topSocket->CanRecieve(climber)) return;  // the person at the top must leave first
        bottomSocket->RemoveAll();
        bottomSocket->SetCollider(false);
        topSocket->AnimSpeed = 5;
        topSocket->Receive(climber);
    }

    void HandleOnRemove() {
        topSocket->MoveAnimation = false;  // who is put there doesn't climb
        topSocket->AnimSpeed = 1;
        bottomSocket->SetCollider(true);
        if (bottomSocket->Count() && !climbing) HandleOnReceive();
    }

    RoutineHandle climbing;
    TouchLock lock;
};
DESCRIBE(KTCGrandparentsLadder, topSocket, bottomSocket, ladderSound);

// A safe behind a portrait. A cover hides its door, and opens at the second tap.
class KTCGrandparentsSafe : public KTInteractive {
    COMPONENT(KTCGrandparentsSafe, KTInteractive)
    Ref<KTEClickObjectAnimation> portraitAnimation, safeAnimation;
    Ref<KTClickableObject> fakeDoor;
    Ref<AudioClip> beepSound;

    void Start() override {
        if (fakeDoor) Listen(fakeDoor->OnPointerUp, &Self::HandleFakeDoor);
        if (auto door = GetFrom<KTClickableObject>(safeAnimation)) Listen(door->OnPointerDown, &Self::HandleSafeDoor);
        for (auto& door : {portraitAnimation, safeAnimation}) {
            if (!door) continue;
            Listen(door->onStartAnimReached, &Self::HandleDoor);
            Listen(door->onEndAnimReached, &Self::HandleDoor);
        }
        SetShown(fakeDoor, !IsSafeOpen());  // a shut safe begins with its cover, also where the cover was taken off
    }

    void WhenLoaded() override { UpdateLocks(); }

  private:
    bool IsSafeOpen() const { return safeAnimation && safeAnimation->IsAtEnd(); }
    void HandleFakeDoor() {
        PlaySound(beepSound);
        if (++taps < 2) return;
        taps = 0;
        SetShown(fakeDoor, false);
    }

    void HandleSafeDoor() {
        if (!IsSafeOpen()) PlaySound(beepSound);
    }

    void HandleDoor(Object* door) {
        // If the town was closed while the safe opened, Start has brought the cover back.
        if (door == safeAnimation) SetShown(fakeDoor, !IsSafeOpen());
        if (door == safeAnimation && !IsSafeOpen()) {
            taps = 0;
            if (portraitAnimation && !portraitAnimation->objects.empty())
                MakeTouchable(portraitAnimation->objects.back());
        }
        UpdateLocks();
    }

    void UpdateLocks() {
        bool isOpen = IsSafeOpen();
        bool isFound = !portraitAnimation || portraitAnimation->IsAtEnd();
        auto portrait = GetFrom<SortingGroup>(portraitAnimation);
        auto safe = GetFrom<SortingGroup>(safeAnimation);
        if (portrait && safe) safe->SetSortingOrder(portrait->SortingOrder() + (isOpen ? 1 : -2));
        if (fakeDoor) fakeDoor->SetCollider(isFound);
        if (safeAnimation) safeAnimation->SetCollider(isFound);
        if (portraitAnimation) portraitAnimation->SetCollider(!isOpen);  // the portrait can't be shut over an open safe
        lock.Open();
        if (!isOpen)
            lock.CloseAll(Within<KTSocket>());
        else if (portraitAnimation && !portraitAnimation->objects.empty())  // its open picture may have a collider, too
            lock.Close(GetFrom<Collider2D>(portraitAnimation->objects.back()));
    }

    TouchLock lock;
    int taps = 0;
};
DESCRIBE(KTCGrandparentsSafe, portraitAnimation, safeAnimation, fakeDoor, beepSound).NotSaved();

// Two sliding doors. A tap opens or shuts both. Open doors are touched at their leaves, shut ones at this object.
class KTCGrandparentsSlidingDoors : public KTBehaviour {
    COMPONENT(KTCGrandparentsSlidingDoors, KTBehaviour)
    Ref<GameObject> leftDoor, rightDoor;
    Ref<AudioClip> openSound, closeSound;
    float slideAmount = 1;
    bool isOpen = false;
    float defaultLeft = 0, defaultRight = 0;
    RGameObject REdgeCollider;  // a ledge to stand on while the doors are open
    bool hasKnob = false;       // this object is a knob beside the doors: it always answers, and so do the leaves

    void Awake() override {
        if (!isOpen || Saving::IsLoading()) return;
        PlaceAt(leftDoor, OnlyX(defaultLeft - slideAmount));
        PlaceAt(rightDoor, OnlyX(defaultRight + slideAmount));
    }

    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleDoorSlide);
        if (leftDoor)
            isOpen = leftDoor->transform->LocalPosition().x < defaultLeft - slideAmount / 2;  // as it was saved
        SetDoors(0);
        UpdateColliders();
    }

    void DisableAllColliders() {
        SetCollider(false);
        SetLeaves(false);
    }

    void EnableDoors(bool open) {
        SetCollider(!open);
        SetLeaves(open);
    }

  private:
    float OpenWidth() const { return isOpen ? slideAmount : 0; }
    void HandleDoorSlide() {
        isOpen = !isOpen;
        PlaySound(isOpen ? openSound : closeSound);
        SetDoors(isOpen ? 0.9f : 0.7f);
        LockFor(0.9f);
        if (!hasKnob) DisableAllColliders();
        After(0.9f, &Self::UpdateColliders);
    }

    void UpdateColliders() {
        if (!hasKnob) EnableDoors(isOpen);
    }

    void SetLeaves(bool on) const {
        for (auto& leaf : {leftDoor, rightDoor})
            if (auto collider = GetFrom<Collider2D>(leaf)) collider->SetEnabled(on);
    }

    void SetDoors(float seconds) {
        if (leftDoor) Tween::MoveTo(leftDoor, OnlyX(defaultLeft - OpenWidth()), seconds).Local().Ease(Ease::InOutSine);
        if (rightDoor)
            Tween::MoveTo(rightDoor, OnlyX(defaultRight + OpenWidth()), seconds).Local().Ease(Ease::InOutSine);
        if (REdgeCollider.IsAssigned()) REdgeCollider.Target()->Get<Collider2D>()->SetEnabled(isOpen);
    }
};
DESCRIBE(KTCGrandparentsSlidingDoors, leftDoor, rightDoor, openSound, closeSound, slideAmount, isOpen, defaultLeft,
         defaultRight, REdgeCollider, hasKnob)
    .NotSaved();
METHODS(KTCGrandparentsSlidingDoors, DisableAllColliders, EnableDoors);

// A socket in which things of the same kind pile up.
class KTCGrandparentsStackInSocket : public KTResponse {
    COMPONENT(KTCGrandparentsStackInSocket, KTResponse)
    List<std::string> stackIDS;
    List<Ref<KTEStackable>> parentStackables;  // the lowest thing of each pile

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto item = thing->Get<KTEStackable>();
        if (!item || IsListed(parentStackables, item)) return;  // it was saved here, and is received again
        for (auto& lowest : std::vector(parentStackables)) {
            if (lowest && lowest != item && lowest->ID == item->ID) {
                if (item->stack.empty()) item->AddToStackParent(lowest);
                return;
            }
        }
        parentStackables.push_back(item);
        stackIDS.push_back(item->ID);
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        auto item = thing->Get<KTEStackable>();
        auto pile = std::find(parentStackables.begin(), parentStackables.end(), item);
        if (!item || pile == parentStackables.end()) return;
        EraseAt(stackIDS, pile - parentStackables.begin());
        parentStackables.erase(pile);
    }
};
DESCRIBE(KTCGrandparentsStackInSocket, stackIDS, parentStackables);

// Gives one material to all pictures of some things.
class KTCSetSpritesMaterial : public KTBehaviour {
    COMPONENT(KTCSetSpritesMaterial, KTBehaviour)
    Ref<Material> spriteMat;
    List<Ref<GameObject>> objectTemplates;

    void Start() override {
        for (auto& thing : objectTemplates) {
            if (!thing) continue;
            for (auto* picture : thing->AllWithin<SpriteRenderer>()) picture->SetSharedMaterial(spriteMat);
        }
    }
};
DESCRIBE(KTCSetSpritesMaterial, spriteMat, objectTemplates)
    .NotSaved()
    .NotInContent("pictures of this town have their material in content");

WITHOUT_EFFECT(KTCCarpentryDesk);

}  // namespace
