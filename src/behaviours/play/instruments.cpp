/*
 * Starts and pauses the sound and particles of instruments and closes the hands they need.
 * KTEInstrument looks for a holder when it starts or enters a socket and, if that is a character,
 * follows the visibility events that play and pause its loop; LeaveHolder undoes this. Drum and
 * sticks work as a pair: a stick finds the drum through the character's accessory socket and calls
 * PlayMusic or StopMusic, while the drum follows its wearer's visibility itself. The flute turns
 * in a routine that runs every frame, and the microphone is a plain timer.
 */
#include "behaviours/play/instruments.h"

#include "behaviours/characters/hands.h"
#include "core/game/audio_controller.h"
#include "core/game/utilities.h"
#include "engine/object/unused_fields.h"

using Tags = KTTagsDefinitions::DefaultSocketTags;

DESCRIBE(KTEInstrument, loopSound, isPlaying, disableHands, volume);
METHODS(KTEInstrument, PlayEffects, StopEffects);

void KTEInstrument::Awake() {
    loop = LoopSound(loopSound, volume);
    notes = Within<KTEInstantiateParticleSystem>();
}

void KTEInstrument::Start() {
    auto socket = GetFrom<KTSocket>(transform->Parent());
    if (!socket || !(IsHand(socket) || socket->socketTag.IsEqual(Tags::CharAccessory))) return;
    if (!FindHolder()) return;
    if (character) {
        if (character->Get<KTSocket>()) return;
        FollowCharacter();
        HandleInvisible();  // silent until the person is seen
    }
    HandleHands(false);
}

// An instrument in a bag in somebody's hand isn't played.
bool KTEInstrument::FindHolder() {
    // One socket on the way up is the hand or accessory place itself. A bag in the hand brings a
    // socket of its own, so the count is 2 and the person isn't taken as the holder.
    auto isHeldBy = [&](const Component* holder) {
        return holder && KTUtilities::CountComponentsParents<KTSocket>(this, holder) == 1;
    };
    character = Above<KTECharacterController>();
    if (!isHeldBy(character)) character = nullptr;
    mannequin = Above<KTECharacterMannequin>();
    if (!isHeldBy(mannequin)) mannequin = nullptr;
    return character || mannequin;
}

void KTEInstrument::FollowCharacter() {
    // Removing first keeps a repeated call from adding the same listeners twice.
    StopFollowing();
    Listen(character->OnBecameVisible, &Self::HandleVisible);
    Listen(character->OnBecameInvisible, &Self::HandleInvisible);
    Listen(character->onManualAddToMenu, &Self::HandleManualAdd);
}

void KTEInstrument::StopFollowing() {
    Unlisten(character->OnBecameVisible, &Self::HandleVisible);
    Unlisten(character->OnBecameInvisible, &Self::HandleInvisible);
    Unlisten(character->onManualAddToMenu, &Self::HandleManualAdd);
}

void KTEInstrument::OnOverSocketRecieve(KTSocket*) {
    // On a move straight from one holder to another, the old one's hands must open before
    // FindHolder overwrites character and mannequin.
    LeaveHolder();
    if (!FindHolder()) return;
    if (character) {
        FollowCharacter();
        PlayEffects();
    }
    HandleHands(false);
}
void KTEInstrument::OnRemovedFromSocket(KTSocket*) { LeaveHolder(); }
void KTEInstrument::LeaveHolder() {
    // HandleHands needs one of the two. A second call, as from OnDestroy after the instrument was
    // taken away, has nothing left to undo.
    if (!character && !mannequin) return;
    if (character) StopFollowing();
    // This reads the holder's hands, so it comes before the holder is forgotten.
    HandleHands(true);
    character = nullptr;
    mannequin = nullptr;
    StopEffects();
}

void KTEInstrument::PlayEffects() {
    if (character && character->IsInMenu()) return;
    isPlaying = true;
    notes.Play();
    if (!loop || loop.IsPlaying()) return;
    auto source = loop.Controller()->Source();
    // HandleInvisible pauses and keeps the position, so a position other than 0 marks a loop to go
    // on with.
    if (source->Position() != 0)
        source->UnPause();  // on from where it was paused
    else
        loop.Play();
}

