#include "behaviours/animation/frame_animation.h"
#include "behaviours/play/disc.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/response.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"

namespace {

// A model of four planets on sticks. A tap raises or lowers a planet. When all four are in line, the model opens.
class KTCApartmentPlanetsAllignment : public KTBehaviour {
    COMPONENT(KTCApartmentPlanetsAllignment, KTBehaviour)
    struct Planets {
        RECORD(Planets)
        RComponent clickable;
        RGameObject stick;
        bool isAligned = false;
    };
    Ref<AudioClip> allignedSound;
    Planets planets1, planets2, planets3, planets4;
    bool allAligned = false;

    void WhenLoaded() override {
        for (auto* planet : All()) {
            if (auto tapped = planet->clickable.GetTarget<KTClickableObject>())
                Listen(tapped->OnPointerDown, &Self::HandleTap);
        }
        BeforeSave();  // in older saves planets may hang half-way
    }

    void BeforeSave() override {
        for (auto* planet : All())
            if (planet->stick.IsAssigned()) Settle(planet->stick.Target(), OnlyY(planet->isAligned ? 0 : kUp));
    }

  private:
    static constexpr float kUp = 0.4f;

    std::array<Planets*, 4> All() { return {&planets1, &planets2, &planets3, &planets4}; }
    void HandleTap(Object* sender, Vector2) {
        for (auto* planet : All()) {
            if (planet->clickable.GetTarget<KTClickableObject>() != sender) continue;
            planet->isAligned = !planet->isAligned;
            Tween::MoveTo(planet->stick.Target(), OnlyY(planet->isAligned ? 0 : kUp), 0.5f).Local();
        }
        CheckAllignment();
    }

    void CheckAllignment() {
        auto all = All();
        bool now = std::all_of(all.begin(), all.end(), [](auto* planet) { return planet->isAligned; });
        if (now == allAligned) return;
        allAligned = now;
        Get<KTEClickObjectAnimation>()->PlayAnimation();
        if (now) PlaySoundHere(allignedSound);
    }
};
DESCRIBE(KTCApartmentPlanetsAllignment::Planets, clickable, stick, isAligned);
DESCRIBE(KTCApartmentPlanetsAllignment, allignedSound, planets1, planets2, planets3, planets4, allAligned);

// A lamp like a spaceship. Its small lights, which are its first child, begin to blink a little after the large ones.
class KTCApartmentSpaceshipLamp : public SwitchedProp {
    COMPONENT(KTCApartmentSpaceshipLamp, SwitchedProp)

    void Start() override {
        whileOn.seen = transform->Child(1)->gameObject;
        Super::Start();
        Blink(isOn);
    }

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAfter(&Self::StartBlinking);
        Blink(false);
        if (on) After(3, &Self::StartBlinking);
    }

  private:
    void StartBlinking() { Blink(true); }
    void Blink(bool on) { transform->Child(0)->gameObject->SetActive(on); }
};
DESCRIBE(KTCApartmentSpaceshipLamp, onSound)
.NotSaved();

// ---------------------------------------------------------------------------------------------------------- television

// The base of the two players that share the television. When one of them begins, it stops the other one.
class OnTelevision : public KTInteractive {
    COMPONENT(OnTelevision, KTInteractive)
    virtual void StopAnimation() = 0;

  protected:
    OnTelevision() = default;
    static void StopOther(const RGameObject& other) {
        auto player = GetFrom<OnTelevision>(other.Target());
        if (player) player->StopAnimation();
    }
};
DESCRIBE(OnTelevision);

// A game console. On the screen a spaceship flies by itself, and shoots all the time.
class KTCApartmentPlayStation : public OnTelevision {
    COMPONENT(KTCApartmentPlayStation, OnTelevision)
    Ref<AudioClip> backgroundMusic;
    std::vector<Ref<AudioClip>> shootingSounds;
    Ref<SpriteRenderer> bgSprite, ship, fireMissile;
    RGameObject dvdSocket;  // the player for discs
    bool isOn = false;

    void Start() override {
        music = LoopSound(backgroundMusic);
        middle = ship->transform->LocalPosition().y;
        bgSprite->Enabled() ? Begin() : StopAnimation();
    }

    void BeforeSave() override {
        Vector3 place = ship->transform->LocalPosition();
        ship->transform->SetLocalPosition({place.x, middle, place.z});
    }

