/*
 * Fills balloons and lets them fly off, and decides which ones may be filled and when fingers may
 * take them. Tank and blower work alike: an event finds the balloon, a TimedWork starts and locks
 * touch, tweens grow the balloon meanwhile, and at the end a handler sets the final size and calls
 * LetRise. The balloon socket leaves growing to state machines and only watches the size, while
 * the spawner script shrinks balloons that come back.
 */
#include "behaviours/play/floating_balloon.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/work.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/pool.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/draw/line.h"
#include "engine/machine/state_machine.h"
#include "engine/object/unused_fields.h"

// Where balloons are filled: gas tanks and blowers.
namespace {

// A gas tank. It always has an empty balloon at its nozzle. A tap fills the balloon, which then flies away.
class KTCBalloonTank : public KTBehaviour {
    COMPONENT(KTCBalloonTank, KTBehaviour)
    Ref<Transform> target;  // the nozzle
    Ref<AudioClip> sound;
    float startRot = 270;      // degrees, of an empty balloon
    RGameObject knob1, knob2;  // shut and open
    float stringWidth = 0.1f;  // of a full balloon

    void Start() override { filling.signs.sound = KeepSound(sound); }
    void WhenLoaded() override {
        // Setting up again during a filling would shrink the half-full balloon to 0.2 by 0.3 and
        // turn the knobs back to shut.
        if (filling) return;  // after a pause, it goes on
        filling.signs.seen = knob2.Target();
        filling.signs.hidden = knob1.Target();
        filling.signs.Switch(false);
        clickable = Within<KTClickableObject>();
        if (clickable) Listen(clickable->OnPointerDown, &Self::HandlePointerDown);
        if (auto spawner = Within<KTConstantSpawner>())
            Listen(spawner->OnDraggableSpawned, &Self::HandleDraggableSpawned);
        // The listener only hears of later balloons, so one that is already at the nozzle is
        // prepared here.
        if (auto balloon = Balloon()) HandleDraggableSpawned(balloon);
    }

  private:
    static constexpr float kFillSeconds = 2;

    Ref<KTDraggableObject> Balloon() const { return GetWithin<KTDraggableObject>(target); }
    void SetStringVisible(KTDraggableObject* balloon, bool on) const {
        auto string = balloon->Within<LineRenderer>(Inactive::Include);
        if (!string) return;
        // The renderer is enabled in both cases, because the active state of its object alone
        // decides whether the string is seen.
        string->SetEnabled(true);
        string->gameObject->SetActive(on);
        if (!on) return;
        string->SetColors(kWhite, kWhite);
        string->SetWidth(stringWidth, stringWidth);
    }

    void HandleDraggableSpawned(KTDraggableObject* balloon) {
        // This look goes on what Sprites() returns, not on the balloon itself. HandlePointerDown
        // tweens the same object to scale 1, rotation 0 and white.
        auto look = balloon->Sprites();
        look->SetLocalRotation(startRot);
        look->SetScale({0.2f, 0.3f});
        look->TintColors({0.85f, 0.85f, 0.85f, 1});
        SetStringVisible(balloon, false);
        // HoldBalloon runs after the current event and looks the balloon up again, since it may be
        // gone by then. Without simulation, physics can't move it from the nozzle.
        After(0, &Self::HoldBalloon);
    }

    void HoldBalloon() {
        if (auto balloon = Balloon()) balloon->Physics()->SetSimulated(false);
    }

    void HandlePointerDown() {
        auto balloon = Balloon();
        if (!balloon || filling) return;
        FloatingBalloon::AddTo(balloon);
        // The work and the two elastic tweens share kFillSeconds, so SetFreeBalloon comes as the
        // growth ends. The grey tint is gone much earlier, after a quarter of a second.
        filling.Begin(this, kFillSeconds, &Self::SetFreeBalloon);
        filling.lock.Close(clickable);
        auto look = balloon->Sprites();
        Tween::ScaleTo(look, {1, 1}, kFillSeconds).Ease(Ease::OutElastic);
        Tween::RotateTo(look, 0, kFillSeconds).Ease(Ease::OutElastic);
        Tween::ColorTo(look, kWhite, 0.25f);
    }

