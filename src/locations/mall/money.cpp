#include "behaviours/machines/cash_register.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/basics/touch_lock.h"
#include "core/objects/placement.h"

// Machines that hand out money, and take it.
namespace {

// A cash machine, which accepts any number. After a few taps on its keys it offers a sum; taps on the screen change the
// sum. One more tap on the keys, and the money comes. If nobody taps it for a while, it locks itself.
class KTCMallAtm : public KTBehaviour {
    COMPONENT(KTCMallAtm, KTBehaviour)
    enum class State : int32_t { locked, unlocked, finish };
    struct Buttons {
        RECORD(Buttons)
        Ref<KTClickableObject> clickable;
        int clickToUnlock = 0;
        float resetDelay = 0;  // seconds; 0: never
        int clickCount = 0;
        List<Ref<SpriteRenderer>> asterisk;
    };
    struct Screen {
        RECORD(Screen)
        Ref<KTClickableObject> clickable;
        Ref<Sprite> locked;
        List<Ref<Sprite>> sum, finish;
        int counter = 0;  // which sum is shown
    };
    struct Sounds {
        RECORD(Sounds)
        Ref<AudioClip> pin, finish;
        float volume = 1;
    };
    Ref<KTClickSpawner> spawner;
    Ref<SpriteRenderer> atm;  // the screen
    State state{};
    float animDelay = 1;  // seconds for each picture of the end
    Buttons buttons;
    Screen screen;
    Sounds sounds;

    void Start() override {
        if (buttons.clickable) Listen(buttons.clickable->OnPointerDown, &Self::HandleKeys);
        if (screen.clickable) Listen(screen.clickable->OnPointerDown, &Self::HandleScreen);
        ResetClickCount();
        state = State::locked;
    }

    void BeforeSave() override {
        StopAllRoutines();
        Pay();
        if (state != State::locked || buttons.clickCount > 0) Lock();  // the screen may show something else until then
    }

    void Finish() {  // pays, also while it is locked
        CancelAfter(&Self::Lock);
        if (state != State::finish) StartRoutine(YPay());
    }

    void SetAtm(Ref<Sprite> picture) {
        if (atm) atm->SetSprite(picture);
    }

  private:
    void Lock() {
        CancelAfter(&Self::Lock);
        ResetClickCount();
        state = State::locked;
        SetAtm(screen.locked);
    }

    void ResetClickCount() {
        buttons.clickCount = 0;
        for (auto& star : buttons.asterisk) SetPictureShown(star, false);
    }

    void LockLater() {
        CancelAfter(&Self::Lock);
        if (buttons.resetDelay > 0) After(buttons.resetDelay, &Self::Lock);
    }

    void ShowSum() {
        if (!screen.sum.empty()) SetAtm(screen.sum[Wrap(screen.counter, screen.sum.size())]);
    }

    void HandleKeys() {
        if (state == State::finish) return;
        if (state == State::unlocked) {
            Finish();
            return;
        }
        if (!buttons.asterisk.empty()) SetAtm(nullptr);
        size_t star = size_t(buttons.clickCount++);
        if (star < buttons.asterisk.size()) SetPictureShown(buttons.asterisk[star], true);
        if (buttons.clickCount < buttons.clickToUnlock) {
            PlaySound(sounds.pin);
        } else {
            ResetClickCount();
            state = State::unlocked;
            ShowSum();
        }
        LockLater();
    }

    void HandleScreen() {
        if (state != State::unlocked || screen.sum.empty()) return;
        screen.counter = Wrap(screen.counter + 1, screen.sum.size());
        ShowSum();
        LockLater();
    }

    void Pay() {
        if (owes && spawner) spawner->GenerateNewItem();
        owes = false;
    }

    Routine YPay() {
        state = State::finish;
        owes = true;
        PlaySound(sounds.finish);
        if (spawner) co_await Seconds(animDelay);
        Pay();
        for (auto& picture : screen.finish) {
            co_await Seconds(animDelay);
            SetAtm(picture);
        }
        co_await Seconds(animDelay);
        Lock();
    }

