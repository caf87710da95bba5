#include "behaviours/doors/door.h"
#include "behaviours/fire/fire.h"
#include "behaviours/food/food_item.h"
#include "behaviours/food/frying.h"
#include "behaviours/things/first_look.h"
#include "core/objects/hovering.h"
#include "core/objects/placement.h"

namespace {

// Food that is cooked step by step. It sizzles, and changes its picture every second.
class KTECookingFoodItem : public KTBehaviour {
    COMPONENT(KTECookingFoodItem, KTBehaviour)
    Ref<AudioClip> fryingSound;
    int currState = 0;                       // the next picture
    std::vector<Ref<Sprite>> cookingStates;  // the first one shows it done

    void Start() override {
        frying = LoopSound(fryingSound);
        raw = currState;
        auto food = Get<KTEFoodItem>();
        if (!food) return;
        Listen(food->OnReset, &Self::Reset);
        // The food may have been saved half done. If it shows the last picture, it is done.
        auto shown = std::find(cookingStates.begin(), cookingStates.end(), food->foodSprites.front());
        if (int state = int(shown - cookingStates.begin()); state < raw) currState = state - 1;
        if (food->isCooked) currState = -1;
        if (currState < 0) food->isCooked = true;
    }

    void StartCooking() {
        CancelCooking();
        ChangeSprite();
    }

    void CancelCooking() {
        frying.Stop();
        CancelAfter(&Self::ChangeSprite);
    }

  private:
    void ChangeSprite() {
        auto food = Get<KTEFoodItem>();
        if (currState < 0) {
            if (food) food->isCooked = true;
            return;
        }
        auto& look = cookingStates.at(size_t(currState--));
        if (food) {
            auto looks = food->foodSprites;
            looks.front() = look;
            if (looks.size() > 1 && looks[1] == look) looks.erase(looks.begin());  // done, so it has no raw look
            food->ChangeLooks(looks);
            if (currState < 0) food->isCooked = true;  // at once: it may be taken out or saved now
        } else {
            Below<SpriteRenderer>()->SetSprite(look);
        }
        frying.Play();
        After(1, &Self::ChangeSprite);
    }

    void Reset(Object*) {
        CancelCooking();
        currState = raw;
    }

    OwnSound frying;
    int raw = 0;
};
DESCRIBE(KTECookingFoodItem, fryingSound, currState, cookingStates)
.NotSaved();

class KTEStove;

// An egg. It fries in a pan over a flame, burns if it stays there too long, and breaks when it falls from high up.
class KTEEgg : public KTInteractive {
    COMPONENT(KTEEgg, KTInteractive)
    Ref<AudioClip> burningEggSound;
    Ref<Sprite> broken, done;
    Ref<KTEFire> fire;
    std::vector<Ref<Sprite>> eatingState;  // on a plate; the last one is whole
    int currState = 0;                     // index of the next one
    bool isCooked = false;
    KTSocketTag sock;  // the socket in the pan

    void Start() override {
        sizzle = LoopSound(burningEggSound);
        Listen(Draggable()->OnDestroyEvent, &Self::Reset);
        auto food = Get<KTEFoodItem>();
        if (!food) return;
        Listen(food->OnReset, &Self::Reset);
        if (isCooked) Open();  // for old saves, in which eggs had no bites
    }

    void BeforeSave() override {  // or else a broken or burnt egg would stay for ever
        if (fading || IsBurnt()) {
            LockPan(false);
            Draggable()->DestroyMe();
        }
    }

    void OnPointerUp(Object*, Vector2) override { letGoAt = WorldPosition().y; }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override;
    void OnGroundDroped(Object*, const Collision2D&) override {
        if (letGoAt - WorldPosition().y <= 3) return;
        FirstLook::Change(Picture(), broken);
        SetCollider(false);
        fading = StartRoutine(FadeOut());
    }