    void SetFreeBalloon() {
        auto balloon = Balloon();
        if (!balloon) return;
        auto look = balloon->Sprites();
        // The tweens may not have written their last value yet, and the elastic ease swings past
        // it on the way. Stopping them first keeps a late step from overwriting the final values
        // below.
        Tween::Stop(look);
        look->SetScale({1, 1});
        look->SetLocalRotation(0);
        look->ResetColors();
        SetStringVisible(balloon, true);
        auto room = Above<KTRoom>();
        // Moves the balloon out of the tank before it rises, so that Balloon() no longer finds it.
        // Without a room or its SaveHierarchy, it gets no parent.
        KTUtilities::SetParent(balloon, room && room->SaveHierarchy ? room->SaveHierarchy->transform : nullptr);
        FloatingBalloon::LetRise(balloon);
    }

    Ref<KTClickableObject> clickable;
    TimedWork filling;
};
DESCRIBE_WITH_UNUSED(KTCBalloonTank, target, sound, startRot, knob1, knob2, UNUSED_FIELD(Ref<Material>, ballonMat),
                     stringWidth)
    .ContentOnly({"stringWidth"});

constexpr int kFillable = 1;  // the kind of balloons that blowers fill, unless content names another one

// Whether it is a balloon that isn't full yet.
bool CanBeFilled(const KTDraggableObject* thing, int kind) {
    // Full means 1 on both axes: (1, 1) is refused, while (1, 0.5) can still be filled.
    return thing->Scale() != Vector2(1, 1) && FloatingBalloon::IsOfKind(thing, kind);
}

// A socket that takes only balloons that aren't full yet.
class KTCAcceptBalloon : public KTResponse {
    COMPONENT(KTCAcceptBalloon, KTResponse)
    int kind = kFillable;
    bool Refuses(KTDraggableObject* thing) override { return !CanBeFilled(thing, kind); }
};
DESCRIBE(KTCAcceptBalloon, kind).ContentOnly({"kind"});

// A blower. While it is on, it fills the balloon in its socket, which takes nothing else.
class KTCBlowBalloon : public KTBehaviour {
    COMPONENT(KTCBlowBalloon, KTBehaviour)
    Ref<KTClickableObject> button;
    Ref<KTSocket> socket;
    Ref<AudioClip> sound;
    bool isOn = false;
    int kind = kFillable;

    void Start() override {
        // The field is also described below; whatever value was loaded, the blower begins switched
        // off.
        isOn = false;
        blowing.signs.sound = LoopSound(sound);
    }

    void WhenLoaded() override {
        if (button) Listen(button->OnPointerDown, &Self::HandleClick);
        // The button is connected by now even without a socket, which is why HandleRecieve checks
        // for the socket again.
        if (!socket) return;
        socket->SetCollider(true);
        MakeTouchable(socket->FirstPresent());
        socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggable);
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    }

  private:
    static constexpr float kBlowSeconds = 0.9f;

    bool IgnoreDraggable(KTDraggableObject* thing) { return !CanBeFilled(thing, kind); }
    void HandleClick() {
        // Switching on with a balloon already in place fills it at once. Switching off doesn't
        // break off a filling that has begun, as HandleRecieve then merely returns.
        isOn = !isOn;
        HandleRecieve();
    }

    void HandleRecieve() {
        auto balloon = socket ? socket->FirstChild() : nullptr;
        // The button and an arriving balloon both lead here, so whichever comes last starts the
        // work. The test of blowing keeps a second click from starting it twice.
        if (!isOn || blowing || !balloon) return;
        FloatingBalloon::AddTo(balloon);
        blowing.Begin(this, kBlowSeconds, &Self::HandleFull);
        // Socket and balloon are both closed, so that no finger takes the balloon away before
        // HandleFull looks for it in the socket.
        blowing.lock.Close(socket);
        blowing.lock.CloseAll(balloon);
        // Unlike in the tank, the balloon itself is scaled, and that is the scale which
        // CanBeFilled tests.
        Tween::ScaleTo(balloon, {1, 1}, kBlowSeconds).Ease(Ease::Linear);
        Tween::RotateTo(balloon, 0, kBlowSeconds).Ease(Ease::Linear).Local();
    }

