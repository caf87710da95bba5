#include "behaviours/containers/stackable.h"
#include "behaviours/food/plate.h"
#include "behaviours/machines/cooking_ring.h"
#include "behaviours/machines/dishwasher.h"
#include "behaviours/machines/oven.h"
#include "behaviours/toolkit/free_place.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "engine/object/unused_fields.h"

namespace {

// An oven. It bakes as soon as its door is shut and something raw is inside. A clock above it shows the progress.
class KTCApartmentOven : public Oven {
    COMPONENT(KTCApartmentOven, Oven)
    Ref<AudioClip> workingSound;
    RGameObject ovenGlowR;
    Ref<KTSocket> ovenSocket;
    List<Ref<Sprite>> timerSprites;          // the clock, from the beginning to the end
    RGameObject timerSRR, clickableObjectR;  // the clock; the door, which taps open and shut

    void Start() override {
        showsHeat = true;
        SetShown(ovenGlowR, false);
        if (!ovenSocket) return;
        auto door = GetFrom<KTClickableObject>(clickableObjectR.Target());
        auto movingDoor = GetFrom<KTEClickObjectAnimation>(door);
        UsePlace(ovenSocket, movingDoor);
        if (door && !movingDoor) Listen(door->OnPointerDown, &Self::HandleStillDoor);
        cooking.signs = {.seen = ovenGlowR.Target(), .sound = LoopSound(workingSound)};
        Listen(ovenSocket->OnReceivedObject, &Self::OvenSocket_OnReceivedObject);
    }

  protected:
    void HandleShut() override {
        auto thing = ovenSocket->FirstChild();
        auto food = GetFrom<KTEFoodItem>(thing);
        bool isRaw = food ? !food->isCooked : thing && IsMould(thing);
        constexpr float kBaking = 4.2f, kFirstFace = 0.2f, kFaceStays = 2;  // seconds
        if (!isRaw || !Cook(kBaking)) return;
        for (int face = 0; face <= kLastFace; ++face)
            After(kFirstFace + kFaceStays * float(face), [=, this] { ShowTime(face); });
    }

    void HandleCooked() override {
        Super::HandleCooked();
        CancelAllAfter();
        ShowTime(kLastFace);
        auto thing = ovenSocket->FirstChild();
        if (!thing) return;
        MakeTouchable(thing);  // content may have switched it off until it is done
        if (IsMould(thing)) thing->TellMachine("isTrue");
    }

  private:
    static constexpr int kLastFace = 2;  // of the clock

    void HandleStillDoor() {
        isOpen = !isOpen;
        if (!isOpen) HandleShut();
        if (cooking) cooking.lock.CloseAll(GetFrom<KTClickableObject>(clickableObjectR.Target()));
    }

    static bool IsMould(const KTDraggableObject* thing) {
        return !thing->Get<KTEFoodItem>() && NameContains(thing, "mold");
    }

    void OvenSocket_OnReceivedObject(KTDraggableObject* thing) {
        if (!thing->Get<KTEFoodItem>() && !IsMould(thing)) ovenSocket->Discard(thing);
    }

    void ShowTime(int face) {
        if (timerSRR.IsAssigned() && face < int(timerSprites.size()))
            timerSRR.Target()->Get<SpriteRenderer>()->SetSprite(timerSprites[face]);
    }
};
DESCRIBE_WITH_UNUSED(KTCApartmentOven, workingSound, ovenGlowR, UNUSED_FIELD(RGameObject, ovenDoorR), ovenSocket,
                     timerSprites, timerSRR, clickableObjectR, isOpen);

// A ring of the stove. A tap lights it or turns it off.
class KTCApartmentStoveFire : public CookingRing {
    COMPONENT(KTCApartmentStoveFire, CookingRing)
    Ref<KTSocket> socket;
    Ref<SpriteRenderer> handle;  // mirrored while the ring is off

    void Start() override {
        UseRing(socket);
        isOff = !Flames()->Enabled();
        ShowFlames();
    }

    void OnPointerDown(Vector2) override {
        isOff = !isOff;
        ShowFlames();
        SetBurning(!isOff);
    }

  protected:
    bool IsBurning() const override { return !isOff; }

  private:
    void ShowFlames() {
        Flames()->SetEnabled(!isOff);
        if (handle) handle->SetFlip(isOff, false);
    }

    static constexpr int kFlames = 1;  // child
    Ref<SpriteRenderer> Flames() const { return transform->Child(kFlames)->Get<SpriteRenderer>(); }
    bool isOff = true;
};
DESCRIBE(KTCApartmentStoveFire, socket, handle).NotSaved();

// The rack of a dishwasher. It takes dishes that carry nothing, and lays plates flat. A button starts the washing, and
// stops it again. During the washing the door can't be moved.
class KTCApartmentDishWasher : public KTResponse {
    COMPONENT(KTCApartmentDishWasher, KTResponse)
    Ref<KTClickableObject> dishwasherTop;  // the button
    Ref<KTEClickObjectAnimation> dishwasherDoor;
    Ref<AudioClip> soundWorking;
    float plateRotation = 0, plateYpoint = 0, dishScale = 1;
    Ref<GameObject> lamp;      // lit during the washing; may be missing
    Ref<GameObject> shutDoor;  // while it is seen, the rack takes nothing; may be missing
    // It takes whatever fits its tag, and empties it. Otherwise it takes only things that are called dishes and can be
    // stacked, and what is in a glass stays there.
    bool washesAll = false;

