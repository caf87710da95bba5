#include "behaviours/animation/frame_animation.h"
#include "behaviours/bathroom/toilet_brush.h"
#include "behaviours/toolkit/reach.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/kept.h"
#include "engine/particles/particle_system.h"

// Toilets, bins and the hose outside.
namespace {

class KTCAirportToiletBrush : public ScrubbedBowl {
    COMPONENT(KTCAirportToiletBrush, ScrubbedBowl)

  private:
    int Behind() const override { return 2; }
};
DESCRIBE(KTCAirportToiletBrush, loopSound, minY, maxY, click, isOn);

// The sign on a toilet's door. It turns red when the door is closed while somebody sits inside. A tap changes it, too.
class KTCAirportToiletOccupied : public KTInteractive {
    COMPONENT(KTCAirportToiletOccupied, KTInteractive)
    RComponent doorClickable;
    Ref<KTSocket> toiletSeatOpen, toiletSeatClosed;  // with its lid up, and down
    RGameObject occupiedIcon, freeIcon;
    bool isOpen = false, locked = false;
    Ref<AudioClip> lockUnlockSound;

    void WhenLoaded() override {
        if (auto door = doorClickable.GetTarget<KTClickableObject>()) Listen(door->OnPointerDown, &Self::SetIcons);
    }

    void OnPointerDown(Object*, Vector2) override {
        if (!isOpen) SetLocked(!locked);
    }

  private:
    void SetIcons() {
        auto door = doorClickable.GetTarget<KTClickableObject>()->Get<KTEClickObjectAnimation>();
        isOpen = door ? !door->inverse : !isOpen;  // taps aren't counted: a moving door ignores them
        SetLocked(!isOpen && (IsTaken(toiletSeatOpen) || IsTaken(toiletSeatClosed)));
    }

    static bool IsTaken(const Ref<KTSocket>& seat) { return seat && seat->Count(); }
    void SetLocked(bool lock) {
        constexpr Color kRed{1, 0.45f, 0.42f, 1}, kGreen{0.55f, 0.85f, 0.45f, 1};
        if (std::exchange(locked, lock) != lock) PlaySoundHere(lockUnlockSound);
        occupiedIcon.Target()->Get<SpriteRenderer>()->SetColor(lock ? kRed : kWhite);
        freeIcon.Target()->Get<SpriteRenderer>()->SetColor(lock ? kWhite : kGreen);
    }
};
DESCRIBE(KTCAirportToiletOccupied, doorClickable, toiletSeatOpen, toiletSeatClosed, occupiedIcon, freeIcon, isOpen,
         locked, lockUnlockSound);

// The lever of the flush, which goes down and comes back.
class KTCAirportFlushToilet : public KTInteractive {
    COMPONENT(KTCAirportFlushToilet, KTInteractive)
    float defaultRotation = 0, targetRotation = 32;

    void Start() override { SetLocalRotation(defaultRotation); }
    void OnPointerDown(Object*, Vector2) override {
        if (!dip) dip = StartRoutine(Dip());
    }

  private:
    Routine Dip() {
        co_await Tween::RotateTo(this, targetRotation, 0.5f).Local();
        co_await Seconds(0.5f);
        co_await Tween::RotateTo(this, defaultRotation, 0.5f).Local();
    }

    RoutineHandle dip;
};
DESCRIBE(KTCAirportFlushToilet, defaultRotation, targetRotation)
.NotSaved();

// The lid of a bin, which takes things only while it is open. It closes by itself after a while.
class KTCAirportTrashLid : public KTInteractive {
    COMPONENT(KTCAirportTrashLid, KTInteractive)
    bool open = false;
    float openAngle = 0, closedAngle = 0;
    Ref<AudioClip> openSound, closeSound;
    RComponent RTrashSocket;

    void WhenLoaded() override { Set(open, 0); }
    void OnPointerDown(Object*, Vector2) override {
        if (!swing) OpenClose();
    }

  private:
    static constexpr float kStaysOpen = 20;  // seconds

    void OpenClose() {
        PlaySound(open ? closeSound : openSound);
        Set(!open, 0.4f);
    }

    void Set(bool newOpen, float seconds) {
        open = newOpen;
        CancelAllAfter();
        if (open) After(kStaysOpen, &Self::OpenClose);
        swing = Tween::RotateTo(this, open ? openAngle : closedAngle, seconds).Local();
        if (auto bin = RTrashSocket.GetTarget<KTSocket>()) bin->Collider()->SetEnabled(open);
    }

    Tween swing;
};
DESCRIBE(KTCAirportTrashLid, open, openAngle, closedAngle, openSound, closeSound, RTrashSocket)
.NotSaved();

// The nozzle of a hose. It sprays while it is held, splashes at a tap, and can't go further than the hose reaches.
class KTCAirportFullHosedaat : public KTInteractive {
    COMPONENT(KTCAirportFullHosedaat, KTInteractive)
    Ref<Transform> maxPoints, minPoints;  // the corners of the area in which the nozzle can be
    Ref<ParticleSystem> ps;

    void OnTapped(Object*, Vector2) override {
        if (ps) ps->Emit(12);
    }

    void OnPointerDown(Object*, Vector2) override {
        if (ps) ps->Play();
    }

    void OnPointerHold(Object*, Vector2) override {
        if (maxPoints && minPoints) SetWorldPosition(WithinReach(minPoints, maxPoints, WorldPosition()));
    }

    void OnPointerUp(Object*, Vector2) override {
        if (ps) ps->Stop();
        if (auto body = Get<Rigidbody2D>()) body->SetDrag(1.5f);
    }
};
DESCRIBE_WITH_KEPT(KTCAirportFullHosedaat, maxPoints, minPoints, KEPT(KTSocketTag, hoseSocketTag), ps);

}  // namespace