void KTEInstrument::StopEffects() {
    isPlaying = false;
    notes.Stop();
    loop.Stop();
}

void KTEInstrument::HandleInvisible() {
    isPlaying = false;
    notes.Stop();
    if (loop.IsPlaying()) loop.Controller()->Source()->Pause();
}

void KTEInstrument::HandleHands(bool open) {
    auto& hands = character ? character->socketData : mannequin->socketData;
    auto handle = [&](const Ref<KTSocket>& hand, DisableHands which) {
        bool isItsOwn = hand && transform->Parent() == hand->transform;  // or the instrument would fall out
        // The enum values work as bits: Left is 1, Right 2 and Both 3, so Both & Right gives 2 and
        // that hand is handled. The exception for its own hand holds for closing; opening reaches
        // that hand too.
        if (int(disableHands) & int(which) && (open || !isItsOwn)) SetHandOpen(hand, open, this);
    };
    handle(hands.leftHand, DisableHands::Left);
    handle(hands.rightHand, DisableHands::Right);
}

namespace {

// A flute. It points at the mouth of the person who holds it.
class KTEFlute : public KTInteractive {
    COMPONENT(KTEFlute, KTInteractive)
    bool isUpright = false;  // its picture has the mouthpiece at the top, else at the side

    void Start() override { Point(Above<KTSocket>()); }
    void OnOverSocketRecieve(KTSocket* socket) override { Point(socket); }
    void OnRemovedFromSocket(KTSocket*) override { StopAllRoutines(); }

  private:
    void Point(Ref<KTSocket> socket) {
        auto character = Above<KTECharacterController>();
        if (!character || !socket) return;
        // An earlier loop would go on aiming from the old socket.
        StopAllRoutines();
        StartRoutine(RotateFlute(character, socket));
    }

    Routine RotateFlute(Ref<KTECharacterController> character, Ref<KTSocket> socket) {
        for (; character && socket; co_await NextFrame()) {
            Vector2 toMouth = character->socketData.mouth->WorldPosition() - socket->WorldPosition();
            // With x as the first argument the angle is measured from straight up: a mouth at (0,
            // 1) from the socket gives 0, one at (1, 0) gives 90.
            float angle = std::atan2(toMouth.x, toMouth.y) * kDegrees;
            if (isUpright)
                SetWorldRotation(-angle);
            else
                SetLocalRotation(angle);
        }
    }
};
DESCRIBE_WITH_UNUSED(KTEFlute, isUpright, UNUSED_FIELD(SensitiveType, rightHand)).NotSaved();

// A drum for the belly. Its music runs all the time, but it is only heard while the person who wears the drum has
// sticks in a hand.
class KTEDrum : public KTInteractive {
    COMPONENT(KTEDrum, KTInteractive)
    Ref<AudioClip> loopSound;
    bool isPlaying = false;
    Ref<KTECharacterController> tempChar;  // the person who wears it; silent while out of view

    void Start() override;
    void OnPointerDown(Vector2) override { Leave(); }
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override {
        if (socket->Above<KTECharacterController>()) Leave();
    }

    void PlayMusic() {  // from the beginning
        loop.Play();
        Join(Above<KTECharacterController>());
        SetHeard(true);
    }

    void StopMusic() { Leave(); }

  private:
    void SetHeard(bool heard) {
        isPlaying = heard;
        // Muting instead of stopping lets the music run on, so it is heard again further along,
        // not from its beginning.
        loop.SetVolume(heard ? 1 : 0);
        if (heard && !loop.IsPlaying()) loop.Play();  // the object was switched off for a while
        auto notes = Within<ParticleSystem>();
        if (notes && heard) notes->Play();
        if (notes && !heard) notes->Stop();
    }

    void Join(Ref<KTECharacterController> character);
    void Leave() {
        // Without its listeners, the old wearer's events can't turn the sound on again.
        Join(nullptr);
        SetHeard(false);
    }

    void HandleVisible();
    void HandleInvisible() { SetHeard(false); }
    void HandleManualAdd() { SetHeard(false); }