    void OnPointerDown(Object*, Vector2) override { StartStopPlay(); }
    void StartStopPlay() {
        if (isOn) {
            StopAnimation();
            return;
        }
        StopOther(dvdSocket);
        Begin();
    }

    void StopAnimation() override {
        isOn = false;
        music.Stop();
        StopAllRoutines();
        Tween::Stop(ship);
        Tween::Stop(fireMissile);
        for (auto& picture : {bgSprite, ship, fireMissile}) picture->SetEnabled(false);
    }

  private:
    static constexpr float kRange = 0.25f;  // up and down on the screen

    void Begin() {
        isOn = true;
        music.Play();
        for (auto& picture : {bgSprite, ship}) picture->SetEnabled(true);
        StartRoutine(ShootingAnimation());
        StartRoutine(MovingShip());
    }

    Routine ShootingAnimation() {
        while (true) {
            co_await Seconds(0.5f);
            fireMissile->transform->SetPosition(ship->transform->Position());
            fireMissile->SetEnabled(true);
            PlaySoundHere(OneOf(shootingSounds));
            Vector2 from = fireMissile->transform->LocalPosition();
            Vector2 to(from.x + 1, middle + Random::Range(-kRange, kRange));
            co_await Tween::MoveTo(fireMissile, to, 0.2f).Local().Ease(Ease::Linear);
            fireMissile->SetEnabled(false);
        }
    }

    Routine MovingShip() {
        for (float way = -kRange;; way = -way)
            co_await Tween::MoveTo(ship, OnlyY(middle + way)).Local().Ease(Ease::Linear);
    }

    float middle = 0;
    OwnSound music;
};
DESCRIBE(KTCApartmentPlayStation, backgroundMusic, shootingSounds, bgSprite, ship, fireMissile, dvdSocket)
.NotSaved();
METHODS(KTCApartmentPlayStation, StartStopPlay, StopAnimation);

// A DVD player. It pulls a disc in, and shows its film. A tap pushes the disc out again.
class KTCApartmentDVDPlayer : public OnTelevision {
    COMPONENT(KTCApartmentDVDPlayer, OnTelevision)
    Vector3 outsidePoint, insidePoint;  // places of a disc, relative to the slot
    RGameObject screens;                // its state machine shows the film on "OnTrigger", and ends it on "OnSendClick"
    bool isOn = false;
    RGameObject ps;  // the console

    void WhenLoaded() override {
        auto slot = Get<KTSocket>();
        Listen(slot->OnBeforeReceivedObject, &Self::BeforeReceived);
        Listen(slot->OnReceivedObject, &Self::DvdSocketOnOnReceivedObject);
        Listen(slot->OnRemovedObject, &Self::HandleRemoved);
        if (auto disc = slot->FirstChild()) isOn ? Insert(disc, 0) : disc->SetLocalPosition(outsidePoint);
    }

    void OnPointerDown(Object*, Vector2) override { StopAnimation(); }
    void StopAnimation() override {
        inside.Open();
        if (std::exchange(isOn, false)) Tell("OnSendClick");
        if (auto disc = Get<KTSocket>()->FirstChild())
            Tween::MoveTo(disc, outsidePoint, 0.7f).Local().Ease(Ease::Linear);
    }

  private:
    void BeforeReceived(Object*, KTDraggableObject* thing) {
        if (!NameContains(thing, "CD") && !thing->Get<KTEDisc>()) Get<KTSocket>()->Discard(thing);
    }

    void DvdSocketOnOnReceivedObject(Object*, KTDraggableObject* disc) {
        StopOther(ps);
        disc->SetLocalPosition(outsidePoint);
        Insert(disc, 1.5f);
    }

    void Insert(KTDraggableObject* disc, float seconds) {
        isOn = true;
        Tween::MoveTo(disc, insidePoint, seconds).Local();
        inside.Close(disc);
        Tell("OnTrigger");
    }

    void HandleRemoved(Object*, KTDraggableObject* disc) {
        Tween::Stop(disc, TweenKind::Move);
        inside.Open();
        if (std::exchange(isOn, false)) Tell("OnSendClick");
    }

    void Tell(const char* event) {
        auto machine = GetFrom<StateMachineFSM>(screens.Target());
        if (machine) machine->SendEvent(event);
    }

    TouchLock inside;  // locks the disc while it is in the player
};
DESCRIBE(KTCApartmentDVDPlayer, outsidePoint, insidePoint, screens, isOn, ps);
METHODS(KTCApartmentDVDPlayer, StopAnimation);

}  // namespace
