#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/work.h"
#include "engine/math/random.h"

// The blue machines of the juice bar, which send food up and down to each other.
namespace {

void SetLit(const List<Ref<SpriteRenderer>>& lights, bool on) {
    for (auto& light : lights) SetPictureShown(light, on);
}

// A wire that breaks from time to time, and sparks until a tap repairs it. After a restart a torn wire is quiet at
// first. Its first child is the picture of the whole wire, and its second child is the picture of the torn wire.
class KTCBakeryWire : public KTInteractive {
    COMPONENT(KTCBakeryWire, KTInteractive)
    bool isBroken = false;
    float breakDelay = 2;  // seconds between two chances to break
    Effect psInst;
    Ref<AudioClip> breakSound, fixSound;

    void Start() override {
        crackle = LoopSound(breakSound);
        After(breakDelay, &Self::RandomlyBreak);
    }

    void OnPointerDown(Vector2) override {
        if (!isBroken) return;
        SetBroken(false);
        PlaySoundHere(fixSound);
        Postpone(breakDelay, &Self::RandomlyBreak);
    }

    void BreakWire() { SetBroken(true); }

  private:
    void RandomlyBreak() {
        constexpr int kChances = 9, kHolds = 5;  // in 5 of 9 cases the wire holds
        if (Random::Index(kChances) >= kHolds)
            BreakWire();
        else
            After(breakDelay, &Self::RandomlyBreak);
    }

    void SetBroken(bool broken) {
        constexpr int kWhole = 0, kTorn = 1;  // children
        isBroken = broken;
        transform->Child(kWhole)->gameObject->SetActive(!broken);
        transform->Child(kTorn)->gameObject->SetActive(broken);
        psInst.PlayOrStop(broken);
        crackle.SetPlaying(broken);
    }

    OwnSound crackle;
};
DESCRIBE(KTCBakeryWire, isBroken, breakDelay, psInst, breakSound, fixSound);
METHODS(KTCBakeryWire, BreakWire);

// One of two machines that send each other the food behind their doors. While its wire is broken, its button only opens
// the hatch in front of the wire. The children of the door are its pictures, from closed to open.
class KTCBakeryBlueMachine : public KTBehaviour {
    COMPONENT(KTCBakeryBlueMachine, KTBehaviour)
    Ref<AudioClip> openDoor, closeDoor, elevatorSound, clickAnimationSound;
    List<Ref<SpriteRenderer>> topLights;  // go on while food is sent from here
    List<Ref<SpriteRenderer>> botLighs;   // blink when food has arrived here
    Ref<KTEObjectAnimation> anim;         // only of the upper machine, which sends down
    Ref<KTCBakeryWire> wire;
    RComponent rBlueMachine;  // the other machine
    bool isOpen = false;
    Ref<KTSocket> sock;
    Ref<KTClickableObject> door;
    Ref<KTEClickObjectAnimation> wiresDoor;

    void Start() override {
        SetLightsOff();
        ShowDoor();
    }

    void WhenLoaded() override {
        click = Within<KTClickableObject>();
        if (click) Listen(click->OnPointerDown, &Self::Click_OnPointerDown);
        if (sock) Listen(sock->OnRemovedObject, &Self::Sock_OnRemovedObject);
        if (door) Listen(door->OnPointerDown, &Self::Door_OnPointerDown);
    }

    void ReceiveItem(KTDraggableObject* item) {
        if (sock && item) sock->Receive(item);
    }

    void DiscardItems() {
        if (sock) sock->DiscardAll();
    }

    void SetLightsOff() {
        SetLit(topLights, false);
        SetLit(botLighs, false);
    }

    void StartClosing() { SetDoorOpen(false); }
    void StartLightAnimation() {
        blinking.Stop();
        blinking = StartRoutine(BotLightAnimation());
    }

  private:
    static constexpr float kFrame = 0.1f, kLight = 0.1f, kSqueeze = 0.3f, kShoot = 0.1f;  // seconds
    using Items = List<Ref<KTDraggableObject>>;

