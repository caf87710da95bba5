/*
 * Plays one song in four voices at once and lets the volume decide which of them is heard. A disc
 * picks the clips, starts all four voices and begins the routine that flashes the lights and moves
 * the sliders; taking the disc out stops all of this. The singer's socket changes only volumes, so
 * singer and disc may come in either order. After loading, both sockets are looked at again, and
 * what lies there is handled as if it had just arrived.
 */
#include "behaviours/animation/run_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/effect.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/wedding/quiet_room.h"

namespace {

// The disc player below the mirror ball. While a disc is in it, the ball and the floor flash, and the sliders and the
// speakers move. The person at the microphone sings along.
class KTCWeddingDiscoBallWithFloorDots : public KTResponse {
    COMPONENT(KTCWeddingDiscoBallWithFloorDots, KTResponse)
    struct DJButtons {
        RECORD(DJButtons)
        RGameObject rButton;
        Vector2 limits;  // the smallest and the largest x of the slider
    };
    RGameObject discoBallLights, floorLights;  // the pictures below these flash
    List<Effect> particles;
    List<RGameObject> speakers;
    RGameObject floorConstantLights, floorDummy;  // shown while the music plays
    List<DJButtons> buttonList;
    Ref<KTSocket> singerSocket;
    List<Ref<AudioClip>> maleSingingSounds, femaleSingingSounds, girlSingingSounds,
        boySingingSounds;  // one for each of kSongs

    void Start() override {
        for (auto [voice, sounds] : Songs())
            if (!sounds->empty()) *voice = LoopSound(sounds->front(), 0);
        StopParty();
    }

    void WhenLoaded() override {
        if (singerSocket) {
            Listen(singerSocket->OnReceivedObject, &Self::HandleSinger);
            Listen(singerSocket->OnRemovedObject, &Self::MuteVoices);
            if (auto singer = singerSocket->FirstChild()) HandleSinger(singer.get());
        }
        if (party) return;  // after a pause it goes on
        if (auto disc = Socket()->FirstChild()) OnReceivedObject(disc.get());
    }

    void OnReceivedObject(KTDraggableObject* disc) override {
        // Ends the loop of an earlier disc, so that two loops never flash the same lights.
        StopAllRoutines();
        ChooseSong(disc);
        for (auto* voice : Voices()) voice->Play();
        quietRoom.Mute(this);
        // Must be set before the routine starts, which uses it for its first slider moves and its
        // first wait.
        waitTime = FlashTime(disc);
        SetPartyOn(true);
        party = StartRoutine(LightsSwitch());
    }

    void OnRemovedObject(KTDraggableObject*) override { StopParty(); }

  private:
    // A disc's name tells its song and, by the colour, how fast the lights flash.
    static constexpr const char* kSongs[] = {"123_others_disk", "124_others_disk", "125_others_disk"};
    static constexpr float kFlashTime = 0.25f;  // seconds, with discs of other colours

    void ChooseSong(const KTDraggableObject* disc) {
        // The song and the speed are read from the same name: one with "124_others_disk_blue" in
        // it gives index 1 here and 0.15 seconds in FlashTime.
        auto song = std::ranges::find_if(kSongs, [&](auto* name) { return NameContains(disc, name); });
        if (song == std::end(kSongs)) return;  // other discs keep the song that was sung last
        auto number = size_t(song - std::begin(kSongs));
        for (auto [voice, sounds] : Songs())
            if (number < sounds->size()) voice->SetClip(sounds->at(number));
    }

    static float FlashTime(const KTDraggableObject* disc) {
        if (NameContains(disc, "disk_yellow")) return 0.2f;
        if (NameContains(disc, "disk_red")) return 0.3f;
        return NameContains(disc, "disk_blue") ? 0.15f : kFlashTime;
    }

    List<std::pair<OwnSound*, List<Ref<AudioClip>>*>> Songs() {
        return {{&male, &maleSingingSounds},
                {&female, &femaleSingingSounds},
                {&girl, &girlSingingSounds},
                {&boy, &boySingingSounds}};
    }

    List<OwnSound*> Voices() { return {&male, &female, &girl, &boy}; }

    void StopParty() {
        StopAllRoutines();
        for (auto* voice : Voices()) voice->Stop();
        quietRoom.Unmute();
        SetPartyOn(false);
        // The routine may have been stopped in its lit half, so the lights are hidden here.
        for (auto* lights : {&discoBallLights, &floorLights}) SetShown(*lights, false);
    }