    void StartCooking() {
        if (IsBurnt()) return;
        StopAllRoutines();
        Open();
        sizzle.Play();
        StartRoutine(YFry());
    }

    void StopAllCooking() {
        if (IsBurnt()) return;
        StopAllRoutines();
        sizzle.Stop();
        if (fire) fire->StopFire(1);
    }

    void Bake() {
        if (IsBurnt()) return;
        Open();
        Picture()->SetAlpha(1);
        Finish();
    }

    void ChangeState() {  // takes a bite
        if (auto food = Get<KTEFoodItem>())
            food->ConsumeFood(true);
        else if (currState < 0)
            Draggable()->DestroyMe();
        else
            FirstLook::Change(Picture(), eatingState.at(size_t(currState--)));
    }

  private:
    Ref<SpriteRenderer> Picture() const { return Below<SpriteRenderer>(Inactive::Include); }
    bool IsBurnt() const { return !Picture()->Enabled(); }  // the pan is locked until the smoke is gone
    void Finish() {
        isCooked = true;
        if (auto food = Get<KTEFoodItem>()) food->isCooked = true;  // or ovens would take it for raw
    }

    void Open() {
        auto food = Get<KTEFoodItem>();
        if (!food) {
            FirstLook::Change(Picture(), done);
            return;
        }
        if (food->foodSprites.front() == done) return;  // it is open already, and may be half eaten
        std::vector looks{done};
        looks.insert(looks.end(), eatingState.rbegin(), eatingState.rend());
        food->currentState = int(looks.size()) - 1;
        food->ChangeLooks(looks);
    }

    Routine YFry() {
        co_await Over(3, [this](float part) {
            if (!isCooked) Picture()->SetAlpha(Lerp(0.7f, 1, part));
        });
        Finish();
        if (fire) fire->FireUp();
        co_await Seconds(4);
        LockPan(true);
        Picture()->SetEnabled(false);
        if (fire) fire->StopFire(0.01f);
        co_await Seconds(3);
        LockPan(false);
        Draggable()->DestroyMe();
    }

    Routine FadeOut() {
        co_await Over(3, [this](float part) { Picture()->SetAlpha(std::min(3 * (1 - part), 1.f)); });
        Draggable()->DestroyMe();
    }

    void Reset(Object*) {  // the next egg grows back
        letGoAt = 0;       // and may fall a little into its place
        Picture()->SetEnabled(true);
        StopAllCooking();
        isCooked = false;
        currState = int(eatingState.size()) - 1;
        FirstLook::Restore(Picture());
        Picture()->SetAlpha(1);
    }

    void LockPan(bool on) {
        auto* holder = transform->Parent();
        auto pan = GetAbove<KTDraggableObject>(holder);
        if (pan) pan->Physics()->DraggableCollider()->SetEnabled(!on);
        auto inside = Draggable()->CurrentSocketParent();
        if (inside && inside->HasTag(sock.socketTag)) inside->maxAcceptedItems = on ? 2 : 1;  // room for the next egg
    }

    OwnSound sizzle;
    RoutineHandle fading;
    float letGoAt = 0;
};
DESCRIBE(KTEEgg, burningEggSound, broken, done, fire, eatingState, currState, isCooked, sock);

// A stove. A tap turns the flame on and off. While it is on, it cooks the food in the pan.
class KTEStove : public KTInteractive {
    COMPONENT(KTEStove, KTInteractive)
    Ref<KTSocket> stoveCont;
    Ref<Transform> stoveAnimation;                                     // the flames
    std::string animButtonOff, animButtonOn, animOnName, animOffName;  // states of the knob, and of the flames
    bool isOn = false;

    void Start() override {
        Listen(stoveCont->OnReceivedObject, &Self::HandleStoveReceive);
        Listen(stoveCont->OnRemovedObject, &Self::HandleStoveRemove);
    }