    // ---- the door
    int LastFrame() const { return door ? door->NumOfChilds() - 1 : 0; }
    void ShowDoor() {
        if (door) ShowOnlyChild(door->transform, isOpen ? LastFrame() : 0);
        if (sock) sock->SetCollider(isOpen);
    }

    void Door_OnPointerDown() {
        if (doorMoving || sending) return;
        PlaySound(isOpen ? closeDoor : openDoor);
        SetDoorOpen(!isOpen);
    }

    void SetDoorOpen(bool open) {
        doorMoving.Begin(this, float(LastFrame()) * kFrame, [=, this] {
            swing.Stop();
            isOpen = open;
            ShowDoor();
        });
        if (sock) sock->SetCollider(open);
        swing.Stop();
        swing = StartRoutine(MoveDoor(open));
    }

    Routine MoveDoor(bool open) {
        for (int frame = 1; frame < LastFrame(); ++frame) {
            co_await Seconds(kFrame);
            ShowOnlyChild(door->transform, open ? frame : LastFrame() - frame);
        }
    }

    // ---- sending
    Ref<KTCBakeryBlueMachine> Partner() const {
        auto other = rBlueMachine.GetTarget<KTCBakeryBlueMachine>();
        return other && other->sock ? other : nullptr;
    }
    void Click_OnPointerDown() {
        if (doorMoving || sending) return;
        if (wire && wire->isBroken) {
            if (wiresDoor && wiresDoor->index == 0) wiresDoor->PlayAnimation();
            return;
        }
        blinking.Stop();
        SetLit(botLighs, false);
        if (!sock || !sock->FirstPresent()) return;
        PlaySoundHere(clickAnimationSound);
        sending.Begin(this, float(topLights.size()) * kLight + kSqueeze + kShoot, &Self::HandItemsOver);
        sending.lock.Close(click);
        for (auto& item : sock->DraggablesList())
            if (!item->Within<KTEStackable>()) sending.lock.CloseAll(item);
        for (auto& machine : {Ref(this), Partner()})
            if (machine && machine->isOpen) machine->StartClosing();
        run = StartRoutine(MoveItems(sock->DraggablesList()));
    }

    Routine MoveItems(Items items) {
        for (auto& light : topLights) {
            SetLit({light}, true);
            co_await Seconds(kLight);
        }
        if (anim) anim->PlayTheAnimation();
        constexpr float kWay = 1.5f, kSqueezedWay = 0.3f;  // units that the food goes up or down
        constexpr Vector2 kSqueezed(0.7f, 1.6f);           // its scale: narrow and tall
        float side = anim ? -1 : 1;
        List<Vector2> places;
        for (auto& item : items) places.push_back(item->LocalPosition());
        co_await Over(kSqueeze, [=](float part) {
            for (size_t i = 0; i < items.size(); ++i) {
                items[i]->SetScale(Lerp(Vector2(1, 1), kSqueezed, part));
                items[i]->SetLocalPosition(places[i] + Vector2(0, side * kSqueezedWay * part));
            }
        });
        co_await Over(kShoot, [=](float part) {
            for (size_t i = 0; i < items.size(); ++i)
                items[i]->SetLocalPosition(places[i] + Vector2(0, side * Lerp(kSqueezedWay, kWay, part)));
        });
    }

    void HandItemsOver() {
        run.Stop();
        auto partner = Partner();
        Items items = sock->DraggablesList();
        SetLightsOff();
        if (partner) {
            PlaySoundHere(elevatorSound);
            partner->DiscardItems();
        }
        for (auto& item : items) {
            item->SetScale({1, 1});
            item->SetLocalPosition({});
            if (!item->Within<KTEStackable>()) MakeTouchable(item);  // content may have switched it off
            if (!partner) continue;
            sock->Remove(item);
            partner->ReceiveItem(item);
        }
        if (partner) partner->StartLightAnimation();
        if (!door) return;
        for (auto* area : door->gameObject->AllWithin<BoxCollider2D>(Inactive::Include))  // content may have them off
            if (area->gameObject != door->gameObject) area->SetEnabled(true);
    }

