/*
 * Tilts things to and fro, with sound and particles, while they are in a socket from their list or
 * in a finger. Rock is an endless routine, so whoever starts it must also stop it and put the
 * rotation back. KTEOnReceiveRotation starts on a socket event, then watches the person who holds
 * the thing, or the one who carries that person, and rests while that person is out of sight.
 * KTEOnDragRotate starts while it is held over a socket, and remembers where the finger let go, so
 * that the end of a drag isn't taken for leaving the socket.
 */
#include "behaviours/motion/rocking.h"

#include "behaviours/characters/mannequin.h"
#include "core/basics/saving.h"
#include "core/game/audio_controller.h"

DESCRIBE(Rocking);

Routine Rocking::Rock(float from, float angle, float seconds, float pause, int direction) {
    // Only the first swing has half the angle and half the time, so the later swings lie evenly
    // around the start. With from 0, angle 30 and direction 1, an unmirrored thing goes to 15,
    // then to -15, then to 15 again.
    for (float part = 0.5f;; part = 1, direction = -direction) {
        co_await Seconds(pause);
        float to = from + angle * part * float(Scale().x > 0 ? direction : -direction);
        co_await Over(seconds * part, [=, this](float done) { SetLocalRotation(LerpAngle(from, to, done)); });
        from = to;
    }
}

// ---- in a socket

DESCRIBE(KTEOnReceiveRotation, mySockets, myAngle, myDuration, myStartDelay, myEndDelay, rotateOnHold, mySound,
         myVolume, myPitch, mySoundController, isRotating)
    .ContentOnly({"mySoundController"});
METHODS(KTEOnReceiveRotation, StartRotate, StopRotate);

void KTEOnReceiveRotation::Start() {
    if (mySoundController) {
        hum = OwnSound(mySoundController);
    } else {
        hum = LoopSound(mySound, myVolume);
        hum.SetPitch(myPitch);
    }
    ps = Within<KTEInstantiateParticleSystem>();
    if (std::exchange(isRotating, false)) SetLocalRotation(0);  // it was saved while it rocked
    auto holder = transform->Parent();
    auto socket = GetFrom<KTSocket>(holder);
    if (!socket) return;
    SetLocalRotation(0);
    // A thing that begins in a socket goes through the same steps as one that has just been put
    // there.
    OnOverSocketRecieve(socket);
}

void KTEOnReceiveRotation::StartRotate() {
    // A second start in the middle of a swing keeps the old centre. Otherwise the tilt of that
    // moment would become the centre, and the thing would rock askew.
    if (!isRotating) centreAngle = LocalRotation();
    isRotating = true;
    StopAllRoutines();
    // A delayed stop may still be waiting, and its Rest would end the rocking that begins here.
    CancelAfter(&Self::Rest);
    ps.Play();
    StartRoutine(Hum());
    StartRoutine(Rock(centreAngle, myAngle, myDuration, myStartDelay));
}

Routine KTEOnReceiveRotation::Hum() {
    // This is the same delay as before the first swing, so sound and movement begin together.
    co_await Seconds(myStartDelay);
    hum.SetPlaying(true);
}

void KTEOnReceiveRotation::StopRotate(float delay) {
    // The particles stop at once, but rocking and sound go on until Rest, and isRotating stays
    // true until then.
    ps.Stop();
    if (gameObject->ActiveInHierarchy()) After(delay, &Self::Rest);
}

void KTEOnReceiveRotation::Rest() {
    isRotating = false;
    hum.Stop();
    // This also ends a Hum that still waits for its delay, or the sound would begin after the
    // thing has come to rest.
    StopAllRoutines();
    SetLocalRotation(0);
}

void KTEOnReceiveRotation::OnPointerDown(Vector2) {
    if (!rotateOnHold) return;
    if (auto sound = hum.Controller()) sound->SetIs3D(false);  // in a finger it is equally loud everywhere
    StartRotate();
}

void KTEOnReceiveRotation::OnPointerUp(Vector2) {
    // Let go into a listed socket, it rocks on. Anywhere else it goes on for myEndDelay seconds
    // and then rests.
    if (isRotating && !IsListed(mySockets, Draggable()->CurrentSocketParent())) StopRotate(myEndDelay);
}

