#include "behaviours/fire/fire.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"

namespace {

// ---- the yokes

// A pilot's control wheel. It turns while the finger moves, and turns back when the finger lets go.
class PilotHandle : public KTInteractive {
    COMPONENT(PilotHandle, KTInteractive)
    float turnSpeed = 0;    // degrees a second
    float returnSpeed = 0;  // degrees a second

    void OnPointerDown(Vector2 position) override { previousX = position.x; }
    void OnPointerDrag(Vector2 position) override {
        float moved = position.x - previousX;
        previousX = position.x;
        if (moved == 0) return;
        constexpr float kFarthest = 35;  // degrees to either side
        float step = turnSpeed * Time::Delta();
        angle = Clamp(angle + (moved > 0 ? -step : step), -kFarthest, kFarthest);
        for (auto& handle : Handles()) handle->transform->SetLocalEuler({0, 0, angle});
    }

    void OnPointerUp(Vector2) override {
        if (angle == 0) return;
        lock.CloseAll(this);
        for (auto& handle : Handles()) lock.CloseAll(handle->transform);
        float seconds = std::abs(angle) / std::max(returnSpeed, 1.f);
        angle = 0;
        for (auto& handle : Handles()) Tween::RotateTo(handle, 0, seconds).Ease(Ease::InOutSine);
        After(seconds, &Self::CompletedReturn);
    }

  protected:
    PilotHandle() = default;
    virtual List<Ref<GameObject>> Handles() const = 0;

  private:
    void CompletedReturn() { lock.Open(); }
    float previousX = 0, angle = 0;
    TouchLock lock;
};
DESCRIBE(PilotHandle, turnSpeed, returnSpeed).NotSaved();

// A control wheel that turns alone.
class KTCAirportPilotHandle : public PilotHandle {
    COMPONENT(KTCAirportPilotHandle, PilotHandle)
    List<Ref<GameObject>> Handles() const override { return {gameObject}; }
};
DESCRIBE(KTCAirportPilotHandle).NotSaved();

// Two control wheels that turn together.
class KTCAirportPilotHandles : public PilotHandle {
    COMPONENT(KTCAirportPilotHandles, PilotHandle)
    Ref<GameObject> handle1, handle2;
    List<Ref<GameObject>> Handles() const override {
        List<Ref<GameObject>> handles{handle1, handle2};
        std::erase(handles, nullptr);
        return handles;
    }
};
DESCRIBE(KTCAirportPilotHandles, handle1, handle2)
    .NotSaved()
    .Ignores({"handleCollider1", "handleCollider2"});  // those of the wheels

// ---- a loose wire

// A wire that breaks now and then while its room is shown, or when it is tapped too often. It sparks until a tap mends
// it. If nobody mends it in time, a fire breaks out, which must be put out first.
class KTCAirportShortcircuit : public RoomFollower<KTBehaviour> {
    COMPONENT(KTCAirportShortcircuit, RoomFollower<KTBehaviour>)
    Ref<GameObject> wireFull, wireCut;
    Effect inst;  // sparks

    void Start() override {
        fireScript = Within<KTEFire>(Inactive::Include);
        touch = Within<KTClickableObject>();
        if (touch) Listen(touch->OnPointerDown, &Self::Clicked);
        if (fireScript) Listen(fireScript->OnFireEnd, &Self::Break);
        SetWhole(true);
    }

  private:
    // Seconds: after the player comes, after the wire was mended, and until a loose wire burns.
    static constexpr float kUntilBreak = 120, kUntilNext = 60, kUntilFire = 10;
    static constexpr int kTaps = 5;

    void Follow(bool isShown) override {
        StopAllRoutines();
        if (isShown) StartRoutine(isCut ? LightFire() : BreakLater(kUntilBreak));
    }

    bool IsBurning() const { return fireScript && fireScript->IsBurning(); }
    void SetWhole(bool whole) {
        isCut = !whole;
        ShowOnly({wireFull, wireCut}, isCut);
        MakeTouchable(touch);
        inst.PlayOrStop(!whole);
        timesClicked = 0;
    }

    void Clicked() {
        if (IsBurning()) return;
        if (isCut) {
            SetWhole(true);
            StopAllRoutines();
            if (IsRoomShown()) StartRoutine(BreakLater(kUntilNext));
            return;
        }
        ++timesClicked;
        if (timesClicked == kTaps) Break();
    }

    void Break() {
        SetWhole(false);
        Follow(IsRoomShown());
    }

    Routine BreakLater(float seconds) {
        co_await Seconds(seconds);
        Break();
    }

    Routine LightFire() {
        co_await Seconds(kUntilFire);
        if (fireScript && !IsBurning()) fireScript->FireUp();
    }

    Ref<KTClickableObject> touch;
    Ref<KTEFire> fireScript;
    int timesClicked = 0;
    bool isCut = false;
};
DESCRIBE(KTCAirportShortcircuit, wireFull, wireCut, inst).NotSaved();

}  // namespace