    void OnPointerDown(Object*, Vector2) override {
        isOn = !isOn;
        if (auto knob = Get<Animator>()) knob->Play(isOn ? animButtonOn : animButtonOff);
        if (stoveAnimation) stoveAnimation->gameObject->Get<Animator>()->Play(isOn ? animOnName : animOffName);
        Fry(stoveCont->gameObject, isOn);
    }

    void HandleStoveReceive(Object*, KTDraggableObject* draggable) {
        if (isOn) Fry(draggable->gameObject, true);
    }

    void HandleStoveRemove(Object*, KTDraggableObject* draggable) { Fry(draggable->gameObject, false); }
};
DESCRIBE(KTEStove, stoveCont, stoveAnimation, animButtonOff, animButtonOn, animOnName, animOffName, isOn)
.NotSaved();

void KTEEgg::OnOverSocketRecieve(Object*, KTSocket* socket) {
    if (socket->socketTag != sock.socketTag) {
        if (isCooked) SetCollider(true);
        return;
    }
    Open();
    Picture()->SetAlpha(isCooked ? 1 : 0.6f);
    SetCollider(false);
    auto stove = socket->Above<KTEStove>();
    if (stove && stove->isOn) StartCooking();
}

// An oven. It bakes the food inside while its door is closed.
class KTEOven : public KTBehaviour {
    COMPONENT(KTEOven, KTBehaviour)
    RComponent doorGameObject;
    Ref<KTEDoor> door;
    Ref<AudioClip> ovenWorkingSound;

    void Start() override {
        if (auto named = doorGameObject.GetTarget<KTEDoor>()) door = named;
        if (door) {
            Listen(door->onClosing, &Self::HandleOnClosing);
            Listen(door->onOpening, &Self::HandleOnOpening);
        }
        working = LoopSound(ovenWorkingSound);
        SetCollider(false);
    }

    void HandleOnClosing(Object*) { Bake(true); }
    void HandleOnOpening(Object*) { Bake(false); }

  private:
    void Bake(bool on) {
        SetCollider(!on);
        auto food = Below<KTECookingFoodItem>();
        working.PlayOrStop(food && on);
        if (!food) return;
        on ? food->StartCooking() : food->CancelCooking();
        food->SetCollider(!on);
    }

    OwnSound working;
};
DESCRIBE(KTEOven, doorGameObject, door, ovenWorkingSound)
.NotSaved();

// A toaster. Fingers can't take the slices until they pop up.
class KTEToaster : public KTBehaviour {
    COMPONENT(KTEToaster, KTBehaviour)
    Ref<AudioClip> toasterOff, toasterOn;
    std::string animName;  // the animation; it calls ChangeStates when the slices pop up

    void BeforeSave() override {  // after a restart the toasting wouldn't end
        CancelAfter(&Self::PlayAnimation);
        if (isToasting) ChangeStates();
    }

    void StartAnimation() {
        CancelAfter(&Self::PlayAnimation);
        HoldSlices(isToasting = true);
        After(5, &Self::PlayAnimation);
    }

    void CancelAnimation() {
        CancelAfter(&Self::PlayAnimation);
        HoldSlices(isToasting = false);
    }

    void ChangeStates();

  private:
    void PlayAnimation() {
        Below<Animator>()->Play(animName);
        PlaySound(toasterOn);
    }

    void HoldSlices(bool on);
    bool isToasting = false;
};
DESCRIBE(KTEToaster, toasterOff, toasterOn, animName)
.NotSaved();
METHODS(KTEToaster, ChangeStates);

// A slice of bread that can be toasted as long as nobody has bitten it.
class KTEToast : public KTInteractive {
    COMPONENT(KTEToast, KTInteractive)
    std::vector<Ref<Sprite>> toastedStates;  // from whole to the last bite
    Ref<Sprite> rawBite;                     // the bite on cutlery, after the slice has grown back
    std::string animationName;
    KTSocketTag toastSocket;  // the socket in the toaster
    bool canBetoasted = false;

