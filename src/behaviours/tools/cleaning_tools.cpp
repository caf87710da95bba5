#include "behaviours/things/breakable.h"
#include "behaviours/toolkit/fill_in.h"
#include "behaviours/toolkit/fill_room.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/tools/held_tool.h"
#include "core/game/sound_manager.h"
#include "core/objects/hovering.h"
#include "engine/animate/tween.h"

namespace {

bool IsFloor(Vector2 position) { return bool(Physics2D::OverlapPoint(position, LayerMask::Of("L_FLOOR"))); }

// A broom. It rocks and raises dust while it sweeps, and takes shards away.
class KTEBroom : public KTInteractive {
    COMPONENT(KTEBroom, KTInteractive)
    Effect psInstance;
    float offsetY = 0;                      // y of its brush
    float myAngle = 10, myDuration = 0.2f;  // degrees and seconds of a swing
    int movesAfterStop = 1;
    Ref<AudioClip> sound;
    float soundCooldown = 0.5f;  // seconds

    void Start() override { swish = KeepSound(sound, 0.5f); }
    void OnPointerDown(Vector2) override {
        moved = false;
        lastX = WorldPosition().x;
    }

    void OnPointerHold(Vector2) override {
        if (!IsFloor(BrushPoint())) return;
        float distance = WorldPosition().x - lastX;
        lastX = WorldPosition().x;
        bool isResting = distance == 0;
        bool turns = !isResting && toTheLeft != (distance < 0);
        if (turns) toTheLeft = distance < 0;
        if (turns || (isResting && moved)) CreateSmoke();
        isSweptByFinger = !isResting || moved;
        moved = !isResting;
    }

    void OnPointerDrag(Vector2) override { KTEBreaker::Sweep(BrushPoint()); }
    void OnPointerUp(Vector2) override {
        rocking.Stop();
        Tween::Stop(this);
        SetWorldRotation(0);
    }

  private:
    Vector2 BrushPoint() const { return WorldPosition() + Vector2(0, offsetY); }
    void CreateSmoke() {
        isSweptByFinger = true;
        if (!rocking) rocking = StartRoutine(MyMove());
        RaiseDust();
        if (!isSwishing && !swish.IsPlaying()) {
            isSwishing = true;
            swish.Play();
            After(soundCooldown, [this] { isSwishing = false; });
        }
    }

    // The effect shows the dust of a stroke to the right. To the left it is mirrored.
    void RaiseDust() {
        auto* dust = psInstance.System();
        if (!dust) return;
        Vector3 turn = dust->transform->LocalEuler();
        dust->transform->SetLocalEuler({turn.x, toTheLeft ? 180.f : 0.f, turn.z});
        dust->SetSortingOrder(Draggable()->SortingOrder());
        psInstance.PlayAt(BrushPoint());
    }

    Routine MyMove() {
        float to = -myAngle, seconds = myDuration;
        for (int left = movesAfterStop; isSweptByFinger || left-- > 0; to = -to, seconds = 2 * myDuration)
            co_await Tween::RotateTo(this, to, seconds).Local().Ease(Ease::Linear);
        SetWorldRotation(0);
    }

    float lastX = 0;
    bool toTheLeft = false, moved = false;
    bool isSweptByFinger = false;  // else the broom swings out
    bool isSwishing = false;
    RoutineHandle rocking;
    OwnSound swish;
};
DESCRIBE(KTEBroom, psInstance, offsetY, myAngle, myDuration, movesAfterStop, sound, soundCooldown);

// A vacuum cleaner. It sucks up shards while it runs. Its button switches it; without a button, it runs while a finger
// holds it.
class KTEVacum : public SwitchedProp {
    COMPONENT(KTEVacum, SwitchedProp)
    bool isRunning = false;
    Vector2 vacumPoint;  // the nozzle
    Ref<KTClickableObject> button;
    Ref<AudioClip> vacuumLoopSound;

    void Start() override {
        whileOn.sound = LoopSound(vacuumLoopSound);
        FillRoom(whileOn.sound.Controller());
        if (button) Listen(button->OnPointerUp, &Self::HandleTap);
        Super::Start();
    }

