/*
 * A tap runs two timed stages: the canvas changes its height while the remote control moves, and
 * the callback at the end of that tween settles the remote and shows the first slide. The arrows
 * and the voice button share one slide index, which picks both picture and sound. Start and saving
 * skip the stages and put everything at rest at once.
 */
#include "behaviours/toolkit/fill_in.h"
#include "behaviours/toolkit/play_clip.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// A projector. It shows animals on a canvas that unrolls by itself. Its remote control has arrows for the next and the
// previous slide, and a button for the animal's voice. After a restart the projector is off.
class KTCSchoolProjector : public SwitchedProp {
    COMPONENT(KTCSchoolProjector, SwitchedProp)
    List<Ref<Sprite>> animals;
    List<Ref<AudioClip>> animalSounds;
    Ref<Transform> whiteCanvas;
    Ref<GameObject> onState, offState;
    Ref<SpriteRenderer> slide;
    Ref<GameObject> projectorController;
    Ref<KTClickableObject> leftArrow, rightArrow, soundClick;
    Ref<AudioClip> projectorRunning;

    void Start() override {
        // TurnOff, called at the end of Start, uses the canvas and the remote without a null
        // check, so both are filled in first.
        FillIn(whiteCanvas, this);
        FillIn(projectorController, this);
        whileOn = {.seen = onState, .hidden = offState, .sound = LoopSound(projectorRunning)};
        if (leftArrow) Listen(leftArrow->OnPointerDown, &Self::ShowPrevious);
        if (rightArrow) Listen(rightArrow->OnPointerDown, &Self::ShowNext);
        if (soundClick) Listen(soundClick->OnPointerDown, &Self::PlayAnimalSound);
        Super::Start();
        TurnOff();
    }

    void BeforeSave() override { TurnOff(); }

  protected:
    void HandleTap() override {
        Super::HandleTap();
        // The lock lasts as long as the canvas moves, so a second tap can't start an opposite
        // tween halfway.
        LockFor(kUnroll);
        SetShown(slide, false);
        Tween::ScaleTo(whiteCanvas, OnlyY(isOn ? kUnrolled : 1), kUnroll)
            .Ease(Ease::Linear)
            .Then(this, &Self::HandleCanvasArrived);
        if (isOn) Tween::ScaleTo(projectorController, {-1.3f, 1.3f}, kUnroll).Ease(Ease::Linear);
        MoveRemote(isOn ? Vector2(1.93f, 1.71f) : kRemoteAway, kUnroll);
    }

  private:
    static constexpr float kUnroll = 1.5f, kUnrolled = 13.5f;  // seconds; y scale of the unrolled canvas
    static constexpr Vector2 kRemoteAway{-1.56f, -1.36f};

    // Reads isOn before Switch(false) changes it. The tweens stop before the resting values are
    // set, or a running one would overwrite them.
    void TurnOff() {
        if (isOn) projectorController->transform->SetLocalScale({-1, 1, 1});
        Switch(false);
        voice.Stop();
        Tween::Stop(whiteCanvas);
        Tween::Stop(projectorController);
        whiteCanvas->SetLocalScale({whiteCanvas->LocalScale().x, 1, 1});
        projectorController->transform->SetLocalPosition(Vector3(kRemoteAway));
        SetShown(slide, false);
    }

    void MoveRemote(Vector2 position, float seconds) {
        Tween::MoveTo(projectorController, position, seconds).Local().Ease(Ease::Linear);
    }

    // Runs after rolling up too; then the slide goes back to the first one but stays hidden.
    void HandleCanvasArrived() {
        if (isOn) {
            Tween::ScaleTo(projectorController, {-1, 1}, 0.5f).Ease(Ease::Linear);
            MoveRemote({1.54f, 1.32f}, 0.5f);
        }
        ShowSlide(0);
        SetShown(slide, isOn);
    }

    void ShowNext() { ShowSlide(shownSlide + 1); }
    void ShowPrevious() { ShowSlide(shownSlide - 1); }
    void ShowSlide(int number) {
        int count = int(animals.size());
        if (count == 0) return;
        // With 5 animals, going back from slide 0 asks for -1 and wraps to 4. The return above
        // keeps a count of zero out of here.
        shownSlide = Wrap(number, count);
        if (slide) slide->SetSprite(animals[shownSlide]);
    }

    void PlayAnimalSound() {
        // The list of sounds may be shorter than that of animals; a slide beyond its end is
        // silent.
        if (shownSlide < int(animalSounds.size())) PlayClip(this, voice, animalSounds[shownSlide]);
    }

    int shownSlide = 0;
    OwnSound voice;
};
DESCRIBE(KTCSchoolProjector, animals, animalSounds, whiteCanvas, onState, offState, slide, projectorController,
         leftArrow, rightArrow, soundClick, projectorRunning)
    .NotSaved();

}  // namespace
