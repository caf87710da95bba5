#include "behaviours/characters/away.h"
#include "behaviours/taps/grow_and_shrink.h"
#include "behaviours/toolkit/free_place.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/audio_controller.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/game/room_navigator.h"
#include "core/game/sound_manager.h"
#include "core/persistence/sharing.h"
#include "engine/math/random.h"

// Small things that bring life into a park.
namespace {

// ----------------------------------------------------------------------------------------------------------- sounds

// Plays one of several sounds from time to time. The sounds are heard only near this object.
class KTCVimble1BackgroundSound : public KTBehaviour {
    COMPONENT(KTCVimble1BackgroundSound, KTBehaviour)
    std::vector<Ref<AudioClip>> sounds;
    bool playOnStart = false, playRandom = false;  // both set: it plays from the start
    float distance = 5;
    Vector2 interval{10, 20};  // seconds between two, from and to

    void Start() override {
        if (playOnStart && playRandom) StartLoopRandomSound();
    }

    void StartLoopRandomSound() {
        StopLoopRandomSound();
        if (!sounds.empty()) loopRandomSound = StartRoutine(PlayNowAndThen());
    }

    void StopLoopRandomSound() { loopRandomSound.Stop(); }

  private:
    Routine PlayNowAndThen() {
        for (;;) {
            co_await Seconds(Random::Range(interval.x, interval.y));
            auto sound = PlaySoundHere(OneOf(sounds));
            if (sound) sound->SetMaxDistance(distance);
        }
    }

    RoutineHandle loopRandomSound;
};
DESCRIBE(KTCVimble1BackgroundSound, sounds, playOnStart, playRandom, distance, interval)
.NotSaved();
METHODS(KTCVimble1BackgroundSound, StartLoopRandomSound, StopLoopRandomSound);

// The base of sounds that are heard as long as their object is there.
class SoundWhileThere : public KTBehaviour {
    COMPONENT(SoundWhileThere, KTBehaviour)
    bool loop = false, is3D = false;
    Ref<Transform> parent;  // where the sound comes from; null: this object

    void OnEnable() override {
        bool wasThere = !KTGameManager::GameStarted() || KTSharing::Instance()->IsLoading();
        if (wasThere && !loop) return;
        controller = KTSoundManager::Instance()->Play(Choose(), 1, 0, loop, is3D, parent ? parent.get() : transform);
    }

    void OnDisable() override {
        if (controller) controller->Stop();
        controller = nullptr;
    }

  protected:
    SoundWhileThere() = default;
    virtual Ref<AudioClip> Choose() const = 0;

  private:
    Ref<KTAudioController> controller;
};
DESCRIBE(SoundWhileThere, loop, is3D, parent);

class KTCVimble1OnEnableSound : public SoundWhileThere {
    COMPONENT(KTCVimble1OnEnableSound, SoundWhileThere)
    Ref<AudioClip> sound;

  protected:
    Ref<AudioClip> Choose() const override { return sound; }
};
DESCRIBE(KTCVimble1OnEnableSound, sound)
.NotSaved();

class KTCVimble1OnEnableSounds : public SoundWhileThere {
    COMPONENT(KTCVimble1OnEnableSounds, SoundWhileThere)
    std::vector<Ref<AudioClip>> sounds;

  protected:
    Ref<AudioClip> Choose() const override { return OneOf(sounds); }
};
DESCRIBE(KTCVimble1OnEnableSounds, sounds)
.NotSaved();

// ------------------------------------------------------------------------------------------------- rooms and views

// A tap moves the camera to another part of the room.
class KTCVimble1CameraOnClick : public KTInteractive {
    COMPONENT(KTCVimble1CameraOnClick, KTInteractive)
    Vector2 goToPosition;  // relative to this object
    bool dropObjects = false;

