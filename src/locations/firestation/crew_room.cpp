#include "behaviours/animation/frame_animation.h"
#include "behaviours/bathroom/shower_tap.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// Where the crew sleeps, washes and waits.
namespace {

// Jets of water in the bath. Their button has one picture for on and one for off.
class KTCFireStationBathRoomJets : public KTBehaviour {
    COMPONENT(KTCFireStationBathRoomJets, KTBehaviour)
    List<Ref<KTEInstantiateParticleSystem>> particleInstantiate;
    RGameObject tapOff, tapOn;
    Ref<KTClickableObject> button;
    Ref<AudioClip> sound;

    void Start() override {
        bubbling = LoopSound(sound);
        button = Get<KTClickableObject>();
        Listen(button->OnPointerDown, &Self::HandleMouseDown);
        if (tapOff.Target() && !tapOff.Target()->ActiveSelf()) Switch(true);
    }

  private:
    void HandleMouseDown() { Switch(!isOn); }
    void Switch(bool on) {
        isOn = on;
        SetShown(tapOff, !on);
        SetShown(tapOn, on);
        bubbling.SetPlaying(on);
        for (auto& jet : particleInstantiate) Effect(jet).PlayOrStop(on);
    }

    bool isOn = false;
    OwnSound bubbling;
};
DESCRIBE(KTCFireStationBathRoomJets, particleInstantiate, tapOff, tapOn, button, sound);

// The tap of a shower.
class KTCFireStationShower : public ShowerTap {
    COMPONENT(KTCFireStationShower, ShowerTap)
};
DESCRIBE_WITH_UNUSED(KTCFireStationShower, isOn, particle, rotateThis,
                     UNUSED_FIELD(Ref<KTCFireStationShower>, otherTap),
                     UNUSED_FIELD(Ref<KTCFireStationBathRoomJets>, massageTap));
METHODS(KTCFireStationShower, CallChangeState);

// A bed. A person who lies in it has closed eyes and snores, until a finger takes the person out.
class KTCFireStationBlinkWhenSleep : public KTResponse {
    COMPONENT(KTCFireStationBlinkWhenSleep, KTResponse)

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (auto sleeper = thing->Get<KTECharacterController>()) StartRoutine(Sleep(sleeper));
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        auto sleeper = thing->Get<KTECharacterController>();
        if (sleeper) sleeper->OpenCharacterEyes(false);
    }

  private:
    Routine Sleep(Ref<KTECharacterController> sleeper) {
        co_await Seconds(0.1f);
        if (!sleeper || !Socket()->Contains(sleeper->DraggableObject())) co_return;
        sleeper->CloseCharacterEyes(true);
        sleeper->SleepSound().Play();
    }
};
DESCRIBE_WITH_UNUSED(KTCFireStationBlinkWhenSleep, UNUSED_FIELD(Ref<KTSocket>, sleepSocket)).NotSaved();

// A trash can. It takes rubbish while its lid is open.
class KTCFireStationTrashCan : public KTInteractive {
    COMPONENT(KTCFireStationTrashCan, KTInteractive)
    Ref<Transform> canTop;
    Ref<KTSocket> trashSocket;
    Ref<AudioClip> sound;

    void WhenLoaded() override {
        if (canTop) canTop->SetEuler({0, 0, isOpen ? kOpenLid : kShutLid});
        MakeTouchable(trashSocket);
        if (trashSocket) trashSocket->SetCollider(isOpen);
    }

    void OnPointerDown(Vector2) override {
        isOpen = !isOpen;
        LockFor(0.5f);
        PlaySoundHere(sound);
        if (trashSocket) trashSocket->SetCollider(isOpen);
        if (canTop) Tween::RotateTo(canTop, isOpen ? kOpenLid : kShutLid, 0.5f);
    }

  private:
    static constexpr float kOpenLid = 11, kShutLid = -40;  // degrees
    bool isOpen = false;
};
DESCRIBE(KTCFireStationTrashCan, canTop, trashSocket, sound).NotSaved();

// The lever of a chair whose seat goes up and down.
class KTCFirestationChairLever : public KTBehaviour {
    COMPONENT(KTCFirestationChairLever, KTBehaviour)
    Ref<Transform> sit, sitsocket;
    Ref<KTClickableObject> lever;
    bool isgoingup = false;  // true: the seat is down, or on its way down
    float offset = 0.5f;
    Ref<AudioClip> sound;

    void Start() override {
        if (lever) Listen(lever->OnPointerDown, &Self::Lever_OnPointerDown);
    }

  private:
    void Lever_OnPointerDown() {
        ArriveAtOnce();
        isgoingup = !isgoingup;
        lever->LockFor(1);
        PlaySoundHere(sound);
        Vector3 shift(0, isgoingup ? -offset : offset, 0);
        for (auto& part : {sit, sitsocket, Ref<Transform>(lever->transform)}) {
            bool goesAlong = !part || (part != sit && part->IsWithin(sit.get()));
            if (goesAlong) continue;
            movingParts.push_back({part, part->LocalPosition() + shift});
            Tween::MoveTo(part, movingParts.back().second, 1).Local().Ease(Ease::Linear);
        }
        After(1, &Self::ArriveAtOnce);
    }