void KTEOnReceiveRotation::OnOverSocketUp(KTSocket* socket) {
    if (isRotating && !IsListed(mySockets, socket)) StopRotate();
}

void KTEOnReceiveRotation::OnOverSocketRecieve(KTSocket* socket) {
    // What a finger or the last socket started ends first, even if the new socket isn't listed.
    StopRotate();
    if (!IsListed(mySockets, socket) || socket->Above<KTECharacterMannequin>()) return;
    if (Draggable()->IsGrowingBack()) {
        ListenOnce(socket->OnGrownBack, &Self::HandleGrownBack);
        return;
    }
    SetCharacter(Above<KTECharacterController>());
    if (auto sound = hum.Controller()) sound->SetIs3D(true);
    if (auto* tag = Draggable()->CurrentSocketTag()) SetLocalRotation(tag->rotate);  // it may have rocked on its way
    // With this, StartRotate takes the rotation from the tag as its new centre. With a tag
    // rotation of 20 and myAngle 30, an unmirrored thing swings to 35, and then between 5 and 35.
    isRotating = false;
    // With a holder in the menu it stays still here, and HandleCharacterStart sets it going when
    // the watched person becomes visible.
    if (!character || !character->OwnedByMenu()) StartRotate();
}

void KTEOnReceiveRotation::HandleGrownBack() {
    // The socket is looked up again, because the thing may have left the first one while it grew.
    if (auto socket = Draggable()->CurrentSocketParent()) OnOverSocketRecieve(socket);
}

void KTEOnReceiveRotation::OnRemovedFromSocket(KTSocket* socket) {
    if (!IsListed(mySockets, socket)) return;
    SetCharacter(nullptr);
    StopRotate(myEndDelay);
}

void KTEOnReceiveRotation::SetCharacter(Ref<KTECharacterController> holder) {
    // The old holder is released before the new one is stored. So a former holder can't start or
    // stop this thing, and receiving it twice from the same person doesn't listen twice.
    if (character) {
        Unlisten(character->DraggableObject()->OnOverSocketRecieve, &Self::HandleHolderReceived);
        Unlisten(character->DraggableObject()->OnRemovedFromSocket, &Self::HandleHolderRemoved);
    }
    character = holder;
    Watch(holder);
    if (!holder) return;
    Listen(holder->DraggableObject()->OnOverSocketRecieve, &Self::HandleHolderReceived);
    Listen(holder->DraggableObject()->OnRemovedFromSocket, &Self::HandleHolderRemoved);
    // The holder may already be on somebody's arm, and the event for that is over, so it is
    // handled here by hand.
    if (auto parent = holder->transform->Parent()) HandleHolderReceived(parent->Above<KTSocket>());
}

void KTEOnReceiveRotation::Watch(Ref<KTECharacterController> person) {
    // Only one person is watched at a time, or the holder and the carrier could give opposite
    // orders. Null just ends the watching.
    if (watchedPerson) {
        Unlisten(watchedPerson->onManualAddToMenu, &Self::HandleCharacterStop);
        Unlisten(watchedPerson->OnBecameInvisible, &Self::HandleCharacterStop);
        Unlisten(watchedPerson->OnBecameVisible, &Self::HandleCharacterStart);
    }
    watchedPerson = person;
    if (!person) return;
    Listen(person->onManualAddToMenu, &Self::HandleCharacterStop);
    Listen(person->OnBecameInvisible, &Self::HandleCharacterStop);
    Listen(person->OnBecameVisible, &Self::HandleCharacterStart);
}

// Called when another person takes the holder onto an arm, and when that person puts the holder down.
void KTEOnReceiveRotation::HandleHolderReceived(KTSocket* socket) {
    if (auto carrier = GetAbove<KTECharacterController>(socket)) Watch(carrier);
}

void KTEOnReceiveRotation::HandleHolderRemoved(KTSocket* socket) {
    // Once the carrier has put the holder down, it is the holder's own visibility that counts
    // again.
    if (socket->Above<KTECharacterController>()) Watch(character);
}

// ---- in a finger

