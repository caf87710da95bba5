#include "behaviours/animation/frame_animation.h"
#include "behaviours/bathroom/toilet_brush.h"
#include "engine/animate/tween.h"

namespace {

// A toilet, whose bowl is scrubbed with a brush.
class KTCAirportToiletBrush : public ScrubbedBowl {
    COMPONENT(KTCAirportToiletBrush, ScrubbedBowl)
    KTCAirportToiletBrush() { watchesLid = false; }

  private:
    int OrdersBehindFront() const override { return 2; }
};
DESCRIBE(KTCAirportToiletBrush, loopSound, minY, maxY, click, isOn, watchesLid).ContentOnly({"watchesLid"});

// The sign on a toilet's door. It turns red when the door is closed while somebody sits inside. A tap changes it, too.
class KTCAirportToiletOccupied : public KTInteractive {
    COMPONENT(KTCAirportToiletOccupied, KTInteractive)
    RComponent doorClickable;
    Ref<KTSocket> toiletSeatOpen, toiletSeatClosed;  // with its lid up, and down
    RGameObject occupiedIcon, freeIcon;
    bool isOpen = false, locked = false;
    Ref<AudioClip> lockUnlockSound;
    Color occupiedColor{1, 0, 0, 1}, freeColor{0, 1, 0, 1};  // of the icon that counts; the other one is white

    void WhenLoaded() override {
        if (auto door = doorClickable.GetTarget<KTClickableObject>()) Listen(door->OnPointerDown, &Self::SetIcons);
    }

    void OnPointerDown(Vector2) override {
        if (!isOpen) SetLocked(!locked);
    }

  private:
    void SetIcons() {
        auto door = doorClickable.GetTarget<KTClickableObject>()->Get<KTEClickObjectAnimation>();
        isOpen = door ? !door->inverse : !isOpen;  // taps aren't counted: a moving door ignores them
        SetLocked(!isOpen && (IsTaken(toiletSeatOpen) || IsTaken(toiletSeatClosed)));
    }

    static bool IsTaken(const Ref<KTSocket>& seat) { return seat && seat->Count(); }
    void SetLocked(bool on) {
        if (on != locked) PlaySoundHere(lockUnlockSound);
        locked = on;
        Tint(occupiedIcon, on ? occupiedColor : kWhite);
        Tint(freeIcon, on ? kWhite : freeColor);
    }

    static void Tint(const RGameObject& icon, Color color) {
        if (auto picture = GetFrom<SpriteRenderer>(icon.Target())) picture->SetColor(color);
    }
};
DESCRIBE(KTCAirportToiletOccupied, doorClickable, toiletSeatOpen, toiletSeatClosed, occupiedIcon, freeIcon, isOpen,
         locked, lockUnlockSound, occupiedColor, freeColor)
    .ContentOnly({"occupiedColor", "freeColor"});

// The lever of the flush, which goes down and comes back.
class KTCAirportFlushToilet : public KTInteractive {
    COMPONENT(KTCAirportFlushToilet, KTInteractive)
    float defaultRotation = 0, targetRotation = 32;

    void Start() override { SetLocalRotation(defaultRotation); }
    void OnPointerDown(Vector2) override {
        if (!turning) turning = StartRoutine(TurnLever());
    }

  private:
    Routine TurnLever() {
        co_await Tween::RotateTo(this, targetRotation, 0.5f).Local();
        co_await Seconds(0.5f);
        co_await Tween::RotateTo(this, defaultRotation, 0.5f).Local();
    }

    RoutineHandle turning;
};
DESCRIBE(KTCAirportFlushToilet, defaultRotation, targetRotation).NotSaved();

WITHOUT_EFFECT(KTCAirportToiletPaperSprites);

}  // namespace