    void ArriveAtOnce() {
        for (auto& [part, place] : std::exchange(movingParts, {})) {
            if (!part) continue;
            Tween::Stop(part, TweenKind::Move);
            part->SetLocalPosition(place);
        }
    }

    List<std::pair<Ref<Transform>, Vector3>> movingParts;  // with their new places
};
DESCRIBE(KTCFirestationChairLever, sit, sitsocket, lever, isgoingup, offset, sound);

// A blind that rolls up and down.
class KTCFireStationJalousieScale : public KTInteractive {
    COMPONENT(KTCFireStationJalousieScale, KTInteractive)
    Ref<AudioClip> sound;

    void OnPointerDown(Vector2) override {
        LockFor(1);
        PlaySoundHere(sound);
        constexpr float kRolledUp = 0.2f, kRolledDown = 1, kHalfWay = 0.6f;
        Tween::ScaleTo(this, OnlyY(Scale().y > kHalfWay ? kRolledUp : kRolledDown), 1);
    }
};
DESCRIBE(KTCFireStationJalousieScale, sound).NotSaved();

// Moves an object to one place while a door is closed, and to another place while the door is open.
class KTCAnimationMoveObj : public KTBehaviour {
    COMPONENT(KTCAnimationMoveObj, KTBehaviour)
    Ref<GameObject> obj;
    Vector2 startPos, endPos;
    Ref<KTEClickObjectAnimation> anim;

    void Start() override {
        if (!anim || !obj) return;
        SetOpen(anim->index > 0);
        Listen(anim->Clickable()->OnPointerDown, &Self::HandleClick);
        Listen(anim->onStartAnimReached, &Self::HandleStart);
    }

  private:
    void HandleClick() { After(std::max(anim->frameSpeed - 0.01f, 0.f), &Self::HandleOpening); }
    void HandleOpening() { SetOpen(true); }
    void HandleStart() { SetOpen(false); }
    void SetOpen(bool open) { obj->transform->SetLocalPosition(open ? endPos : startPos); }
};
DESCRIBE(KTCAnimationMoveObj, obj, startPos, endPos, anim);

// A fan, which a tap starts and stops.
class KTCFireStationFan : public SwitchedProp {
    COMPONENT(KTCFireStationFan, SwitchedProp)
    float rotatingfan = 0.6f;  // seconds for a turn
    Ref<Transform> Fan;
    Effect particleInstantiate;
    Ref<AudioClip> sound;

    void Start() override {
        whileOn = {.sound = LoopSound(sound), .effect = particleInstantiate};
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (!Fan) return;
        if (on)
            Tween::RotateBy(Fan, -1, rotatingfan).Local().Ease(Ease::Linear).Loop();
        else
            Tween::Stop(Fan);
    }
};
DESCRIBE(KTCFireStationFan, rotatingfan, Fan, isOn, particleInstantiate, sound).NotSaved();

// The light of a room, with all its switches.
class KTCFireStationLights : public KTBehaviour {
    COMPONENT(KTCFireStationLights, KTBehaviour)
    List<Ref<GameObject>> lights;
    List<Ref<KTClickableObject>> switches;  // all buttons below this object
    Ref<AudioClip> sound;
    Ref<SpriteRenderer> onSprite, offSprite;  // of the switch
    bool isOn = false;
    bool staysAsLeft = false;  // after a restart, as onSprite tells; false: isOn says whether they are on

    void Start() override {
        if (staysAsLeft && onSprite) isOn = onSprite->Enabled();
        switches.clear();
        for (auto* button : gameObject->AllWithin<KTClickableObject>()) {
            switches.push_back(button);
            Listen(button->OnPointerDown, &Self::HandleSwitch);
        }
        ShowLights();
    }

  private:
    void HandleSwitch() {
        isOn = !isOn;
        PlaySound(sound);
        ShowLights();
    }

    void ShowLights() {
        if (onSprite) SetPictureShown(onSprite, isOn);
        if (offSprite) SetPictureShown(offSprite, !isOn);
        for (auto& light : lights) SetShown(light, isOn);
    }
};
DESCRIBE(KTCFireStationLights, lights, switches, sound, onSprite, offSprite, isOn, staysAsLeft).NotSaved();

// A socket that holds some things from the beginning, until somebody takes them.
class KTCStartInSocket : public KTResponse {
    COMPONENT(KTCStartInSocket, KTResponse)
    List<Ref<KTDraggableObject>> obj;

    void WhenLoaded() override {  // after an update, a load has set the homes of all things
        for (auto& thing : obj) {
            if (!thing || !thing->ContainsSocketTag(Socket()->socketTag)) continue;
            thing->startSocket = Socket()->IdentifierID();
            if (IsUntouched(*thing)) Socket()->Receive(thing);
        }
    }

  private:
    static bool IsUntouched(const KTDraggableObject& thing) {
        return !thing.CurrentSocketParent() &&
               Distance(thing.WorldPosition(), {thing.startXPos, thing.startYPos}) < 0.1f;
    }
};
DESCRIBE(KTCStartInSocket, obj).NotSaved();

}  // namespace