    // Also called when a finger takes food out while the machine is sending.
    void Sock_OnRemovedObject(KTDraggableObject* item) {
        SetLightsOff();
        if (auto partner = Partner()) partner->SetLightsOff();
        if (!sending) return;
        run.Stop();
        sending.Stop();
        item->SetScale({1, 1});
        for (auto& left : sock->DraggablesList()) {
            left->SetScale({1, 1});
            left->SetLocalPosition({});
        }
    }

    Routine BotLightAnimation() {
        for (int blink = 0; blink < 10; ++blink) {
            SetLit(botLighs, blink % 2 == 0);
            co_await Seconds(0.2f);
        }
    }

    Ref<KTClickableObject> click;  // starts sending
    TimedWork doorMoving, sending;
    RoutineHandle run, swing, blinking;
};
DESCRIBE(KTCBakeryBlueMachine, openDoor, closeDoor, elevatorSound, clickAnimationSound, topLights, botLighs, anim, wire,
         rBlueMachine, isOpen, sock, door, wiresDoor);
METHODS(KTCBakeryBlueMachine, ReceiveItem, DiscardItems, SetLightsOff, StartClosing, StartLightAnimation);

// One end of a food lift. Its button sends one thing to the other end, if that end is free. The lights at both ends
// show this until somebody takes the thing out there.
class KTCBakeryBlueFoodEscalator : public KTBehaviour {
    COMPONENT(KTCBakeryBlueFoodEscalator, KTBehaviour)
    RComponent otherDoorR;  // the other end
    Ref<KTSocket> ownSocket;
    Ref<GameObject> botLights;            // blink when food has arrived here
    List<Ref<SpriteRenderer>> topLights;  // go on while food is sent from here
    RComponent rDoor;                     // closes before food is sent

    void Start() override {
        SetShown(botLights, false);
        SetLit(topLights, false);
    }

    void WhenLoaded() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
        if (ownSocket) Listen(ownSocket->OnRemovedObject, &Self::OwnSocket_OnRemovedObject);
    }

  private:
    Ref<KTCBakeryBlueFoodEscalator> OtherEnd() const { return otherDoorR.GetTarget<KTCBakeryBlueFoodEscalator>(); }
    void Clickable_OnPointerDown() {
        auto otherEnd = OtherEnd();
        if (sending || !ownSocket || !ownSocket->FirstPresent()) return;
        if (!otherEnd || !otherEnd->ownSocket || otherEnd->ownSocket->FirstPresent()) return;
        auto door = rDoor.GetTarget<KTClickableObject>();
        auto pictures = GetFrom<KTEClickObjectAnimation>(door);
        if (pictures && pictures->index != 0) door->SimulatePointerDown(door->WorldPosition());
        sending.Begin(this, float(topLights.size()), &Self::SendFood);
        lighting = StartRoutine(lightLights());
    }

    Routine lightLights() {
        for (auto& light : topLights) {
            SetLit({light}, true);
            co_await Seconds(1);
        }
    }

    void SendFood() {
        auto food = ownSocket->FirstPresent();
        auto otherEnd = OtherEnd();
        if (!food || !otherEnd || otherEnd->ownSocket->FirstPresent()) {
            SetLit(topLights, false);
            return;
        }
        ownSocket->Discard(food);
        otherEnd->ownSocket->Receive(food);  // replaces food that still grows back there
        SetLit(topLights, true);             // until the food is taken out there
        otherEnd->blinking = otherEnd->StartRoutine(otherEnd->ToggleLights());
    }

    Routine ToggleLights() {
        for (bool on = true;; on = !on) {
            co_await Seconds(0.5f);
            SetShown(botLights, on);
        }
    }

    void OwnSocket_OnRemovedObject() {
        sending.Stop();
        lighting.Stop();
        blinking.Stop();
        SetShown(botLights, false);
        SetLit(topLights, false);
        if (auto otherEnd = OtherEnd()) SetLit(otherEnd->topLights, false);
    }

    TimedWork sending;
    RoutineHandle lighting, blinking;
};
DESCRIBE(KTCBakeryBlueFoodEscalator, otherDoorR, ownSocket, botLights, topLights, rDoor).NotSaved();

}  // namespace
