#include "locations/amusement/riders.h"

#include "behaviours/animation/animation_switch.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/characters/empty_hands.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/doors/automatic_door.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/placement.h"
#include "engine/object/unused_fields.h"

// How people behave on rides.
namespace {

// ---- in a seat

// A seat. A person who is sent away from it stands up.
class KTCVimble1CharacterDiscard : public KTResponse {
    COMPONENT(KTCVimble1CharacterDiscard, KTResponse)
    void OnDiscardObject(KTDraggableObject* thing) override {
        if (auto rider = thing->Get<KTECharacterController>()) rider->ChangeToStanding();
    }
};
DESCRIBE(KTCVimble1CharacterDiscard).NotSaved();

// A seat like the one above. When it appears, the people who are already in it sit down.
class KTCVimble1CharacterReceive : public KTCVimble1CharacterDiscard {
    COMPONENT(KTCVimble1CharacterReceive, KTCVimble1CharacterDiscard)
    void OnReceivedObject(KTDraggableObject* rider) override { rider->SetScale({1, 1}); }  // the ride may turn
    void OnEnable() override { SeatRiders(gameObject); }
};
DESCRIBE(KTCVimble1CharacterReceive).NotSaved();

// Riders hold on with both hands. They drop the things that they carry, and take nothing until they get out.
class KTCVimble1HandDisabler : public KTResponse {
    COMPONENT(KTCVimble1HandDisabler, KTResponse)
    void WhenLoaded() override { LockHands(); }
    void OnEnable() override { Postpone(0, &Self::LockHands); }  // the sockets of a new room know their things then
    void OnReceivedObject(KTDraggableObject*) override { LockHands(); }
    void OnRemovedObject(KTDraggableObject*) override { LockHands(); }
    void OnDisable() override { hands.Open(); }

  private:
    void LockHands() {
        hands.Open();
        if (!ActiveAndEnabled()) return;
        EachRider(gameObject, [this](KTECharacterController* rider) { EmptyAndLockHands(*rider, hands); });
    }

    TouchLock hands;
};
DESCRIBE(KTCVimble1HandDisabler);

// Makes all people on this object sit when it appears, and also after a restart.
class KTCVimble1CharacterSit : public KTBehaviour {
    COMPONENT(KTCVimble1CharacterSit, KTBehaviour)
    void OnEnable() override { SeatRiders(gameObject); }
    void WhenLoaded() override { SeatRiders(gameObject); }
};
DESCRIBE(KTCVimble1CharacterSit);

// Makes all people on a ride sit down when the ride calls SitAllTarget.
class KTCVimble1CharacterSitter : public KTBehaviour {
    COMPONENT(KTCVimble1CharacterSitter, KTBehaviour)
    List<RGameObject> targets;

    void SitAllTarget() {
        for (auto& target : targets) SeatRiders(target.Target());
    }
};
DESCRIBE(KTCVimble1CharacterSitter, targets).NotSaved();
METHODS(KTCVimble1CharacterSitter, SitAllTarget);

// A hidden seat that never moves. The rider is saved in this seat, and is back on the ride after a restart. Who was
// thrown away grows back here, too.
class KTCVimble1SocketCharacterResetter : public KTResponse {
    COMPONENT(KTCVimble1SocketCharacterResetter, KTResponse)
    RGameObject saveTarget;  // the seat of the ride

    void WhenLoaded() override {
        Listen(Socket()->OnGrownBack, &Self::MoveCharacters);
        MoveCharacters();
    }

    void BeforeSave() override { MoveRider(RideSocket(), Socket()); }

  private:
    Ref<KTSocket> RideSocket() const { return GetFrom<KTSocket>(saveTarget.Target()); }
    void MoveCharacters() {
        MoveRider(Socket(), RideSocket());
        if (RideSocket()) Socket()->DiscardAll();  // somebody else has taken the seat
    }

    static void MoveRider(const Ref<KTSocket>& from, const Ref<KTSocket>& to) {
        auto rider = from && to ? from->FirstChild() : nullptr;
        if (!rider || to->Count()) return;
        from->ForceRemove(rider);
        to->Receive(rider, KTSocket::Entrance::AtOnce);
        SeatRiders(rider->gameObject);
    }
};
DESCRIBE_WITH_UNUSED(KTCVimble1SocketCharacterResetter, UNUSED_FIELD(List<Ref<KTECharacterController>>, characters),
                     saveTarget, UNUSED_FIELD(Ref<KTSocket>, socket), UNUSED_FIELD(Ref<KTECharacterController>, chr));

// ---- on their way there

// Plays a sound for a person whom a finger holds over a ride.
class KTCVimble1CharacterOverMe : public KTResponse {
    COMPONENT(KTCVimble1CharacterOverMe, KTResponse)
    List<Ref<KTCMallSoundManager>> sounds;
    float delay = 0;

