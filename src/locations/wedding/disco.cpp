#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/effect.h"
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
    std::vector<Effect> particles;
    std::vector<RGameObject> speakers;
    RGameObject floorConstantLights, floorDummy;  // shown while the music plays
    std::vector<DJButtons> buttonList;
    Ref<KTSocket> singerSocket;
    std::vector<Ref<AudioClip>> maleSingingSounds, femaleSingingSounds, girlSingingSounds,
        boySingingSounds;  // one for each track

    void WhenLoaded() override {
        for (auto [voice, sounds] : Songs())
            if (!*voice && !sounds->empty()) *voice = LoopSound(sounds->front(), 0);
        Listen(singerSocket->OnReceivedObject, &Self::HandleSinger);
        Listen(singerSocket->OnRemovedObject, &Self::Mute);
        End();
        Mute();
        if (auto singer = singerSocket->FirstChild()) HandleSinger(nullptr, singer.get());
        if (auto disc = Socket()->FirstChild()) OnReceivedObject(nullptr, disc.get());
    }

    void OnReceivedObject(Object*, KTDraggableObject* disc) override {
        StopAllRoutines();
        SetTrack(disc);
        for (auto* voice : Voices()) voice->Play();
        music.Begin(this);
        waitTime = NameContains(disc, "disk_yellow") ? 0.2f
                   : NameContains(disc, "disk_red")  ? 0.3f
                   : NameContains(disc, "disk_blue") ? 0.15f
                                                     : 0.25f;
        Party(true);
        StartRoutine(LightsSwitch());
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override { End(); }

  private:
    std::vector<std::pair<OwnSound*, std::vector<Ref<AudioClip>>*>> Songs() {
        return {{&male, &maleSingingSounds},
                {&female, &femaleSingingSounds},
                {&girl, &girlSingingSounds},
                {&boy, &boySingingSounds}};
    }

    std::vector<OwnSound*> Voices() { return {&male, &female, &girl, &boy}; }

    // Discs that aren't in the list keep the song that was sung last.
    void SetTrack(const KTDraggableObject* disc) {
        constexpr const char* kTracks[] = {"123_others_disk", "124_others_disk", "125_others_disk"};
        auto named =
            std::find_if(std::begin(kTracks), std::end(kTracks), [&](auto* name) { return NameContains(disc, name); });
        auto track = size_t(named - std::begin(kTracks));
        for (auto [voice, sounds] : Songs())
            if (track < sounds->size()) voice->SetClip(sounds->at(track));
    }

    void End() {
        StopAllRoutines();
        for (auto* voice : Voices()) voice->Stop();
        music.End();
        Party(false);
        for (auto* lights : {&discoBallLights, &floorLights}) lights->Target()->SetActive(false);
    }

    void Party(bool on) {
        for (auto& effect : particles) effect.PlayOrStop(on);
        for (auto& speaker : speakers) {
            auto pumps = speaker.Target()->Get<KTEClickObjectAnimation>();
            on ? pumps->PlayAnimation() : pumps->StopAnimation();
            if (!on) pumps->ResetAnimation();
        }
        for (auto* light : {&floorConstantLights, &floorDummy}) light->Target()->SetActive(on);
    }

    // -------------------------------------------------------------------------------------------------- the lights
    Routine LightsSwitch() {
        for (bool lit = true, left = true;; lit = !lit, left = !left) {
            if (lit) {
                for (auto* spot : discoBallLights.Target()->AllBelow<SpriteRenderer>(Inactive::Include)) {
                    spot->SetEnabled(Random::Below(2) == 1);
                    spot->SetColor(AnyColor());
                }
                for (auto* dot : floorLights.Target()->AllBelow<SpriteRenderer>(Inactive::Include))
                    dot->SetColor(AnyColor());
            }
            for (auto* lights : {&discoBallLights, &floorLights}) lights->Target()->SetActive(lit);
            for (auto& slider : buttonList) {
                auto knob = slider.rButton.Target();
                float x = knob->transform->LocalPosition().x;
                float to = left ? Random::Range(slider.limits.x, x) : Random::Range(x, slider.limits.y);
                Tween::MoveTo(knob, OnlyX(to), waitTime).Local().Ease(Ease::Linear);
            }
            co_await Seconds(waitTime);
        }
    }

    static Color AnyColor() {
        auto part = [] { return Random::Range(0.2f, 1); };
        return {part(), part(), part(), 1};
    }

    // -------------------------------------------------------------------------------------------------- the singer
    void HandleSinger(Object*, KTDraggableObject* guest) {
        if (auto singer = guest->Get<KTECharacterController>()) {
            bool isBaby = singer->bodyType == CharacterBodyType::Baby;
            bool isBoy =
                isBaby ? NameContains(guest, "boy", Letters::AnyCase) : singer->gender == CharacterGender::Male;
            bool isAdult = singer->bodyType == CharacterBodyType::Adult;
            sings = isAdult ? isBoy ? &male : &female : isBoy ? &boy : &girl;
        }
        Mute();
        sings->SetVolume(1);
    }

    void Mute() {
        for (auto* voice : Voices()) voice->SetVolume(0);
    }

    OwnSound male, female, girl, boy;
    OwnSound* sings = &male;  // the voice of the last singer
    QuietRoom music;
    float waitTime = 0.25f;  // seconds of a flash
};
DESCRIBE(KTCWeddingDiscoBallWithFloorDots::DJButtons, rButton, limits);
DESCRIBE(KTCWeddingDiscoBallWithFloorDots, discoBallLights, floorLights, particles, speakers, floorConstantLights,
         floorDummy, buttonList, singerSocket, maleSingingSounds, femaleSingingSounds, girlSingingSounds,
         boySingingSounds);

}  // namespace
