/*
 * Sets up sounds that belong to a place, and changes the look of pets and of small drawings. The
 * switchable sound gets its player in Start, and taps and the stored isPlaying then act on that
 * player. The background sound is configured once and started. The pet and drawing components keep
 * no record of what they changed: they push their settings onto other objects when an event comes.
 */
#include "locations/home/sound_controller.h"

#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "core/game/audio_controller.h"

DESCRIBE(KTCHomeSoundController, sound, loopSound, is3D, playOnAwaker, isPlaying, clickable);

void KTCHomeSoundController::Start() {
    controller = KeepSound(sound);
    if (!controller) return;
    controller.Controller()->SetLoop(loopSound);
    controller.Controller()->SetIs3D(is3D);
    // A sound that isn't 3D gets false here even with playOnAwaker set, so it starts only through
    // HandleSound.
    controller.Controller()->Source()->playOnAwake = is3D && playOnAwaker;
    if (clickable) Listen(clickable->OnPointerDown, &Self::HandleTap);
    // Comes last, so that a sound stored as playing starts with its loop and 3D settings in place.
    HandleSound(isPlaying);
}

void KTCHomeSoundController::HandleSound(bool playSound) {
    // Asks the player itself and not isPlaying, so a sound that has run out can be started again
    // while isPlaying is still true.
    if (!controller || playSound == controller.IsPlaying()) return;
    controller.Run(playSound);
    isPlaying = playSound;
}

namespace {

// What is always heard at a place.
class KTCHomeBackgroundSound : public KTBehaviour {
    COMPONENT(KTCHomeBackgroundSound, KTBehaviour)
    Ref<AudioClip> sound;
    Ref<Transform> target;  // where it comes from; here, unless set
    float volume = 1, delay = 0;
    float minDistance = 1, maxDistance = 7;  // as far as it is loudest, and heard at all
    bool loop = true, is3D = true;

    void Start() override {
        auto ambience = KeepSound(sound, volume);
        auto controller = ambience.Controller();
        if (!controller) return;
        if (target) controller->SetParent(target);
        controller->SetLoop(loop);
        controller->SetIs3D(is3D);
        controller->SetDistance(minDistance);
        controller->SetMaxDistance(maxDistance);
        // Starts only after place, loop and distances are set.
        ambience.Play(delay);
    }
};
DESCRIBE(KTCHomeBackgroundSound, sound, target, volume, delay, minDistance, maxDistance, loop, is3D)
.NotSaved();

// Makes the pets of the town clean or muddy, when it is there and whenever it comes.
class KTCHomeCleanAllPets : public Component {
    COMPONENT(KTCHomeCleanAllPets, Component)
    enum class PetCleanState { None, CleanAll, DirtyAll, CleanRandom, DirtyRandom };
    PetCleanState state{};
    bool playOnEnable = false;

    void OnEnable() override {
        if (playOnEnable) GetPets();
    }
    // Runs whatever playOnEnable says; that flag adds a pass at each enabling.
    void Start() override { GetPets(); }

  private:
    void GetPets() {
        bool isByChance = state == PetCleanState::CleanRandom || state == PetCleanState::DirtyRandom;
        bool clean = state == PetCleanState::CleanAll || state == PetCleanState::CleanRandom;
        for (auto* pet : GameObject::FindAll<KTEPetController>()) {
            // By chance means that a pet is either changed or left as it was, never given the
            // opposite look. With None, clean is false too, so without this skip every pet would
            // get dirty.
            if (state == PetCleanState::None || (isByChance && Random::Below(2))) continue;
            clean ? pet->ResetDirtPatterns() : pet->SetDirtPatterns();
        }
    }
};
DESCRIBE(KTCHomeCleanAllPets, state, playOnEnable)
.NotSaved();
ENUM(KTCHomeCleanAllPets::PetCleanState, None, CleanAll, DirtyAll, CleanRandom, DirtyRandom)

// Small copies of a drawing, with a background and a foreground. Wiped off they come back with the next sheet on the
// board.
class KTCHomeDrawingPreview : public KTBehaviour {
    COMPONENT(KTCHomeDrawingPreview, KTBehaviour)
    std::vector<Ref<SpriteRenderer>> backgroundSRs, foregroundSRs;
    Ref<KTSocket> board;
    Ref<Sprite> background, foreground;

    void WhenLoaded() override {
        if (board) Listen(board->OnReceivedObject, &Self::ShowPreviews);
    }
    void ShowPreviews() { SetBackgrounds(background, foreground); }
    void SetBackgrounds(const Ref<Sprite>& behind, const Ref<Sprite>& before) {
        for (auto& renderer : backgroundSRs) renderer->SetSprite(behind);
        for (auto& renderer : foregroundSRs) renderer->SetSprite(before);
    }
    // Empties the renderers but leaves the background and foreground fields alone, from which
    // ShowPreviews fills them again.
    void ResetPreviews() { SetBackgrounds(nullptr, nullptr); }
};
DESCRIBE(KTCHomeDrawingPreview, backgroundSRs, foregroundSRs, board, background, foreground);
METHODS(KTCHomeDrawingPreview, ResetPreviews);

}  // namespace