namespace {

// A whisk, a duster, a salt cellar: it rocks and scatters while a finger holds it over its socket, and goes on when the
// finger leaves it there.
class KTEOnDragRotate : public Rocking {
    COMPONENT(KTEOnDragRotate, Rocking)
    float startDelay = 0;
    float angle = 0, duration = 1;
    int direction = 1;
    List<SensitiveType> sockets;
    Effect iPs;
    bool playOnPointerDown = true;  // it scatters as soon as it is lifted
    Ref<AudioClip> sound;
    float lengthInPercent = 1;  // seconds that the sound lasts
    bool snap = false;          // over its socket it jumps to the place where it would be put

    void Start() override {
        hum = LoopSound(sound);
        SetScattering(false);  // nothing flies before somebody lifts it
        auto socket = Saving::IsLoading() ? GetFrom<KTSocket>(transform->Parent()) : nullptr;
        if (!socket) return;
        // The order matters: the first call starts the scattering, and the second stops it again
        // if the socket is in a packed bag.
        OnOverSocketHold(socket.get());  // a tool that was left in its socket works on there
        OnOverSocketRecieve(socket.get());
    }

    void OnPointerDown(Vector2) override {
        if (playOnPointerDown) SetScattering(true);
    }

    void OnPointerDrag(Vector2) override {
        // Drags during the sound change nothing, and the first one after its end plays it again. A
        // long drag so gives one sound after another.
        if (!hum || hum.IsPlaying()) return;
        hum.Play();
        Postpone(lengthInPercent, &Self::InvokeStopSoundController);
    }

    void OnOverSocketHold(KTSocket* socket) override {
        auto* tag = Draggable()->CurrentSocketTag();
        if (!IsListed(sockets, socket) || !tag) return;
        SetScattering(true);
        // While it rocks, further calls must not store the rotation again: it would be a tilted
        // one, and StopRotate would bring that back.
        if (angle != 0 && !rocking) {
            lastRotation = WorldRotation();
            rocking = StartRoutine(Rock(tag->rotate, angle, duration, startDelay, direction));
        }
        if (snap) SetWorldPosition(socket->WorldPosition() + tag->offset);
    }

    void OnOverSocketUp(KTSocket* socket) override { pointerUpSocket = socket; }
    void OnOverSocketExit(KTSocket* socket) override {
        // When the finger has let go over a listed socket, the exit that follows is ignored, since
        // the tool stays there and works on.
        if (IsListed(sockets, socket) && !IsListed(sockets, pointerUpSocket)) StopRotate(socket);
    }

    void OnBeforeSocketReceive(KTSocket*) override { pointerUpSocket = nullptr; }
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (IsInPackedBag(*socket)) iPs.Stop();
    }

    void OnRemovedFromSocket(KTSocket* socket) override { OnOverSocketExit(socket); }
    void OnPointerUp(Vector2) override {
        pointerUpSocket = nullptr;
        auto socket = Draggable()->CurrentSocketParent();
        if (IsListed(sockets, socket)) return;
        hum.Stop();
        StopRotate(socket);
    }

  private:
    // A paper bag is two levels above its socket, a suitcase three.
    static bool IsInPackedBag(const KTSocket& socket) {
        auto holder = socket.transform->Parent();
        // Each round climbs one level before it compares, so each name is tested at its own level
        // only, and the order of the names counts.
        for (auto* container : {"Paper bag", "Suitcase"}) {
            holder = holder ? holder->Parent() : nullptr;
            if (holder && NameContains(holder->gameObject, container)) return true;
        }
        return false;
    }

    void SetScattering(bool on) {
        if (iPs && !iPs.System()) LogError("The particle system is null!!", this);
        iPs.PlayOrStop(on);
    }

    void StopRotate(KTSocket* socket) {
        if (socket && !IsListed(sockets, socket)) return;
        // This comes before the test for rocking, because a tool with angle 0 scatters without
        // ever rocking.
        SetScattering(false);
        if (!rocking) return;
        rocking.Stop();
        SetWorldRotation(lastRotation);
    }

    void InvokeStopSoundController() { hum.Stop(); }  // it still snaps

    Ref<KTSocket> pointerUpSocket;  // the socket where a finger lets it go just now
    float lastRotation = 0;         // degrees, before it began to rock
    RoutineHandle rocking;
    OwnSound hum;
};
DESCRIBE(KTEOnDragRotate, startDelay, angle, duration, direction, sockets, iPs, playOnPointerDown, sound,
         lengthInPercent, snap);
METHODS(KTEOnDragRotate, InvokeStopSoundController);

}  // namespace