    void Start() override { Listen(Get<KTEFoodItem>()->OnReset, &Self::HandleReset); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        auto toaster = IsInToaster(socket);
        if (!toaster) return;
        auto food = Get<KTEFoodItem>();
        canBetoasted = food->currentState + 1 == food->States();
        canBetoasted ? toaster->StartAnimation() : socket->Discard(Draggable());
    }

    void OnRemovedFromSocket(Object*, KTSocket* socket) override {
        if (auto toaster = IsInToaster(socket)) toaster->CancelAnimation();
    }

    void ChangeSprites() {
        auto food = Get<KTEFoodItem>();
        auto looks = food->foodSprites;
        std::copy_n(toastedStates.begin(), std::min(looks.size(), toastedStates.size()), looks.begin());
        if (!toastedStates.empty()) food->foodSprite = toastedStates[0];
        food->ChangeLooks(looks);
    }

  private:
    void HandleReset() { Get<KTEFoodItem>()->foodSprite = rawBite; }
    Ref<KTEToaster> IsInToaster(KTSocket* socket) const {
        return socket->socketTag == toastSocket.socketTag ? socket->Above<KTEToaster>() : nullptr;
    }
};
DESCRIBE(KTEToast, toastedStates, rawBite, animationName, toastSocket, canBetoasted)
.NotSaved();

void KTEToaster::HoldSlices(bool on) {
    for (auto* slice : gameObject->AllBelow<KTEToast>()) slice->SetCollider(!on);
}
void KTEToaster::ChangeStates() {
    for (auto* slice : gameObject->AllBelow<KTEToast>()) slice->ChangeSprites();
    HoldSlices(isToasting = false);
}

// A frying pan. It hangs on a hook or stands on the stove. Held over a plate, it lets its fried egg slide out.
class KTEFryingPan : public KTInteractive {
    COMPONENT(KTEFryingPan, KTInteractive)
    Ref<Transform> hangedState, notHangedState;          // looks, each with two colliders for the pan; or null
    KTSocketTag hangedSocket, stoveSocket, plateSocket;  // stoveSocket isn't used

    void OnPointerDown(Object*, Vector2) override { Show(false); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (socket->socketTag == hangedSocket.socketTag) Show(true);
    }

    void OnOverSocketEnter(Object*, KTSocket* socket) override {
        if (!IsPlate(socket)) return;
        Unlisten(socket->OnBeforeReceivedObject, &Self::HandleLetGo);
        Listen(socket->OnBeforeReceivedObject, &Self::HandleLetGo);
        Unlisten(socket->OnDraggableDropOverMe, &Self::StepAside);
        Listen(socket->OnDraggableDropOverMe, &Self::StepAside);
    }

    void OnOverSocketHold(Object*, KTSocket* socket) override {
        if (IsPlate(socket) && WasHeldFor(Draggable(), Food::kSocketSecond)) Serve(socket);
    }

  private:
    void HandleLetGo(Object* sender, KTDraggableObject* thing) {
        auto* plate = As<KTSocket>(sender);
        auto isDone = [](const Ref<KTEEgg>& egg) { return egg && egg->isCooked; };
        if (thing != Draggable() || (!isDone(Egg()) && !isDone(plate->Below<KTEEgg>()))) return;
        plate->RemoveOnBeforeRecieveObject(thing);  // the pan would hide the egg
        Serve(plate);
    }

    void StepAside(Object* plate, KTDraggableObject* thing, Vector2) {  // or the pan would hide the egg
        auto egg = As<KTSocket>(plate)->Below<KTEEgg>();
        auto dish = As<KTSocket>(plate)->DraggableParent();
        if (thing != Draggable() || thing->HaveASocketParent() || !egg || !egg->isCooked || !dish) return;
        const Bounds its = dish->Physics()->DraggableCollider()->GetBounds();
        const Bounds mine = thing->Physics()->DraggableCollider()->GetBounds();
        auto board = dish->Above<KTPlacementCollider>();
        const bool hasRoom = !board || its.Max().x + mine.Size().x / 2 < board->Collider()->GetBounds().Max().x;
        const float way = hasRoom ? its.Max().x - mine.Min().x : its.Min().x - mine.Max().x;
        thing->SetWorldPosition(thing->WorldPosition() + Vector2(way, 0));
    }

