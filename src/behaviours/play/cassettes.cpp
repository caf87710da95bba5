/*
 * Plays music when a cassette is put into the slot of a player. While a finger holds the cassette
 * over its slot, the cassette finds the player through the slot's component and opens the door.
 * Once it is received, the slot closes the door and starts the speaker, while the cassette itself
 * plays the music. Taking it out stops both. The door remembers whether it is open, so the
 * cassette and the slot can both ask for it to close.
 */
#include "behaviours/toolkit/effect.h"
#include "core/game/audio_controller.h"
#include "engine/animate/animator.h"

namespace {

// The moving parts of a cassette player: a door ("Open", "Close"), and a speaker ("Play", "Default") with notes.
class KTEGrandparentsCassettePlayerSprites : public KTBehaviour {
    COMPONENT(KTEGrandparentsCassettePlayerSprites, KTBehaviour)
    Ref<Animator> door, speaker;
    Effect part1, part2;
    Ref<AudioClip> openSound, closeSound, playSound;

    void OpenDoor() {
        // Only a change moves the door and makes its sound. A second OpenDoor in a row does
        // nothing, and so does a CloseDoor before the first OpenDoor.
        if (!isOpen) MoveDoor("Open", openSound);
        isOpen = true;
    }

    void CloseDoor() {
        if (isOpen) MoveDoor("Close", closeSound);
        isOpen = false;
    }

    void PlaySpeaker() {
        if (speaker) speaker->Play("Play");
        part1.Play();
        part2.Play();
        PlaySoundHere(playSound);
    }

    void StopSpeaker() {
        if (speaker) speaker->Play("Default");
        part1.Stop();
        part2.Stop();
    }

  private:
    void MoveDoor(const char* state, const Ref<AudioClip>& sound) {
        if (door) door->Play(state);
        PlaySoundHere(sound);
    }

    bool isOpen = false;
};
DESCRIBE(KTEGrandparentsCassettePlayerSprites, door, speaker, part1, part2, openSound, closeSound, playSound);
METHODS(KTEGrandparentsCassettePlayerSprites, OpenDoor, CloseDoor, PlaySpeaker, StopSpeaker);

// The slot of a cassette player. Things that aren't among its cassettes fall out again.
class KTECassettePlayerSocket : public KTResponse {
    COMPONENT(KTECassettePlayerSocket, KTResponse)
    RComponent cassettePlayerSprites;
    List<RGameObject> cassette;
    Ref<KTEGrandparentsCassettePlayerSprites> cassPlayerSprites;  // the same player; saved rooms contain it

    // Replaces whatever reference was loaded. The methods here ask Player() and don't depend on
    // this field.
    void Start() override { cassPlayerSprites = Player(); }

    Ref<KTEGrandparentsCassettePlayerSprites> Player() const {
        return cassettePlayerSprites.GetTarget<KTEGrandparentsCassettePlayerSprites>();
    }

    bool CanBeAccepted(const KTDraggableObject* thing) const {
        // Compares the objects themselves, not their kind or tag. With an empty list nothing is
        // accepted, and whatever comes in is discarded.
        return std::ranges::any_of(cassette, [&](auto& own) { return own.Target() == thing->gameObject; });
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!CanBeAccepted(thing)) {
            // Returns before the player is touched, so a wrong thing neither closes the door nor
            // starts the speaker.
            Socket()->Discard(thing);
            return;
        }
        if (auto player = Player()) {
            player->CloseDoor();
            player->PlaySpeaker();
        }
    }

    void OnRemovedObject(KTDraggableObject*) override {
        if (auto player = Player()) player->StopSpeaker();
    }
};
DESCRIBE(KTECassettePlayerSocket, cassettePlayerSprites, cassette, cassPlayerSprites);

// A cassette. Its music plays in the slot of a player. While a finger holds it over the slot, it already looks as it
// will in there.
class KTECassette : public KTInteractive {
    COMPONENT(KTECassette, KTInteractive)
    RGameObject cassettePlayer;  // the slot
    KTSocketTag sock;
    Ref<AudioClip> openCasetteSound, closeCassetteSound;
    Ref<Sprite> inCassettePlayer;
    Ref<AudioClip> music;

    void BeforeSave() override { ShowOwn(); }
    // Must run before Start, which may switch to the look in the slot. BeforeSave puts the own
    // look back for the same reason: else a cassette saved in the slot would take that look for
    // its own.
    void Awake() override { defaultSprite = Within<SpriteRenderer>()->GetSprite(); }  // saved with this look
    void Start() override {
        ShowWhereItIs();
        tune = LoopSound(music);
        // Without music the cassette still has its looks and moves the door; only the sound
        // settings are skipped.
        if (!tune) return;
        tune.Controller()->SetMaxDistance(15);
        tune.Controller()->SetRolloff(2);
        if (IsInSlot()) tune.Play();  // it was there before a restart
    }

    void OnPointerDown(Vector2) override { tune.Stop(); }
    void OnPointerUp(Vector2) override {
        // In a socket the look stays as the socket events have set it.
        if (!Above<KTSocket>()) ShowOwn();
    }

    void OnOverSocketHold(KTSocket* socket) override {
        // This can be called again and again while the finger stays there. isOverSlot lets the
        // door and the sound start only once, and a slot that can't take the cassette doesn't
        // open.
        if (isOverSlot || !IsSlot(socket) || !socket->CanRecieve(Draggable())) return;
        isOverSlot = true;
        Show(inCassettePlayer);
        if (auto player = PlayerOf(socket)) player->OpenDoor();
        PlaySound(openCasetteSound);
    }

    void OnOverSocketExit(KTSocket* socket) override {
        // Undoes only what OnOverSocketHold did. Leaving some other socket, or a slot that never
        // opened, changes nothing.
        if (!isOverSlot) return;
        isOverSlot = false;
        ShowOwn();
        if (auto player = PlayerOf(socket)) player->CloseDoor();
        PlaySound(closeCassetteSound);
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        // Here the tag alone decides, while IsSlot also wants the one object in cassettePlayer. In
        // another slot with the same tag the cassette gets the look and plays, but it doesn't open
        // that door while it is held above.
        if (socket->socketTag != sock.socketTag) return;
        Show(inCassettePlayer);
        tune.Play();
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        if (socket->socketTag != sock.socketTag) return;
        ShowOwn();
        tune.Stop();
    }

  private:
    void ShowOwn() { Show(defaultSprite); }
    bool IsInSlot() const {
        auto socket = Above<KTSocket>();
        return socket && socket->socketTag == sock.socketTag;
    }

    void ShowWhereItIs() {
        if (IsInSlot()) Show(inCassettePlayer);
    }

    void Show(const Ref<Sprite>& look) { Within<SpriteRenderer>()->SetSprite(look); }
    bool IsSlot(const KTSocket* socket) const {
        return cassettePlayer.IsAssigned() && cassettePlayer.Target() == socket->gameObject &&
               socket->socketTag == sock.socketTag;
    }

    static Ref<KTEGrandparentsCassettePlayerSprites> PlayerOf(const KTSocket* socket) {
        auto slot = socket->Get<KTECassettePlayerSocket>();
        // A socket without the slot component has no player, so callers must expect null.
        return slot ? slot->Player() : nullptr;
    }

    Ref<Sprite> defaultSprite;
    bool isOverSlot = false;
    OwnSound tune;
};
DESCRIBE(KTECassette, cassettePlayer, sock, openCasetteSound, closeCassetteSound, inCassettePlayer, music);

}  // namespace