    bool owes = false;  // true: the money is still to be handed out
};
DESCRIBE(KTCMallAtm::Buttons, clickable, clickToUnlock, resetDelay, clickCount, asterisk);
DESCRIBE(KTCMallAtm::Screen, clickable, locked, sum, finish, counter);
DESCRIBE(KTCMallAtm::Sounds, pin, finish, volume);
DESCRIBE(KTCMallAtm, spawner, atm, state, animDelay, buttons, screen, sounds);
METHODS(KTCMallAtm, Finish, SetAtm);

// A cash register, which also opens when something is put into its drawer. Things in the drawer can be taken only while
// it is open. It can also push the things on the belt beside it.
class KTCMallCashRegister : public CashRegister {
    COMPONENT(KTCMallCashRegister, CashRegister)
    Ref<KTSocket> socket;
    List<Ref<KTPlacementCollider>> pushPlacement;
    bool pushLeft = false;
    bool pushesAll = false;  // on these belts; otherwise only what stands under the edge of the drawer
    bool itemsFall = false;  // onto the surface below; otherwise they stay at the spawner

    void WhenLoaded() override {
        if (socket) Listen(socket->OnReceivedObject, &Self::OpenCashRegister);
        wasOpen = isOpen;
        ShowDrawer();
    }

    void StartPushObjects() {
        if (std::exchange(wasOpen, false)) return;
        if (isOpen && !pushing) pushing = StartRoutine(PushThings());
    }

    void StopPushObjects() { pushing.Stop(); }

  protected:
    void HandOut() override {
        wasOpen = false;
        if (spawner && spawner->GenerateNewItem() && itemsFall) spawner->SpawnedDraggable()->BeginDrop();
    }

    void ShowDrawer() override {
        Super::ShowDrawer();
        drawerLock.Open();
        if (!socket) return;
        for (auto& kept : socket->DraggablesList()) {
            if (isOpen)
                MakeTouchable(kept);  // content may have switched it off
            else
                drawerLock.CloseAll(kept);
        }
    }

  private:
    bool IsUnderEdge(const KTDraggableObject* thing) const {
        auto drawer = socket ? socket->Collider() : nullptr;
        if (!drawer) return false;
        auto bounds = drawer->GetBounds();
        float edge = (pushLeft ? bounds.Min().x : bounds.Max().x) - drawer->Offset().x;
        auto below =
            Physics2D::RaycastAll({edge, socket->WorldPosition().y}, {0, -1}, 1, LayerMask::Of("L_INTERACTIVE"));
        return std::ranges::any_of(below, [&](auto& hit) { return hit.collider->gameObject == thing->gameObject; });
    }

    Routine PushThings() {
        constexpr float kSeconds = 1, kSpeed = 3;  // units a second
        constexpr float kEdge = 0.35f;             // so that nothing falls off the belt
        for (double end = Time::Now() + kSeconds; !Time::IsPast(end);) {
            co_await NextFrame();
            float movement = (pushLeft ? -kSpeed : kSpeed) * Time::Delta();
            for (auto& belt : pushPlacement) {
                if (!belt) continue;
                auto bounds = belt->Collider()->GetBounds();
                for (auto* thing : belt->gameObject->AllWithin<KTDraggableObject>()) {
                    if (thing->transform->Parent() != belt->transform || thing->IsMoving()) continue;
                    if (!pushesAll && !IsUnderEdge(thing)) continue;
                    float x = thing->WorldPosition().x + movement;
                    thing->SetWorldPositionX(Clamp(x, bounds.Min().x + kEdge, bounds.Max().x - kEdge));
                }
            }
        }
    }

    RoutineHandle pushing;
    bool wasOpen = false;  // before a restart or a pause: now it springs open again, but must not push
    TouchLock drawerLock;
};
DESCRIBE(KTCMallCashRegister, openSound, closeSound, spawner, socket, numberTimesClicked, clickTimeNeeded, open, close,
         isOpen, pushPlacement, pushLeft, pushesAll, itemsFall)
    .ContentOnly({"pushesAll", "itemsFall"});
METHODS(KTCMallCashRegister, StartPushObjects, StopPushObjects);

// Beside a spawner: each new thing pushes out all older things at its place.
class KTCMallSpawnerDiscardLast : public KTBehaviour {
    COMPONENT(KTCMallSpawnerDiscardLast, KTBehaviour)

    void WhenLoaded() override {
        if (auto spawner = Get<KTSpawnerBase>())
            Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
        else
            LogInfo(Describe() + " spawner not found.");
    }

  private:
    void Spawner_OnDraggableSpawned(KTDraggableObject* newest) {
        auto parent = newest->transform->Parent();
        if (!parent) return;
        auto socket = parent->Get<KTSocket>();
        for (auto* thing : parent->gameObject->AllWithin<KTDraggableObject>()) {
            if (thing == newest) continue;
            if (socket)
                socket->Discard(thing);
            else
                thing->BeginDrop();
        }
    }
};
DESCRIBE(KTCMallSpawnerDiscardLast);

}  // namespace