    void Serve(KTSocket* socket) {
        auto egg = Egg();
        if (!egg || !egg->isCooked) return;
        auto fried = egg->Draggable();
        if (!socket->CanRecieve(fried)) return;
        fried->CurrentSocketParent()->ForceRemove(fried);
        auto* tag = fried->ContainsSocketTag(socket->socketTag);
        socket->Receive(fried, tag ? tag : &plateSocket);
    }

    bool IsPlate(KTSocket* socket) const {  // also plates with another tag, which take cups, too
        auto dish = socket->DraggableParent();
        return socket->socketTag == plateSocket.socketTag || (dish && NameContains(dish, "plate", Letters::AnyCase));
    }

    Ref<KTEEgg> Egg() const { return Below<KTEEgg>(); }
    void Show(bool hanged) {
        if (!hangedState || hangedState->gameObject->ActiveSelf() == hanged) return;
        hangedState->gameObject->SetActive(hanged);
        notHangedState->gameObject->SetActive(!hanged);
        auto own = gameObject->GetAll<BoxCollider2D>();
        auto shapes = (hanged ? hangedState : notHangedState)->gameObject->GetAll<BoxCollider2D>();
        for (size_t i = 0; i < std::min(own.size(), shapes.size()); ++i) {
            own[i]->SetSize(shapes[i]->Size());
            own[i]->SetOffset(shapes[i]->Offset());
        }
    }
};
DESCRIBE(KTEFryingPan, hangedState, notHangedState, hangedSocket, stoveSocket, plateSocket)
.NotSaved();

// A fork. It takes pieces of a fried egg from a plate, and gives them to the person or pet at whose mouth it is held.
class KTEFork : public KTInteractive {
    COMPONENT(KTEFork, KTInteractive)
    Ref<Transform> egg;  // the piece on it
    KTSocketTag plateSocket;
    KTHoverTag charMouthHover, petMouthHover;

    void Start() override { Listen(Draggable()->OnDestroyEvent, &Self::Empty); }
    void OnOverSocketHold(Object*, KTSocket* socket) override {
        if (socket->socketTag == Food::kTrash) {
            Empty();
            return;
        }
        auto fried = socket->socketTag == plateSocket.socketTag ? socket->Below<KTEEgg>() : nullptr;
        if (!fried || !fried->isCooked || egg->gameObject->ActiveSelf() ||
            !WasHeldFor(Draggable(), Food::kSocketSecond))
            return;
        egg->gameObject->SetActive(true);
        fried->ChangeState();
    }

    void OnOverHoverDrag(Object*, KTHovering* hover) override {
        if (hover->hoverTag == charMouthHover.hoverTag || hover->hoverTag == petMouthHover.hoverTag) Empty();
    }

  private:
    void Empty() { egg->gameObject->SetActive(false); }
};
DESCRIBE(KTEFork, egg, plateSocket, charMouthHover, petMouthHover)
.NotSaved();

}  // namespace

void Fry(const GameObject* what, bool on) {
    for (auto* egg : what->AllBelow<KTEEgg>()) on ? egg->StartCooking() : egg->StopAllCooking();
    if (auto food = what->Below<KTECookingFoodItem>()) on ? food->StartCooking() : food->CancelCooking();
}

void Bake(const GameObject* what, bool withSteam) {
    for (auto* food : what->AllBelow<KTEFoodItem>()) food->CookFood(withSteam);
    for (auto* egg : what->AllBelow<KTEEgg>()) egg->Bake();
}