    OwnSound loop;
};
DESCRIBE(KTEDrum, loopSound, isPlaying, tempChar);
METHODS(KTEDrum, PlayMusic, StopMusic);

// A drumstick. In the hand of a person who wears a drum, it starts the music.
class KTEDrumSticks : public KTInteractive {
    COMPONENT(KTEDrumSticks, KTInteractive)
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (auto drum = IsHand(socket) ? DrumOf(socket) : nullptr) drum->PlayMusic();
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        auto drum = DrumOf(socket);
        // The test for a drum comes first: DrumOf finds one only if there is a character, and
        // CheckNrOfDrumSticks uses that character unchecked.
        if (drum && CheckNrOfDrumSticks(socket) == 1) drum->StopMusic();  // these were the last
    }

  private:
    static Ref<KTEDrum> DrumOf(const KTSocket* socket) {
        auto character = socket->Above<KTECharacterController>();
        return character ? character->socketData.accesory->Within<KTEDrum>() : nullptr;
    }

    static int CheckNrOfDrumSticks(const KTSocket* socket) {
        return int(socket->Above<KTECharacterController>()->gameObject->AllWithin<KTEDrumSticks>().size());
    }
};
DESCRIBE(KTEDrumSticks);

void KTEDrum::Start() {
    loop = LoopSound(loopSound, 0);
    // Runs at volume 0 until SetHeard raises it.
    loop.Play();
    auto character = Above<KTECharacterController>();
    if (character && character->socketData.accesory->Within<KTEDrum>()) Join(character);
}

void KTEDrum::Join(Ref<KTECharacterController> character) {
    // The listeners hang on tempChar, so they must go before it is replaced. Joining the same
    // person again leaves one set of them, and joining null just leaves.
    if (tempChar) {
        Unlisten(tempChar->OnBecameVisible, &Self::HandleVisible);
        Unlisten(tempChar->OnBecameInvisible, &Self::HandleInvisible);
        Unlisten(tempChar->onManualAddToMenu, &Self::HandleManualAdd);
    }
    tempChar = character;
    if (!tempChar) return;
    Listen(tempChar->OnBecameVisible, &Self::HandleVisible);
    Listen(tempChar->OnBecameInvisible, &Self::HandleInvisible);
    Listen(tempChar->onManualAddToMenu, &Self::HandleManualAdd);
}

void KTEDrum::OnOverSocketRecieve(KTSocket* socket) {
    if (!socket->socketTag.IsEqual(Tags::CharAccessory)) return;
    auto character = socket->Above<KTECharacterController>();
    if (!character) return;
    Join(character);
    // The person may hold a stick already, and that stick won't enter a hand again to call
    // PlayMusic.
    HandleVisible();
}

void KTEDrum::HandleVisible() {
    // Needs tempChar. Join adds this listener only after its null check, and OnOverSocketRecieve
    // joins a character just before it calls this.
    auto& body = tempChar->socketData;
    bool isWorn = body.accesory->Within<KTEDrum>();
    if (isWorn && (body.leftHand->Within<KTEDrumSticks>() || body.rightHand->Within<KTEDrumSticks>())) SetHeard(true);
}

// A toy microphone. It records nothing: after a while in a finger it only logs a line.
class KTEMicrophone : public KTInteractive {
    COMPONENT(KTEMicrophone, KTInteractive)
    float recordingTime = 3;
    bool isOn = false;

    void OnPointerDown(Vector2) override {
        if (isOn) return;
        isOn = true;
        After(recordingTime, &Self::PlayMic);
    }

    void OnPointerUp(Vector2) override {
        isOn = false;
        // Letting go before recordingTime is over, 3 seconds by default, drops the waiting
        // PlayMic, so nothing is logged.
        CancelAfter(&Self::PlayMic);
    }

    // For partners.
    void StopRecording() {
        isOn = false;
        Postpone(0.2f, &Self::PlayMic);
    }
    void Off() {}

  private:
    void PlayMic() {
        isOn = false;
        LogInfo("playback", this);
    }
};
DESCRIBE_WITH_UNUSED(KTEMicrophone, UNUSED_FIELD(Ref<AudioSource>, RecordedVoice), recordingTime).NotSaved();
METHODS(KTEMicrophone, StopRecording, PlayMic, Off);

}  // namespace
