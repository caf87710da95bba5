/*
 * Runs the music props of a dance school: sound, lights, throbbing speakers and particles start
 * and stop together. In the first three props a socket is in control: MusicPlace turns things
 * arriving, growing back or leaving into calls of StartMusic and StopMusic, and isPlaying
 * remembers which came last. Its Start also calls StopMusic when nothing plays, so each StopMusic
 * has to work without a StartMusic before it. The other props are switched through Switch or
 * SetPlaying and pick up their earlier state in Start.
 */
#include "locations/dance/music.h"

#include "behaviours/characters/character.h"
#include "behaviours/play/disc.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/script.h"
#include "engine/animate/tween.h"

DESCRIBE(MusicPlace);

void MusicPlace::WhenLoaded() {
    // A thing that is still growing back is turned away by OnReceivedObject, so it has to be
    // offered again once it is whole.
    Listen(Socket()->OnGrownBack, &Self::OnReceivedObject);
    if (isPlaying && Socket()->Count()) return;  // after a pause the music goes on where it was
    // Reached with isPlaying set only if the socket was emptied in the meantime. The flag is
    // cleared first, so the loop below starts from silence.
    if (std::exchange(isPlaying, false)) StopMusic();
    // Stays set until this function returns, so that listeners can tell a restored thing from one
    // just put in. OnReceivedObject doesn't look at it, and the music starts all the same.
    ScopedBool quiet(KTSocket::isQuiet, true);
    for (auto& thing : Socket()->DraggablesList()) OnReceivedObject(thing);
}

void MusicPlace::OnReceivedObject(KTDraggableObject* thing) {
    if (thing->IsGrowingBack() || !MakesMusic(thing)) return;
    // A second thing replaces the first. Without this stop, a StartMusic that sets a timer, as the
    // disc jockey's table does, would leave two of them running.
    if (isPlaying) StopMusic();
    isPlaying = true;
    if (auto disc = thing->Get<MusicDisc>()) disc->Play(true);
    StartMusic(thing);
}

void MusicPlace::OnRemovedObject(KTDraggableObject* thing) {
    // The disc is told to stop even if isPlaying is false; StopMusic runs only for music that was
    // started.
    if (auto disc = thing->Get<MusicDisc>()) disc->Play(false);
    if (isPlaying) StopMusic();
    isPlaying = false;
}

namespace {

void RunEffects(const List<Effect>& effects, bool on) {
    for (auto& effect : effects) effect.PlayOrStop(on);
}

void RunSpeakers(const List<RComponent>& animations, bool on) {
    for (auto& animation : animations) RunOrReset(animation.GetTarget<FrameAnimation>(), on);
}

// A disc jockey's table. The disc chooses the light.
class KTCDanceSchoolDjTableMusic : public MusicPlace {
    COMPONENT(KTCDanceSchoolDjTableMusic, MusicPlace)
    List<RGameObject> speakers, glowingLights;
    RComponent discoBall;
    RGameObject green, yellow, pink;  // lights for green, blue and red discs
    List<Effect> particles;

  protected:
    void StartMusic(const KTDraggableObject* disc) override {
        ShowLight(LightFor(disc));
        for (auto& speaker : speakers) Throb(speaker.Target(), 0.1f);
        SetPartyOn(true);
        // StopMusic leaves isGlowing false, so the first blink after a start turns the lights on.
        Every(0, 0.5f, &Self::BlinkLights);
    }

    void StopMusic() override {
        // Has to end the blinking, or the next BlinkLights would turn the lights on again after
        // SetGlowing(false).
        CancelAllAfter();
        ShowLight(nullptr);
        for (auto& speaker : speakers) Tween::Stop(speaker.Target());
        SetPartyOn(false);
        SetGlowing(false);
    }

  private:
    void SetPartyOn(bool on) {
        RunEffects(particles, on);
        // The ball is optional, so the particles are switched before this return.
        if (!discoBall.IsAssigned()) return;
        discoBall.target->gameObject->SetActive(on);
        RunOrReset(discoBall.GetTarget<FrameAnimation>(), on);
    }

    // Returns the address of a member and not a copy, because ShowLight compares addresses. A disc
    // with the light Blue gives &yellow: yellow is shown, green and pink are hidden. With null no
    // address matches, and all three go dark.
    const RGameObject* LightFor(const KTDraggableObject* disc) const {  // null: none
        using enum MusicDisc::Light;
        auto light = MusicDisc::LightOf(disc, {{"214", Green}, {"215", Red}, {"216", Blue}});
        if (light == Green) return &green;
        if (light == Red) return &pink;
        return light == Blue ? &yellow : nullptr;
    }

    void ShowLight(const RGameObject* shown) {
        for (auto* light : {&green, &yellow, &pink}) SetShown(*light, light == shown);
    }

    void BlinkLights() { SetGlowing(!isGlowing); }
    void SetGlowing(bool on) {
        isGlowing = on;
        SetShown(glowingLights, on);
    }

    bool isGlowing = false;
};
DESCRIBE(KTCDanceSchoolDjTableMusic, speakers, glowingLights, discoBall, green, yellow, pink, particles);

// A record player with speakers. They throb while it plays.
class KTCDanceSchoolCdPlayer : public MusicPlace {
    COMPONENT(KTCDanceSchoolCdPlayer, MusicPlace)
    List<RComponent> particles, speakersAnim;
    List<RGameObject> gosToActivate;  // seen while it plays

  protected:
    void StartMusic(const KTDraggableObject*) override { SetPartyOn(true); }
    void StopMusic() override { SetPartyOn(false); }