    void HandleFull() {
        auto balloon = socket->FirstChild();
        if (!balloon) return;
        FloatingBalloon::Resize(balloon, 1);
        balloon->SetLocalRotation(0);
        for (auto* machine : balloon->gameObject->GetAll<StateMachineFSM>()) machine->SendEvent("isTrigger");
        // The balloon leaves the socket before it rises, so it had to be fetched above while the
        // socket still held it.
        socket->DiscardAll();
        balloon->StopFalling();
        FloatingBalloon::LetRise(balloon, 0.08f);
        balloon->Physics()->UpdateColliders();
    }

    TimedWork blowing;
};
DESCRIBE(KTCBlowBalloon, button, socket, sound, isOn, kind).ContentOnly({"kind"});

// A socket where balloons grow: it sends "OnTrigger" to their state machines. No finger can take them before they are
// full.
class KTCBalloonInSocket : public KTResponse {
    COMPONENT(KTCBalloonInSocket, KTResponse)

    void OnReceivedObject(KTDraggableObject* balloon) override {
        for (auto* machine : balloon->gameObject->AllWithin<StateMachineFSM>()) machine->SendEvent("OnTrigger");
        StartRoutine(YWaitSpawn(balloon));
    }

  private:
    // The balloon is held by a Ref because it may be destroyed during a wait; each round checks
    // that before using it.
    Routine YWaitSpawn(Ref<KTDraggableObject> balloon) {
        TouchLock growing;
        growing.Close(balloon->Physics()->DraggableCollider());
        while (balloon && Socket()->Contains(balloon) && balloon->Sprites()->Scale().x < 1) co_await Seconds(0.2f);
        // The loop also ends when a balloon leaves the socket half grown, and that one must become
        // touchable again, too.
        if (balloon) balloon->Physics()->DraggableCollider()->SetEnabled(true);
    }
};
DESCRIBE(KTCBalloonInSocket);

// Calls the things of a spawner back to it, one with each ResetOne. Balloons are small again there.
class KTCClickSpawnReset : public KTBehaviour {
    COMPONENT(KTCClickSpawnReset, KTBehaviour)

    void Start() override {
        spawn = Get<KTClickSpawner>();
        if (!spawn) return;
        Listen(spawn->OnDraggableAdded, &Self::HandleBack);
        // The listener covers things that come back later, and this loop those that are in the
        // pool from the start.
        for (auto* item : spawn->poolTransform->gameObject->AllWithin<KTDraggableObject>(Inactive::Include))
            HandleBack(item);
    }

    void ResetOne() {  // one after the other, also when the last one is out again
        size_t count = spawn ? spawn->prefabsToSpawn.size() : 0;
        for (size_t tries = 0; tries < count; ++tries) {
            // With three prefabs and the index at 2, this tries 2, then 0, then 1, and stops at
            // the first that has an active object. The index is already one further by then, so
            // the next call goes on with the following prefab; an index of 3 wraps to 0 here.
            nextCalledBack = Wrap(nextCalledBack, count);
            auto balloons = KTPoolManager::Instance()->GetActiveObjects({spawn->prefabsToSpawn[nextCalledBack++]});
            if (balloons.empty()) continue;
            balloons.front()->Get<KTDraggableObject>()->DestroyMe();
            // Comes after DestroyMe, so that the spawner counts the returned thing as well.
            spawn->ForceUpdateAvailItemsCount();
            return;
        }
    }

  private:
    void HandleBack(KTBehaviour* item) {
        // Things without a FloatingBalloon keep their size.
        if (item->Get<FloatingBalloon>())
            FloatingBalloon::Resize(item->Get<KTDraggableObject>(), FloatingBalloon::kSmallScale);
    }
    Ref<KTClickSpawner> spawn;
    int nextCalledBack = 0;
};
DESCRIBE(KTCClickSpawnReset);
METHODS(KTCClickSpawnReset, ResetOne);

}  // namespace