    void WhenPaused() override { Switch(false); }
    void Switch(bool on) override {
        isRunning = on;
        Super::Switch(on);
    }

    void OnPointerDown(Vector2) override {
        if (!button) Switch(true);
    }

    void OnPointerUp(Vector2) override {
        if (!button) Switch(false);
    }

    void OnPointerDrag(Vector2) override {
        if (isRunning) KTEBreaker::Sweep(WorldPosition() + vacumPoint);
    }
};
DESCRIBE(KTEVacum, isRunning, vacumPoint, button, vacuumLoopSound);

// A mop that leaves a trail of water on the floor.
class KTEMop : public KTInteractive {
    COMPONENT(KTEMop, KTInteractive)
    Color waterColor;
    Effect particle;  // the water; it also marks the place that the mop wipes

    void Start() override {
        auto& sounds = KTSoundManager::Instance()->giftSounds;
        auto mopSound =
            std::ranges::find_if(sounds, [](auto& sound) { return InSmallLetters(sound.name) == "mopsound"; });
        if (mopSound != sounds.end()) wiping = LoopSound(mopSound->audio, mopSound->volume);
        if (waterColor.a > 0) particle.SetColor(waterColor);
    }

    void OnPointerDown(Vector2) override { SetPictureInFront(true); }
    void OnPointerUp(Vector2) override {
        SetPictureInFront(false);
        wiping.Stop();
    }

    void OnPointerDrag(Vector2) override {
        if (!IsFloor(particle ? particle->WorldPosition() : WorldPosition())) {
            wiping.Stop();
            return;
        }
        particle.Emit(1);
        if (!wiping.IsPlaying()) wiping.Play();
    }

  private:
    // While a finger holds the mop, only its picture is drawn in front of all things, and the water behind them.
    void SetPictureInFront(bool inFront) {
        Draggable()->SortingGroup()->SetEnabled(!inFront);
        if (auto picture = Draggable()->Sprites()->MainSprite())
            picture->SetSortingLayer(NameOf(inFront ? SpriteLayer::S_DRAGGABLE : SpriteLayer::S_INTERACTIVE));
    }

    OwnSound wiping;
};
DESCRIBE(KTEMop, waterColor, particle);

// Windows are known by their name or their tag.
bool IsWindow(const KTHovering& region) {
    const KTTagsDefinitions::SensitiveType& tag = region.hoverTag;
    return NameContains(&region, "window", Letters::AnyCase) ||
           InSmallLetters(tag.name).find("windowarea") != std::string::npos;
}

bool IsLeftWindow(const KTHovering& region) { return NameContains(&region, "windowleft", Letters::AnyCase); }

// A spray bottle for windows. It sprays again and again.
class KTEWindowCleaner : public HeldTool {
    COMPONENT(KTEWindowCleaner, HeldTool)
    Ref<Transform> handle;
    Ref<AudioClip> spraySound;
    bool leftSide = false;  // its picture looks to the left

    void Start() override {
        FillIn(handle, this);
        Super::Start();
    }

    void OnOverHoverEnter(KTHovering* hover) override {
        if (!IsWindow(*hover)) return;
        if (IsLeftWindow(*hover) == leftSide) Draggable()->Sprites()->SetMirror(KTSocketTag::FlipDirection::FlipX);
        WorkOn(hover);
    }

  private:
    Routine YWork() override {
        constexpr float kSqueezeSeconds = 0.15f;
        auto spray = Within<ParticleSystem>();
        while (true) {
            co_await Tween::RotateTo(handle, -12, kSqueezeSeconds).Local();
            if (spray) spray->Play();
            PlaySound(spraySound);
            co_await Tween::RotateTo(handle, 0, kSqueezeSeconds).Local();
        }
    }

    void Rest() override {
        Draggable()->Sprites()->SetMirror(KTSocketTag::FlipDirection::None);
        Tween::Stop(handle);
        handle->SetLocalEuler({});
        if (auto spray = Within<ParticleSystem>()) {
            spray->Stop();
            spray->Clear();
        }
    }
};
DESCRIBE(KTEWindowCleaner, handle, spraySound, leftSide);

}  // namespace