    void SetPartyOn(bool on) {
        for (auto& effect : particles) effect.PlayOrStop(on);
        for (auto& speaker : speakers) RunOrReset(GetFrom<KTEClickObjectAnimation>(speaker.Target()), on);
        for (auto* light : {&floorConstantLights, &floorDummy}) SetShown(*light, on);
    }

    // ---- the lights
    Routine LightsSwitch() {
        // Runs until StopAllRoutines ends it. Both flags flip together, so sliders go left while
        // the lights are on and right while they are off. With a yellow disc each half takes 0.2
        // seconds, a full round 0.4.
        for (bool lit = true, left = true;; lit = !lit, left = !left) {
            if (lit) {
                for (auto* spot : PicturesOf(discoBallLights)) {
                    // About half of the ball's spots stay dark in each flash, while the floor's
                    // dots all light up.
                    spot->SetEnabled(Random::Index(2) == 1);
                    spot->SetColor(RandomColor());
                }
                for (auto* dot : PicturesOf(floorLights)) {
                    dot->SetEnabled(true);
                    dot->SetColor(RandomColor());
                }
            }
            for (auto* lights : {&discoBallLights, &floorLights}) SetShown(*lights, lit);
            for (auto& slider : buttonList) {
                auto knob = slider.rButton.Target();
                if (!knob) continue;
                float x = knob->transform->LocalPosition().x;
                // Picks a place between the knob and one end, so a knob that starts within the
                // limits stays there. With limits -1 and 1 and x at 0.4, it goes somewhere from -1
                // to 0.4, and next time from there towards 1.
                float to = left ? Random::Range(slider.limits.x, x) : Random::Range(x, slider.limits.y);
                Tween::MoveTo(knob, OnlyX(to), waitTime).Local().Ease(Ease::Linear);
            }
            co_await Seconds(waitTime);
        }
    }

    static List<SpriteRenderer*> PicturesOf(const RGameObject& lights) {
        if (!lights.IsAssigned()) return {};
        // Inactive pictures count too, because colours are chosen before the lights are shown
        // again.
        return lights.Target()->AllWithin<SpriteRenderer>(Inactive::Include);
    }

    static Color RandomColor() {
        // No part falls below 0.2, so a lit picture is never black.
        auto part = [] { return Random::Range(0.2f, 1); };
        return {part(), part(), part(), 1};
    }

    // ---- the singer
    void HandleSinger(KTDraggableObject* guest) {
        // A guest that is no character leaves the choice alone, and the last singer's voice is
        // heard.
        if (auto person = guest->Get<KTECharacterController>()) singersVoice = VoiceOf(person);
        MuteVoices();
        singersVoice->SetVolume(1);
    }

    static bool IsBabyBoy(const Object* baby) { return NameContains(baby, "boy", Letters::AnyCase); }
    OwnSound* VoiceOf(const Ref<KTECharacterController>& person) {
        bool isBaby = person->bodyType == CharacterBodyType::Baby;
        // For babies the name decides, not the gender field.
        bool isMale = isBaby ? IsBabyBoy(person) : person->gender == CharacterGender::Male;
        if (person->bodyType == CharacterBodyType::Adult) return isMale ? &male : &female;
        // Babies and all other bodies that are not adult share the children's voices.
        return isMale ? &boy : &girl;
    }

    void MuteVoices() {
        // The voices play on silently, so a singer who comes in the middle joins the song where it
        // is.
        for (auto* voice : Voices()) voice->SetVolume(0);
    }

    OwnSound male, female, girl, boy;
    // Always points to one of the four voices above, so HandleSinger can use it without a check.
    OwnSound* singersVoice = &male;  // of the last singer
    QuietRoom quietRoom;
    RoutineHandle party;          // while the lights flash
    float waitTime = kFlashTime;  // seconds of a flash
};
DESCRIBE(KTCWeddingDiscoBallWithFloorDots::DJButtons, rButton, limits);
DESCRIBE(KTCWeddingDiscoBallWithFloorDots, discoBallLights, floorLights, particles, speakers, floorConstantLights,
         floorDummy, buttonList, singerSocket, maleSingingSounds, femaleSingingSounds, girlSingingSounds,
         boySingingSounds);

}  // namespace