  protected:
    KTCVimble1CharacterOverMe() = default;
    void PlayFor(const KTDraggableObject* thing) {
        if (sounds.empty() || !thing->Get<KTECharacterController>()) return;
        if (auto sound = RandomOf(sounds)) sound->Play(delay);
    }
};
DESCRIBE(KTCVimble1CharacterOverMe, sounds, delay).NotSaved();

// Plays the sound as soon as the person is over the ride.
class KTCVimble1CharacterDragOverMe : public KTCVimble1CharacterOverMe {
    COMPONENT(KTCVimble1CharacterDragOverMe, KTCVimble1CharacterOverMe)
    void OnDraggableOverMe(KTDraggableObject* thing, Vector2) override { PlayFor(thing); }
};
DESCRIBE(KTCVimble1CharacterDragOverMe);

// Plays the sound when the finger lets the person go there.
class KTCVimble1CharacterPutOverMe : public KTCVimble1CharacterOverMe {
    COMPONENT(KTCVimble1CharacterPutOverMe, KTCVimble1CharacterOverMe)
    void OnDraggableDropOverMe(KTDraggableObject* thing, Vector2) override { PlayFor(thing); }
};
DESCRIBE(KTCVimble1CharacterPutOverMe);

// A gate that opens while a finger holds a person in front of it. It finishes each movement before the next one.
class KTCVimble1DetectCharacter : public KTCMallDetectCharacter {
    COMPONENT(KTCVimble1DetectCharacter, KTCMallDetectCharacter)
    Ref<KTCMallAnim> animManager;

  protected:
    void Socket_OnDraggableDragOverMe(KTDraggableObject* thing, Vector2) override {
        auto person = thing->Get<KTECharacterController>();
        if (!person || IsListed(characters, person)) return;
        characters.push_back(person);
        UpdateGate();
    }

    void Socket_OnDraggableExitOverMe(KTDraggableObject* thing, Vector2) override {
        std::erase(characters, thing->Get<KTECharacterController>());
        UpdateGate();
    }

  private:
    void UpdateGate() {
        if (!moving && animManager) moving = StartRoutine(MoveGate());
    }

    Routine MoveGate() {
        while (isOpen == characters.empty()) {
            isOpen = !isOpen;
            if (isOpen)
                animManager->PlayInteractiveState();
            else
                animManager->PlayDefaultState();
            co_await Seconds(animManager->GetCurrentStateLength());
        }
    }

    bool isOpen = false;
    RoutineHandle moving;
};
DESCRIBE(KTCVimble1DetectCharacter, animManager).NotSaved();

// ---- where they land

// A surface. Each person who lands on it makes a face.
class KTCVimble1CharacterCollider : public KTBehaviour {
    COMPONENT(KTCVimble1CharacterCollider, KTBehaviour)
    enum class Emotion { angry, laugh, normal, sad, smile, surprise };
    Emotion emotion = Emotion::surprise;

    void WhenLoaded() override {
        if (auto placement = Get<KTPlacementCollider>()) Listen(placement->OnCollision, &Self::HandleCollision);
    }

  private:
    void HandleCollision(const Collision2D& collision) {
        auto person = collision.otherObject->Get<KTECharacterController>();
        auto face = person ? person->Face(Inactive::Include) : nullptr;
        if (face) face->Express(int(emotion));
    }
};
DESCRIBE(KTCVimble1CharacterCollider, emotion);

// A surface that pushes everything off.
class KTCVimble1InvalidCollider : public KTPlacementCollider {
    COMPONENT(KTCVimble1InvalidCollider, KTPlacementCollider)
    enum class Mode { Force, Impulse };
    Vector2 forceValue;
    Mode forceMode{};

    void WhenLoaded() override {
        Listen(OnCollision, &Self::HandleCollision);
        Every(0.3f, 0.3f, &Self::PushAllOff);
    }

  private:
    void HandleCollision(const Collision2D& collision) {
        if (auto thing = collision.otherObject->Get<KTDraggableObject>()) Push(*thing);
    }

    // Also pushes off a thing that a finger put there, because such a thing doesn't collide.
    void PushAllOff() {
        for (auto* child : transform->Children()) {
            auto thing = child->Get<KTDraggableObject>();
            if (thing && !thing->IsMoving() && thing->Physics()->Velocity() == Vector2()) Push(*thing);
        }
    }

    void Push(KTDraggableObject& thing) {
        thing.Physics()->SetKinematic(false);
        thing.Physics()->AddForce(forceValue, ForceMode2D(forceMode));
    }
};
DESCRIBE(KTCVimble1InvalidCollider, forceValue, forceMode);

// Sets whether riders count as visible, no matter what the camera shows. The camera checks again in the next frame.
class KTCVimble1CharacterVisibilityHandler : public KTBehaviour {
    COMPONENT(KTCVimble1CharacterVisibilityHandler, KTBehaviour)
    List<RGameObject> targets;
    Ref<Transform> limit_y;  // above it riders count as invisible

    void HandleAllTargetVisibilityByY() {
        if (!limit_y) return;
        for (auto& target : targets)
            EachRider(target.Target(), [this](KTECharacterController* rider) {
                SetVisible(rider, rider->WorldPosition().y <= limit_y->Position().y);
            });
    }

    void SetTargetChildrenVisible(int index) { SetAllVisible(index, true); }
    void SetTargetChildrenInvisible(int index) { SetAllVisible(index, false); }

  private:
    static void SetVisible(KTECharacterController* rider, bool visible) {
        using Status = KTEVisibility::VisibleStatus;
        if (auto probe = rider->Visibility()) probe->isVisibleStatus = visible ? Status::Visible : Status::Invisible;
    }

    void SetAllVisible(int index, bool visible) {
        if (index < 0 || index >= int(targets.size())) return;
        EachRider(targets[index].Target(), [=](KTECharacterController* rider) { SetVisible(rider, visible); });
    }
};
DESCRIBE(KTCVimble1CharacterVisibilityHandler, targets, limit_y).NotSaved();
METHODS(KTCVimble1CharacterVisibilityHandler, HandleAllTargetVisibilityByY, SetTargetChildrenVisible,
        SetTargetChildrenInvisible);

}  // namespace
