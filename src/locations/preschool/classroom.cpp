#include "behaviours/play/blackboard.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/spawners.h"
#include "engine/object/unused_fields.h"
#include "locations/preschool/pictures.h"

namespace {

// The board of the classroom, and its chalks.
class KTCPreschoolBlackboard : public KTEBlackboard {
    COMPONENT(KTCPreschoolBlackboard, KTEBlackboard)
    void SimulatePointerUp() { OnPointerUp({}); }  // ends a line
};
DESCRIBE(KTCPreschoolBlackboard).NotSaved();
METHODS(KTCPreschoolBlackboard, SimulatePointerUp);

// A chalk for this board.
class KTCPreschoolChalk : public KTEChalk {
    COMPONENT(KTCPreschoolChalk, KTEChalk)
};
DESCRIBE(KTCPreschoolChalk).NotSaved();

// The base of clocks and animals on the wall. A tap plays their pictures for a while.
class TappedPictures : public KTInteractive {
    COMPONENT(TappedPictures, KTInteractive)
    Pictures frames;              // the first is at rest
    float animationSpeed = 0.1f;  // seconds for each

    void OnPointerDown(Vector2) override {
        if (playing) return;
        PlayTapSound();
        playing = StartRoutine(PlayOnce());
    }

    void BeforeSave() override {
        if (!playing) return;
        playing.Stop();
        ShowFirst(this, frames);
    }

  protected:
    TappedPictures() = default;
    virtual void PlayTapSound() {}
    virtual Routine PlayAll() = 0;
    Routine Play(PlayOrder order = PlayOrder::Forwards) {
        return PlayPictures(Get<SpriteRenderer>(), frames, animationSpeed, order);
    }

  private:
    Routine PlayOnce() {
        co_await PlayAll();
        ShowFirst(this, frames);
    }

    RoutineHandle playing;
};
DESCRIBE(TappedPictures);

// A parrot flaps its wings, says something, and blinks.
class KTCPreschoolParrot : public TappedPictures {
    COMPONENT(KTCPreschoolParrot, TappedPictures)
    List<Ref<AudioClip>> sounds;

    void Start() override { StartRoutine(Blink(ClosedEye(this))); }

  protected:
    void PlayTapSound() override { PlaySound(RandomOf(sounds)); }
    Routine PlayAll() override {
        co_await Play();
        co_await Play(PlayOrder::Backwards);
    }
};
DESCRIBE(KTCPreschoolParrot, frames, animationSpeed, sounds).NotSaved();

// A cuckoo clock. A tap lets its bird come out.
class KTCPreschoolClock : public TappedPictures {
    COMPONENT(KTCPreschoolClock, TappedPictures)
    int timesToLoop = 1;
    Ref<AudioClip> cuckooSound;
    bool isPlaying = false;  // true: taps do nothing

    void Start() override { ShowFirst(this, frames); }
    void OnPointerDown(Vector2 finger) override {
        if (!isPlaying) Super::OnPointerDown(finger);
    }

  protected:
    void PlayTapSound() override { PlaySound(cuckooSound); }
    Routine PlayAll() override {
        Get<SpriteRenderer>()->SetEnabled(true);  // content may have it switched off until then
        for (int i = 0; i < timesToLoop; ++i) {
            co_await Play();
            Pictures moving(frames.begin() + !frames.empty(), frames.end());
            co_await PlayPictures(Get<SpriteRenderer>(), moving, animationSpeed, PlayOrder::Backwards);
            ShowFirst(this, frames);
            co_await NextFrame();
        }
    }
};
DESCRIBE(KTCPreschoolClock, frames, animationSpeed, timesToLoop, cuckooSound, isPlaying).NotSaved();

// A clock that looks like a bee, and moves after a tap.
class KTCPreschoolBeeClock : public TappedPictures {
    COMPONENT(KTCPreschoolBeeClock, TappedPictures)
    int timesToPlay = 0;

  protected:
    Routine PlayAll() override {
        for (int i = 0; i < timesToPlay; ++i) co_await Play();
    }
};
DESCRIBE(KTCPreschoolBeeClock, frames, animationSpeed, timesToPlay).NotSaved();

// A radio: silent in its first picture, and with a song for each of the others.
class KTCPreschoolRadio : public TapCycle {
    COMPONENT(KTCPreschoolRadio, TapCycle)
    Pictures sprites;
    int currentSprite = 0;
    Ref<SpriteRenderer> spriteRenderer;
    List<Ref<AudioClip>> songs;

    void Start() override {
        if (!songs.empty()) music = LoopSound(songs[0]);
        PlayMusic(currentSprite);  // without pictures, it always plays this song
        Super::Start();
    }

    void PlayMusic(int song) {  // from 1; 0: none
        StopMusic();
        if (song < 1 || song > int(songs.size()) || !songs[size_t(song) - 1]) return;
        music.SetClip(songs[size_t(song) - 1]);
        music.Play();
    }

    void StopMusic() { music.Stop(); }

  protected:
    int& Current() override { return currentSprite; }
    int Count() const override { return spriteRenderer ? int(sprites.size()) : 0; }
    void Show(int number) override {
        auto& picture = sprites[number];
        spriteRenderer->SetSprite(picture);
        if (number && !picture) return;  // the last song goes on
        PlayMusic(number);
    }

