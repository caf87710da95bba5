#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/play_clip.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "core/game/utilities.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/dance/music.h"

// The lever that starts a show, the judges' button, and the backdrops.
namespace {

// The lever of the show, with three positions: off, ready, and the show itself.
class KTCFashionShowLever : public KTInteractive {
    COMPONENT(KTCFashionShowLever, KTInteractive)
    RGameObject TV;
    RGameObject disk;  // turns at "ready"; then the show begins, and it sprays sparks in the direction where it stopped
    RGameObject redLight, greenLight;
    RGameObject leverStates;  // the lever's pictures, in the order of its positions
    RGameObject cameraLight;
    Ref<AudioClip> on, off, lever;
    List<RGameObject> screens;  // the children of each are pictures, the last one an empty screen

    void WhenLoaded() override {  // the saved picture of the lever tells its position; at "off" all stays as it is
        if (state != Off || !leverStates.IsAssigned()) return;
        auto* looks = leverStates.Target()->transform;
        for (auto place : {Ready, OnAir})
            if (looks->Child(place)->gameObject->ActiveSelf()) MoveTo(place);
    }

    void OnPointerDown(Vector2) override {
        MoveTo(State((state + 1) % 3));
        const Ref<AudioClip> sounds[] = {lever, off, on};  // for Off, Ready and OnAir
        PlayClip(this, playing, sounds[state]);
        if (state == Ready) return;
        for (auto& screen : screens) {
            if (!screen.IsAssigned()) continue;
            auto* pictures = screen.Target()->transform;
            int empty = pictures->ChildCount() - 1;
            ShowOnlyChild(pictures, state == OnAir && empty > 0 ? Random::Index(empty) : empty);
        }
    }

  private:
    enum State { Off, Ready, OnAir };

    void MoveTo(State position) {
        state = position;
        if (leverStates.IsAssigned()) ShowOnly(FirstChildren(leverStates.Target()->transform, 3), state);
        SetShown(redLight, state == Ready);
        SetShown(greenLight, state == OnAir);
        SetShown(TV, state == OnAir);
        if (disk.IsAssigned()) TurnDisk();
        CancelAfter(&Self::Blink);
        SetShown(cameraLight, false);
        if (state == OnAir) Every(0, 0.5f, &Self::Blink);
    }

    void TurnDisk() {
        auto sparks = Effect(disk.Target()->Within<KTEInstantiateParticleSystem>());
        KTUtilities::ComponentSetActive<Animator>(disk.Target(), state == Ready);
        sparks.Stop();
        if (state != OnAir) return;
        constexpr float kTurnsBack = 160;
        float angle = DeltaAngle(0, disk.Target()->transform->LocalEuler().z);
        if (auto* system = sparks.System()) system->startRotation = angle > kTurnsBack ? 360 - angle : std::abs(angle);
        sparks.Play();
    }

    void Blink() {
        if (auto light = cameraLight.Target()) light->SetActive(!light->ActiveSelf());
    }

    State state = Off;
    OwnSound playing;
};
DESCRIBE(KTCFashionShowLever, TV, disk, redLight, greenLight, leverStates, cameraLight, on, off, lever, screens);

// The judges' button. Taps show a tick, a cross, and nothing. Two seconds after a tick the platform rises, and two
// seconds after a cross it sinks again.
class KTCDanceSchoolStageAnim : public KTInteractive {
    COMPONENT(KTCDanceSchoolStageAnim, KTInteractive)
    Ref<GameObject> socket;  // the platform
    RGameObject buttonOff, buttonOn, goodMark, xMark;
    RComponent stageAnim;
    int index = 0;

    void Start() override {
        ShowVerdict();
        if (index != Nothing) SettlePlatform();
    }

    void OnPointerDown(Vector2) override {
        index = (index + 1) % 3;
        ShowVerdict();
        CancelAfter(&Self::MovePlatform);
        if (index == Nothing)
            MovePlatform();
        else
            After(kSuspense, &Self::MovePlatform);
    }

  private:
    enum { Nothing, Good, Bad };
    static constexpr float kSuspense = 2, kRise = 0.3f;  // seconds
    static constexpr float kRaised = 1.95f, kLowered = 1.178f;

    float Height() const { return index == Good ? kRaised : kLowered; }
    void ShowVerdict() const {
        SetShown(buttonOff, index == Nothing);
        SetShown(buttonOn, index != Nothing);
        SetShown(goodMark, index == Good);
        SetShown(xMark, index == Bad);
    }

    void MovePlatform() {
        LockFor(kRise);
        if (socket) Tween::MoveTo(socket, OnlyY(Height()), kRise).Ease(Ease::Linear).Local();
        auto anim = stageAnim.GetTarget<KTEObjectAnimation>();
        if (anim && (anim->index > 0) != (index == Good)) anim->PlayTheAnimation();
    }