    void OnPointerDown(Object*, Vector2) override {
        auto camera = KTCameraManager::Instance();
        if (dropObjects) camera->DropAllObjects();
        camera->SetCameraXPosition(WorldPosition().x + goToPosition.x);
    }
};
DESCRIBE(KTCVimble1CameraOnClick, goToPosition, dropObjects)
.NotSaved();

// Shows its targets only while the player is in a certain room.
class KTCVimble1DisableByRoom : public KTBehaviour {
    COMPONENT(KTCVimble1DisableByRoom, KTBehaviour)
    RoomInformations room;
    std::vector<Ref<GameObject>> targets;

    void WhenLoaded() override { Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged); }

  private:
    void HandleRoomChanged(RoomInformations* next) {
        for (auto& target : targets)
            if (target) target->SetActive(next->RoomName == room.RoomName);
    }
};
DESCRIBE(KTCVimble1DisableByRoom, room, targets)
.NotSaved();

// Takes the player to another room as soon as this object appears.
class KTCVimble1OnEnableRoomChange : public KTBehaviour {
    COMPONENT(KTCVimble1OnEnableRoomChange, KTBehaviour)
    RoomInformations onEnableRoom;
    float startLocation = KTCameraManager::kWhereItWas;
    float delay = 0;

    void OnEnable() override { KTCameraManager::Instance()->GoToRoom(onEnableRoom, startLocation, delay); }
};
DESCRIBE(KTCVimble1OnEnableRoomChange, onEnableRoom, startLocation, delay)
.NotSaved();

// The end of a ride to another room. When this object appears, the person in the seat gets off in that room.
class RiderArrives : public KTBehaviour {
    COMPONENT(RiderArrives, KTBehaviour)
    Ref<KTSocket> seat;
    RoomInformations room;
    float arrive = 0;  // 0 to 1: from the room's left end to its right end

    void OnEnable() override {
        auto* there = KTGeneralGameManager::Instance()->ReturnReferencedRoom(room);
        auto rider = seat->FirstChild();
        if (!rider || !there || !there->room) return;
        if (IsAway(rider)) rider->Get<KTECharacterController>()->PullOutFromMenu();  // the camera has left already
        seat->Remove(rider);
        Vector2 stop(Lerp(there->leftLimit, there->rightLimit, arrive), 0.7f);
        rider->SetWorldPosition(FreePlace(rider.get(), stop, 1.4f));
        rider->BeginDrop();
    }
};
DESCRIBE(RiderArrives, seat, room, arrive)
.NotSaved();

// An arrow to another room. Content can call it, too, without a finger.
class KTCVimble1RoomChanger : public KTRoomNavigator {
    COMPONENT(KTCVimble1RoomChanger, KTRoomNavigator)
    void ChangeRoomToGotoRoom() { ChangeRoom(true, false); }
};
DESCRIBE(KTCVimble1RoomChanger)
.NotSaved();
METHODS(KTCVimble1RoomChanger, ChangeRoomToGotoRoom);

// ------------------------------------------------------------------------------------------------------------- size

// Grows and shrinks in turn, at each tap and each time a thing is put into a socket.
class KTCVimble1OnClickScale : public KTCHomeOnClickScale {
    COMPONENT(KTCVimble1OnClickScale, KTCHomeOnClickScale)
    RComponent additionalRSocket;
    bool socketIsActive = true;

    void WhenLoaded() override {
        if (scalable) scalable->SetLocalScale({intervall.x, intervall.x, intervall.x});
        increase = false;
        if (auto socket = additionalRSocket.GetTarget<KTSocket>())
            Listen(socket->OnReceivedObject, &Self::HandleReceived);
    }

    void OnPointerDown(Object*, Vector2) override {
        StopAllRoutines();
        Scale();
    }

    void Scale() override {
        if (Time::Now() <= unlockTime) return;  // a tap and a thing at once count as one
        unlockTime = Time::Now();
        increase = !increase;
        Super::Scale();
    }

  private:
    void HandleReceived() {
        if (socketIsActive) OnPointerDown(this, WorldPosition());
    }

    float unlockTime = 0;
};
DESCRIBE(KTCVimble1OnClickScale, additionalRSocket, socketIsActive)
.NotSaved();

}  // namespace