    void Start() override { working = LoopSound(soundWorking); }
    void WhenLoaded() override {
        if (dishwasherTop) Listen(dishwasherTop->OnPointerDown, &Self::DishwasherTop_OnPointerDown);
        if (!isOn) SetWashing(lamp && lamp->ActiveSelf());  // as it was before a restart
    }

    bool Refuses(KTDraggableObject* thing) override {
        if (shutDoor && shutDoor->ActiveSelf()) return true;
        auto pile = thing->Get<KTEStackable>();
        if (!washesAll && (!pile || !IsDish(thing))) return true;
        return pile && !pile->stack.empty();
    }

    void OnReceivedObject(KTDraggableObject* dish) override {
        dish->SetWorldPositionX(PlaceBesideOthers(dish));
        if (washesAll || IsPlate(dish)) SetUsable(dish, false);
        if (!IsPlate(dish)) return;
        dish->SetLocalRotation(plateRotation);
        dish->SetLocalPositionY(plateYpoint);
        dish->SetScale({dishScale, dishScale});
        if (auto top = dish->Within<KTSocket>()) top->DiscardAll();
    }

    void OnRemovedObject(KTDraggableObject* dish) override { SetUsable(dish, true); }

  private:
    static bool IsDish(const Object* thing) {
        return NameContainsAny(thing, {"bowl", "dish", "plate", "glass", "cup"});
    }

    // The x for a new dish: where it was put, or else the nearest place in the rack where it hides no other dish.
    float PlaceBesideOthers(const KTDraggableObject* dish) {
        constexpr float kApart = 0.35f, kEdge = 0.3f;
        auto isFree = [&](float x) {
            return std::ranges::none_of(Socket()->DraggablesList(), [&](auto& neighbour) {
                return neighbour != dish && std::abs(neighbour->WorldPosition().x - x) < kApart;
            });
        };
        return NearestFreeX(dish->WorldPosition().x, Socket()->Collider()->GetBounds(), kEdge, isFree);
    }

    void DishwasherTop_OnPointerDown() { SetWashing(!isOn); }
    void SetWashing(bool on) {
        isOn = on;
        if (dishwasherDoor) dishwasherDoor->SetEnabled(!on);
        SetShown(lamp, on);
        if (on && washesAll) Dishwasher::Clean(*Socket());
        working.PlayOrStop(on && Socket()->Count());
        shaking.Stop();
        if (working.IsPlaying() && lamp && transform->Parent())  // a plain rack may stand right in the room
            shaking = Tween::ShakePosition(transform->Parent()->gameObject, {0.03f, 0.01f}, 0.2f).Loop();
    }

    static void SetUsable(KTDraggableObject* dish, bool usable) {  // whether things can be put onto the dish
        if (auto top = dish->Within<KTSocket>()) top->SetCollider(usable);
        if (auto pile = dish->Get<KTEStackable>()) pile->SetEnabled(usable);
    }

    bool isOn = false;
    OwnSound working;
    Tween shaking;
};
DESCRIBE(KTCApartmentDishWasher, dishwasherTop, dishwasherDoor, soundWorking, plateRotation, plateYpoint, dishScale,
         lamp, shutDoor, washesAll)
    .ContentOnly({"lamp", "shutDoor", "washesAll"});

// A bowl of pet food. Its first child is the full bowl, its second one the half-full bowl. A pet eats when a finger
// holds it over the bowl. It can't be put into the bowl.
class KTCApartmentPetFoodBowl : public KTBehaviour {
    COMPONENT(KTCApartmentPetFoodBowl, KTBehaviour)
    Ref<AudioClip> eatingSound;

    void WhenLoaded() override {
        for (int fill : {kFull, kHalfFull}) {
            auto food = FoodSocket(fill);
            Listen(food->OnDraggableEnterOverMe, &Self::HandleEaten);
            Listen(food->OnBeforeReceivedObject, &Self::SendPetAway);
        }
    }

  private:
    static constexpr int kFull = 0, kHalfFull = 1;  // children
    Ref<KTSocket> FoodSocket(int fill) const { return transform->Child(fill)->Within<KTSocket>(Inactive::Include); }
    void SendPetAway(Object* food, KTDraggableObject* pet) { As<KTSocket>(food)->RemoveOnBeforeRecieveObject(pet); }
    void HandleEaten(Object* food) {
        PlaySound(eatingSound);
        bool wasFull = food == FoodSocket(kFull).get();
        transform->Child(kFull)->gameObject->SetActive(false);
        transform->Child(kHalfFull)->gameObject->SetActive(wasFull);
        for (int fill : {kFull, kHalfFull}) {
            MakeTouchable(FoodSocket(fill));
            FoodSocket(fill)->LockFor(1);
        }
    }
};
DESCRIBE(KTCApartmentPetFoodBowl, eatingSound).NotSaved();

}  // namespace