  private:
    void SetPartyOn(bool on) {
        SetShown(gosToActivate, on);
        for (auto& effect : particles) Effect(effect.GetTarget<KTEInstantiateParticleSystem>()).PlayOrStop(on);
        RunSpeakers(speakersAnim, on);
    }
};
DESCRIBE(KTCDanceSchoolCdPlayer, particles, speakersAnim, gosToActivate);

// A piano. A person who sits down at it plays.
class KTCDanceSchoolPianoWithSpeakers : public MusicPlace {
    COMPONENT(KTCDanceSchoolPianoWithSpeakers, MusicPlace)
    Ref<AudioClip> sound;
    List<Effect> particles;
    List<RComponent> speakersAnim;

  protected:
    // Anything but a character may lie in the socket without starting the tune or changing
    // isPlaying.
    bool MakesMusic(const KTDraggableObject* thing) const override {
        return bool(thing->Get<KTECharacterController>());
    }

    void StartMusic(const KTDraggableObject*) override { SetPartyOn(true); }
    void StopMusic() override { SetPartyOn(false); }

  private:
    void SetPartyOn(bool on) {
        // Made on first use, because the base class can call StopMusic or StartMusic from Start as
        // well as from WhenLoaded, and either may be the first to need it.
        if (!tune) tune = LoopSound(sound);
        tune.PlayOrStop(on);
        RunEffects(particles, on);
        RunSpeakers(speakersAnim, on);
    }

    OwnSound tune;
};
DESCRIBE(KTCDanceSchoolPianoWithSpeakers, sound, particles, speakersAnim);

// A wall of speakers. A tap switches its music on and off.
class KTCDanceSchoolReceptionSpeakers : public SwitchedProp {
    COMPONENT(KTCDanceSchoolReceptionSpeakers, SwitchedProp)
    List<RGameObject> bigSpeakers, smolSpukers;  // the small ones shrink while the big ones grow
    Ref<AudioClip> sound;

    void Start() override {
        whileOn.sound = LoopSound(sound);
        Super::Start();
    }

    void Switch(bool on) override {
        // Must come first: UpdateSpeakers goes by isOn, not by the parameter.
        Super::Switch(on);
        for (auto* notes : gameObject->AllWithin<KTEInstantiateParticleSystem>()) Effect(notes).PlayOrStop(on);
        UpdateSpeakers(bigSpeakers, 0.2f);
        // The negative size makes Throb pull these inwards. Both groups use its 0.4 second beat,
        // so they move against each other in step.
        UpdateSpeakers(smolSpukers, -0.15f);
    }

  private:
    void UpdateSpeakers(const List<RGameObject>& speakers, float by) const {
        for (auto& speaker : speakers) {
            if (isOn)
                Throb(speaker.Target(), by);
            else
                Tween::Stop(speaker.Target());
        }
    }
};
DESCRIBE(KTCDanceSchoolReceptionSpeakers, bigSpeakers, smolSpukers, sound, isOn);

// A boombox. Each press of playClick plays another tune, and stopClick stops the music.
class KTCDanceSchoolStaticBoombox : public KTBehaviour {
    COMPONENT(KTCDanceSchoolStaticBoombox, KTBehaviour)
    Ref<KTClickableObject> playClick, stopClick;
    List<Ref<AudioClip>> sounds;
    bool isOn = false;

    void Start() override {
        if (!sounds.empty()) tune = LoopSound(sounds.front());
        if (playClick) Listen(playClick->OnPointerDown, &Self::HandlePlay);
        if (stopClick) Listen(stopClick->OnPointerDown, &Self::HandleStop);
        // Inactive ones are included because SetPlaying(false) leaves the cones hidden.
        auto cones = Within<KTEObjectAnimation>(Inactive::Include);
        if (isOn || (cones && cones->isPlaying)) SetPlaying(true);  // as it was saved
    }

  private:
    void HandlePlay() {
        if (sounds.size() > 1) {
            // Picks an index other than the current one: with three tunes and song at 0, it
            // becomes 1 or 2. So the first press already leaves the tune that Start loaded. A
            // single tune skips this block and is simply played.
            song = OtherIndex(song, int(sounds.size()));
            if (!tune) tune = LoopSound(sounds[song]);  // the first one may be missing
            tune.SetClip(sounds[song]);
        }
        SetPlaying(true);
    }

    void HandleStop() { SetPlaying(false); }
    void SetPlaying(bool on) {
        isOn = on;
        tune.SetPlaying(on);
        auto cones = Within<KTEObjectAnimation>(Inactive::Include);
        SetShown(cones, true);  // there may be notes below them
        for (auto* notes : gameObject->AllWithin<KTEInstantiateParticleSystem>()) Effect(notes).PlayOrStop(on);
        if (!cones) return;
        RunOrReset(cones, on);
        // Comes last: when the music stops, the cones were shown above only so that the notes
        // below them could be reached, and are hidden again here.
        cones->SetActive(on);
    }

    int song = 0;
    OwnSound tune;
};
DESCRIBE(KTCDanceSchoolStaticBoombox, playClick, stopClick, sounds, isOn).NotSaved();

// A musical box: the dancer on its lid turns to the tune.
class KTCDanceSchoolBallerinaFigure : public SwitchedProp {
    COMPONENT(KTCDanceSchoolBallerinaFigure, SwitchedProp)
    Ref<AudioClip> sound;

    void Start() override {
        whileOn.sound = LoopSound(sound);
        // Settled before Super::Start, so that the base class starts with the final value. The |=
        // keeps an isOn that is already set, even if the dancer stands still.
        if (auto dancer = Get<KTEObjectAnimation>()) isOn |= dancer->isPlaying;  // as it was saved
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        RunOrReset(Get<KTEObjectAnimation>(), on);
    }
};
DESCRIBE(KTCDanceSchoolBallerinaFigure, sound, isOn).NotSaved();

}  // namespace