    void SettlePlatform() {
        CancelAfter(&Self::MovePlatform);
        ShowVerdict();
        Settle(socket, OnlyY(Height()));
        PutAtStartOrEnd(stageAnim.GetTarget<FrameAnimation>(), index == Good);
    }
};
DESCRIBE(KTCDanceSchoolStageAnim, socket, buttonOff, buttonOn, goodMark, xMark, stageAnim, index);

// A rope. A tap lets down the next backdrop, and plays the sound of this backdrop.
class KTCFashionShowChangeBackground : public KTInteractive {
    COMPONENT(KTCFashionShowChangeBackground, KTInteractive)
    Event<> OnBackgroundChanged;

    RGameObject rope;
    List<RGameObject> backgrounds;
    List<Ref<AudioClip>> sounds;
    int index = 0;

    void Start() override { SettleBackdrops(); }
    void OnPointerDown(Vector2) override {
        if (backgrounds.empty()) return;
        SettleBackdrops();
        index = Wrap(index + 1, backgrounds.size());
        lock.Close(this);
        if (rope.IsAssigned()) Tween::PunchPosition(rope.Target(), {0, -kPull, 0}, 0.4f);
        PlaySoundOf(index);
        auto coming = backgrounds[index].Target();
        if (!coming) {
            HandleChanged();
            return;
        }
        coming->SetActive(true);
        coming->transform->SetLocalPosition({0, kAbove, 0});
        coming->Get<SpriteRenderer>()->SetSortingOrder(kInFront);
        Tween::MoveTo(coming, OnlyY(0), 0.5f).Delay(0.5f).Ease(Ease::Linear).Local().Then(this, &Self::HandleChanged);
    }

  private:
    static constexpr float kPull = 1.32f, kAbove = 5;
    static constexpr int kInFront = 9, kBehind = 8;

    void PlaySoundOf(int backdrop) {  // ends that of the last backdrop
        playing.Stop();
        if (backdrop < int(sounds.size()) && sounds[backdrop]) PlayClip(this, playing, sounds[backdrop]);
    }

    void HandleChanged() {
        SettleBackdrops();
        OnBackgroundChanged();
    }

    void SettleBackdrops() {
        for (int i = 0; i < int(backgrounds.size()); ++i) {
            auto backdrop = backgrounds[i].Target();
            if (!backdrop) continue;
            Tween::Stop(backdrop);
            backdrop->SetActive(i == index);
            backdrop->transform->SetLocalPosition({});
            auto picture = backdrop->Get<SpriteRenderer>();
            if (picture->SortingOrder() == kInFront) picture->SetSortingOrder(kBehind);
        }
        lock.Open();
    }

    TouchLock lock;
    OwnSound playing;
};
DESCRIBE(KTCFashionShowChangeBackground, rope, backgrounds, sounds, index);
EVENTS(KTCFashionShowChangeBackground, OnBackgroundChanged);

// A machine with a screen. Two arrows go through small pictures of backdrops, and a third one puts the shown backdrop
// on the stage.
class KTCDanceSchoolBgMachine : public KTBehaviour {
    COMPONENT(KTCDanceSchoolBgMachine, KTBehaviour)
    List<Ref<Sprite>> machineBGs;
    RComponent machineBg;
    List<RGameObject> stageBackdrops;  // in the order of machineBGs
    Ref<KTClickableObject> leftArrow, rightArrow, applyArrow;
    RGameObject leftPressed, rightPressed, applyPressed;
    int index = 0;

    void WhenLoaded() override {
        if (leftArrow) Listen(leftArrow->OnPointerDown, &Self::HandleLeft);
        if (rightArrow) Listen(rightArrow->OnPointerDown, &Self::HandleRight);
        if (applyArrow) Listen(applyArrow->OnPointerDown, &Self::HandleApply);
        SetButtonsBack();
        Browse(0);
        auto isSeen = [](auto& backdrop) { return backdrop.IsAssigned() && backdrop.Target()->ActiveSelf(); };
        if (std::ranges::count_if(stageBackdrops, isSeen) != 1) ShowBackdrop();  // else it is the one that was applied
    }

    void BeforeSave() override { SetButtonsBack(); }

  private:
    void HandleLeft() {
        Browse(-1);
        ShowPressed(leftPressed);
    }

    void HandleRight() {
        Browse(1);
        ShowPressed(rightPressed);
    }

    void HandleApply() {
        ShowBackdrop();
        ShowPressed(applyPressed);
    }

    void Browse(int by) {
        int count = int(machineBGs.size());
        if (!count) return;
        index = Wrap(Clamp(index, 0, count - 1) + by, count);
        if (auto screen = machineBg.GetTarget<SpriteRenderer>()) screen->SetSprite(machineBGs[index]);
    }

    void ShowBackdrop() const {
        for (int i = 0; i < int(stageBackdrops.size()); ++i) SetShown(stageBackdrops[i], i == index);
    }

    void ShowPressed(const RGameObject& look) {
        SetShown(look, true);
        Postpone(0.5f, &Self::SetButtonsBack);
    }

    void SetButtonsBack() {
        for (auto* look : {&leftPressed, &rightPressed, &applyPressed}) SetShown(*look, false);
    }
};
DESCRIBE(KTCDanceSchoolBgMachine, machineBGs, machineBg, stageBackdrops, leftArrow, rightArrow, applyArrow, leftPressed,
         rightPressed, applyPressed, index);

}  // namespace
