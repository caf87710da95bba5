#include "behaviours/characters/character.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/effect.h"
#include "core/basics/touch_lock.h"
#include "engine/particles/particle_system.h"

// The drums, and what stands around them.
namespace {

// A sound that was made fainter.
struct Sound {
    RECORD(Sound)
    Ref<AudioSource> audio;
    float volume = 0;  // before it was made fainter
};
DESCRIBE(Sound, audio, volume);

// Headphones or a door: while they are shut, all sounds behind them are faint.
class KTCMallSoundBlock : public KTBehaviour {
    COMPONENT(KTCMallSoundBlock, KTBehaviour)
    Ref<KTClickableObject> clickable;
    List<RGameObject> checkobjects;
    float soundMultiplier = 0.25f;
    bool isBlocked = false;
    bool sparesThings = false;  // people and things there sound as ever
    List<Sound> sounds;         // that are fainter now

    void WhenLoaded() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::HandleTap);
        SetSounds(isBlocked);
    }

    void BeforeSave() override { UnBlockSounds(); }  // after a restart, WhenLoaded blocks them again

    void SetSounds(bool block) {
        isBlocked = block;
        UnBlockSounds();
        if (!block) return;
        for (auto& object : checkobjects) {
            auto place = object.Target();
            if (!place) continue;
            for (auto* audio : sparesThings ? place->AllOwn<AudioSource>() : place->AllWithin<AudioSource>()) {
                sounds.push_back({audio, audio->volume});
                audio->volume *= soundMultiplier;
            }
        }
    }

  private:
    void HandleTap() { SetSounds(!isBlocked); }
    void UnBlockSounds() {
        for (auto& sound : sounds)
            if (sound.audio) sound.audio->volume = sound.volume;
        sounds.clear();
    }
};
DESCRIBE(KTCMallSoundBlock, clickable, checkobjects, soundMultiplier, isBlocked, sparesThings, sounds).NotSaved();
METHODS(KTCMallSoundBlock, SetSounds);

// Drums. The person who sits down at them plays with both hands, and so can't hold other things.
class KTCMallDrums : public KTBehaviour {
    COMPONENT(KTCMallDrums, KTBehaviour)
    RComponent socket;
    Ref<KTCMallSoundManager> soundManager;
    Ref<ParticleSystem> ps;
    Ref<Transform> leftStick, rightStick;
    Vector3 rightStickPosition;  // seen from the right hand; mirrored for the left hand

    void WhenLoaded() override {
        auto seat = socket.GetTarget<KTSocket>();
        if (!seat) {
            SetDrums(false);
            return;
        }
        Listen(seat->OnReceivedObject, &Self::HandleReceived);
        Listen(seat->OnRemovedObject, &Self::HandleRemoved);
        if (!seat->FirstChild())
            SetDrums(false);
        else if (auto drummer = seat->FirstChild()->Get<KTECharacterController>())
            Drum(*drummer);
    }

    void SetDrums(bool on) {  // they play, also without a drummer
        for (auto& stick : {leftStick, rightStick}) SetShown(stick, on);
        if (soundManager && on) soundManager->Play();
        if (soundManager && !on) soundManager->Stop();
        PlayOrStop(ps.get(), on);
    }

  private:
    void HandleReceived(KTDraggableObject* guest) {
        auto drummer = guest->Get<KTECharacterController>();
        if (!drummer) return;
        for (auto& hand : HandsOf(*drummer)) hand->DiscardAll();
        Drum(*drummer);
    }

    static List<Ref<KTSocket>> HandsOf(const KTECharacterController& drummer) {
        auto hands = drummer.Hands();
        if (auto& accessory = drummer.socketData.accesory) hands.push_back(accessory);
        return hands;
    }

    void Drum(const KTECharacterController& drummer) {
        handLock.Open();
        for (auto& hand : HandsOf(drummer)) handLock.Close(hand.get());
        auto& body = drummer.socketData;
        Vector2 offset = rightStickPosition;
        if (leftStick && body.leftHand)
            MoveStick(leftStick, body.leftHand->WorldPosition() + Vector2(-offset.x, offset.y));
        if (rightStick && body.rightHand) MoveStick(rightStick, body.rightHand->WorldPosition() + offset);
        SetDrums(true);
    }

    void HandleRemoved(KTDraggableObject* guest) {
        handLock.Open();
        if (auto drummer = guest->Get<KTECharacterController>())  // content may ship drummers with their hands off
            for (auto& hand : HandsOf(*drummer)) hand->SetColliders(true);
        SetDrums(false);
    }

    static void MoveStick(const Ref<Transform>& stick, Vector2 position) {
        stick->SetPosition(Vector3(position, stick->Position().z));
    }

    TouchLock handLock;
};
DESCRIBE(KTCMallDrums, socket, soundManager, ps, leftStick, rightStick, rightStickPosition).NotSaved();
METHODS(KTCMallDrums, SetDrums);

// Things in this socket lean.
class KTCMallReceivedRotation : public KTResponse {
    COMPONENT(KTCMallReceivedRotation, KTResponse)
    float rotation = 0;  // degrees

    void WhenLoaded() override {
        if (!Socket()) return;
        for (auto& thing : Socket()->DraggablesList()) StartRoutine(LeanThing(thing));
    }

    void OnReceivedObject(KTDraggableObject* thing) override { StartRoutine(LeanThing(thing)); }

  private:
    Routine LeanThing(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        if (thing && Socket()->Contains(thing)) thing->SetLocalRotation(rotation);
    }
};
DESCRIBE(KTCMallReceivedRotation, rotation);

}  // namespace