  private:
    OwnSound music;
};
DESCRIBE(KTCPreschoolRadio, sprites, currentSprite, spriteRenderer, songs)
    .ContentOnly({"sprites", "spriteRenderer", "songs"});
METHODS(KTCPreschoolRadio, PlayMusic, StopMusic);

// An air conditioner. While it is on, its light is seen.
class KTCPreschoolAirConditioner : public SwitchedProp {
    COMPONENT(KTCPreschoolAirConditioner, SwitchedProp)
    bool staysAsLeft = false;  // after a restart; false: it is off then

    void Start() override {
        whileOn.seen = transform->Child(0)->gameObject;
        if (!staysAsLeft) whileOn.seen->SetActive(false);
        Super::Start();
    }
};
DESCRIBE(KTCPreschoolAirConditioner, staysAsLeft).NotSaved();

// A lamp. It switches when the finger is lifted.
class KTCPreschoolLampController : public KTInteractive {
    COMPONENT(KTCPreschoolLampController, KTInteractive)
    Ref<Transform> light;
    Ref<AudioClip> audio, audioOff;
    bool staysAsLeft = false;  // after a restart; false: the first tap always lights the lamp

    void Start() override { onSound = KeepSound(audio); }
    void OnPointerUp(Vector2) override {
        if (staysAsLeft && light) isOn = light->gameObject->ActiveSelf();
        isOn = !isOn;
        SetShown(light, isOn);
        if (!isOn)
            PlaySound(audioOff);
        else if (!onSound.IsPlaying())
            onSound.Play();
    }

  private:
    bool isOn = false;
    OwnSound onSound;
};
DESCRIBE(KTCPreschoolLampController, light, audio, audioOff, staysAsLeft).NotSaved();

// The switch for the light of a whole room.
class KTCPreschoolSwitch : public SwitchedProp {
    COMPONENT(KTCPreschoolSwitch, SwitchedProp)
    Ref<Sprite> onSprite, offSprite;
    Ref<Transform> lightSprites;
    bool staysAsLeft = false;  // after a restart; false: the first tap always turns the lights off

    void Start() override {
        if (lightSprites) whileOn.seen = lightSprites->gameObject;
        isOn = true;  // unless the saved lights are off
        Super::Start();
        if (!staysAsLeft) isOn = true;
    }

    void Switch(bool on) override {
        Super::Switch(on);
        ShowSprite(Get<SpriteRenderer>(), on ? onSprite : offSprite);
    }
};
DESCRIBE(KTCPreschoolSwitch, onSprite, offSprite, lightSprites, staysAsLeft).NotSaved().Ignores({"isOn"});

// A building block of the shelf.
class KTCPreschoolCube : public KTBehaviour {
    COMPONENT(KTCPreschoolCube, KTBehaviour)
};
DESCRIBE_WITH_UNUSED(KTCPreschoolCube, UNUSED_FIELD(int, place, -1)).NotSaved();

// The shelf for building blocks. A block that is dropped onto it goes on to the first free place. If no place is free,
// the block waits here.
class KTCPreschoolPlaceCube : public KTResponse {
    COMPONENT(KTCPreschoolPlaceCube, KTResponse)
    List<Ref<KTSocket>> sockets;

    void WhenLoaded() override {
        for (auto& socket : sockets)
            if (socket) Listen(socket->OnRemovedObject, &Self::PassCubeOnLater);
    }

    void OnReceivedObject(KTDraggableObject*) override { PassCubeOnLater(); }

  private:
    void PassCubeOnLater() { After(0, &Self::PassCubeOn); }  // the other place is still letting its block go
    void PassCubeOn() {
        auto cube = Socket()->FirstChild();
        if (!cube) return;
        for (auto& socket : sockets) {
            if (!socket || socket->Count() || !cube->ContainsSocketTag(socket->socketTag)) continue;
            Socket()->Remove(cube);
            socket->Receive(cube);
            return;
        }
    }
};
DESCRIBE(KTCPreschoolPlaceCube, sockets).NotSaved();

// A bowl of candy. Its pictures show whether any candy is left.
class KTCPreschoolCandyBowlSpriteManager : public KTBehaviour {
    COMPONENT(KTCPreschoolCandyBowlSpriteManager, KTBehaviour)
    List<Ref<Transform>> fullSprites, emptySprites;

    void WhenLoaded() override {
        auto spawner = Get<KTClickSpawner>();
        Listen(spawner->OnRanOutOfItems, &Self::HandleEmpty);
        Listen(spawner->OnHaveItemsAgain, &Self::HandleFull);
        SetFull(spawner->AvailItemsCount() > 0);
    }

  private:
    void HandleEmpty() { SetFull(false); }
    void HandleFull() { SetFull(true); }
    void SetFull(bool full) {
        for (auto& look : fullSprites) SetShown(look, full);
        for (auto& look : emptySprites) SetShown(look, !full);
    }
};
DESCRIBE(KTCPreschoolCandyBowlSpriteManager, fullSprites, emptySprites);

}  // namespace
