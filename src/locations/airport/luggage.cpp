#include "locations/airport/luggage.h"
#include "behaviours/animation/run_animation.h"
#include "behaviours/containers/suitcase.h"
#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/free_place.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/room_navigator.h"
#include "engine/animate/tween.h"

// The way of a suitcase: from the scale at the desk through a door to the belt of the security room.
namespace {

constexpr float kApart = 1.5f;  // units between suitcases that lie side by side

// The scale at the desk. It weighs suitcases and sends them through the door behind it. It refuses all other things.
// The monitor, the door and the socket are on the object or below it.
class KTCAirportWeightMachine : public KTBehaviour {
    COMPONENT(KTCAirportWeightMachine, KTBehaviour)
    Ref<AudioClip> sound;
    Ref<Sprite> okSprite, notOkSprite;    // on the monitor: when a thing is refused, and while a suitcase rides
    Ref<KTRoomNavigator> arrowClickable;  // a tap on it ends the ride, so that the suitcase arrives before the player
    RComponent socketSecurityRoom;
    // Where they stand elsewhere:
    Ref<SpriteRenderer> monitor;
    Ref<KTEObjectAnimation> doorAnim;  // opens, and closes if the fourth child has no animation for that
    Ref<Transform> goToPos;            // behind the door
    bool staysUpright = false;         // suitcases don't lie down on the scale
    float scaleBehindDoor = 1;         // for suitcases that get smaller on their way
    int orderBehindDoor = 5;           // sorting order of a suitcase that has gone through

    void Start() override {
        ride.signs.sound = LoopSound(sound);
        orderOnScale = Within<KTSocket>()->SortingGroup()->SortingOrder();
        if (!monitor) monitor = Within<SpriteRenderer>();
        if (NumOfChilds() > 3) doorAnimReversed = transform->Child(3)->Get<KTEObjectAnimation>();
        if (!doorAnim) doorAnim = Within<KTEObjectAnimation>();
        if (!goToPos && doorAnim) goToPos = doorAnim->transform;
        if (monitor && IsListed(List{okSprite, notOkSprite}, monitor->GetSprite())) NullifyPicture();  // saved with it
    }

    void WhenLoaded() override {
        Listen(Within<KTSocket>()->OnReceivedObject, &Self::SocketReceive);
        if (arrowClickable) Listen(arrowClickable->OnPointerDown, &Self::ClickedOnArrow);
        auto thing = Within<KTSocket>()->FirstChild();
        if (thing && !ride) SocketReceive(thing);  // after a restart its ride begins again
    }

    void SocketReceive(KTDraggableObject* thing) {
        CancelAfter(&Self::NullifyPicture);
        if (!IsSuitcase(thing)) {
            ShowOnMonitor(okSprite);
            After(2, &Self::NullifyPicture);
            thing->CurrentSocketParent()->Discard(thing);
            return;
        }
        ShowOnMonitor(notOkSprite);
        OpenDoor();
        Postpone(kRide / 2, &Self::ShutDoor);
        ride.Begin(this, kRide, &Self::TPToOtherRoom);
        ride.lock.Close(thing);
        ride.lock.Close(Within<KTSocket>().get());
        if (!staysUpright) thing->SetWorldRotation(kLyingSuitcase);
        if (goToPos) Tween::MoveTo(thing, Vector2(goToPos->Position()), kRide).Ease(Ease::InSine);
        Tween::ScaleTo(thing, {scaleBehindDoor, scaleBehindDoor}, kRide).Ease(Ease::InSine);
    }

  private:
    static constexpr float kRide = 2;  // seconds

    void ClickedOnArrow() { ride.Finish(); }
    void TPToOtherRoom() {
        auto scale = Within<KTSocket>();
        auto belt = socketSecurityRoom.GetTarget<KTSocket>();
        auto suitcase = scale->FirstChild();
        NullifyPicture();
        ShutDoor();
        scale->SortingGroup()->SetSortingOrder(orderOnScale);
        if (!suitcase) return;
        Tween::Stop(suitcase);
        suitcase->SetScale({1, 1});
        suitcase->SetWorldPosition(WorldPosition());
        scale->Remove(suitcase);
        if (!belt || !belt->CanRecieve(suitcase.get())) {  // the belt is full
            suitcase->BeginDrop();
            return;
        }
        Vector2 beginning = belt->WorldPosition();
        Vector2 place = FreePlace(suitcase.get(), beginning, kApart);
        if (place.x < beginning.x) place.x = beginning.x + 2 * kApart;  // the belt ends left of its beginning
        suitcase->SetWorldPosition(place);
        belt->Receive(suitcase);
    }

    void OpenDoor() {
        if (!doorAnim) return;
        if (doorAnimReversed) ShowOnly({doorAnim->gameObject, doorAnimReversed->gameObject}, 0);
        doorAnim->PlayTheAnimation();
    }

    void ShutDoor() {  // after the suitcase has gone through
        CancelAfter(&Self::ShutDoor);
        Within<KTSocket>()->SortingGroup()->SetSortingOrder(orderBehindDoor);
        if (!doorAnim) return;
        if (doorAnimReversed) {
            if (!doorAnim->Active()) return;  // it's shut
            ShowOnly({doorAnim->gameObject, doorAnimReversed->gameObject}, 1);
            doorAnimReversed->PlayTheAnimation();
        } else if (doorAnim->isPlaying)
            RunOrReset(doorAnim, false);
        else if (!doorAnim->IsAtStart())
            doorAnim->PlayTheAnimation();
    }

    void NullifyPicture() { ShowOnMonitor(nullptr); }
    void ShowOnMonitor(const Ref<Sprite>& picture) {
        if (monitor) monitor->SetSprite(picture);
    }

    Ref<KTEObjectAnimation> doorAnimReversed;  // shown instead of doorAnim while the door closes; may be null
    int orderOnScale = 0;
    TimedWork ride;
};
DESCRIBE(KTCAirportWeightMachine, sound, okSprite, notOkSprite, arrowClickable, socketSecurityRoom, monitor, doorAnim,
         goToPos, staysUpright, scaleBehindDoor, orderBehindDoor)
    .NotSaved();

// Another socket on the scale, beside the one for luggage: it takes all other things, so that the scale refuses them.
class OtherThingsOnScale : public KTResponse {
    COMPONENT(OtherThingsOnScale, KTResponse)
    Ref<KTCAirportWeightMachine> scale;
    void OnReceivedObject(KTDraggableObject* thing) override { scale->SocketReceive(thing); }
};
DESCRIBE(OtherThingsOnScale, scale).NotSaved();

// The sign of the scale. After a tap the bag on this sign sinks and the needle turns, and both come back.
class KTCAirportWeighingMachineIcon : public KTInteractive {
    COMPONENT(KTCAirportWeighingMachineIcon, KTInteractive)
    float time = 1;        // seconds, down and up again
    float arrowRot = 0;    // whole turns
    float bagPosDown = 0;  // the bag's lowest height, within the sign
    Ref<GameObject> bag, arrow;

    void OnPointerDown(Vector2) override {
        if (!wayBack) Move();
    }

  private:
    void Move() {
        if (arrow) {
            Tween::RotateBy(arrow, -arrowRot, time);
            wayBack = Tween::RotateBy(arrow, arrowRot, time).Delay(time);
        }
        if (bag) {
            float up = bag->transform->LocalPosition().y;
            Tween::MoveTo(bag, OnlyY(bagPosDown), time).Local();
            wayBack = Tween::MoveTo(bag, OnlyY(up), time).Local().Delay(time);
        }
    }

    Tween wayBack;
};
DESCRIBE(KTCAirportWeighingMachineIcon, time, arrowRot, bagPosDown, bag, arrow).NotSaved();

// The belt of the security room. Every suitcase on it gets a sign that says whether its contents may fly. When the belt
// runs to the left, it brings the suitcases out into the hall.
class KTCAirportLuggageCheck : public KTBehaviour {
    COMPONENT(KTCAirportLuggageCheck, KTBehaviour)
    List<Ref<KTEObjectAnimation>> normalAnims, reverseAnims;  // of the belt, to the right and to the left
    Ref<Transform> mostLeftPosition, mainHallwayPos;          // where suitcases leave the belt, and where they come out
    Ref<AudioClip> conveyorSound;
    ForbiddenWords forbiddenNames;
    RComponent conveyorSocket;
    List<Ref<GameObject>> spritesToChange;  // the first two are hidden
    Ref<Transform> minPos, maxPos;          // further to the left or right no suitcase moves; without a place, it does
    Ref<Sprite> goodSprite, badSprite, emptySprite;

    void Start() override {
        humming = LoopSound(conveyorSound);
        for (size_t i = 0; i < std::min<size_t>(2, spritesToChange.size()); ++i)
            if (spritesToChange[i]) spritesToChange[i]->SetActive(false);
    }

    void WhenLoaded() override {
        auto belt = conveyorSocket.GetTarget<KTSocket>();
        if (!belt) return;
        Listen(belt->OnBeforeReceivedObject, &Self::BeforeReceive);
        Listen(belt->OnRemovedObject, &Self::SocketRemove);
        for (auto& suitcase : belt->DraggablesList()) BeforeReceive(suitcase);
    }

    // 1 runs to the right, -1 to the left, 0 stands still.
    void RunBelt(int newDirection) {
        if (newDirection && direction == newDirection) return;
        direction = newDirection;
        StopAllRoutines();
        SetPlaying(normalAnims, direction > 0);
        SetPlaying(reverseAnims, direction < 0);
        if (direction == 0) {
            humming.Stop();
            return;
        }
        humming.Play();
        StartRoutine(MoveLuggage());
    }

    // The same by name:
    void HoldingRight() { RunBelt(1); }
    void HoldingLeft() { RunBelt(-1); }
    void StopSound() { RunBelt(0); }

  private:
    static void SetPlaying(const List<Ref<KTEObjectAnimation>>& anims, bool on) {
        for (auto& anim : anims) RunAnimation(anim, on);
    }

    // On the suitcase's child "Sign". Without one, on the sixth part of its first child, which comes out beside it.
    static void ShowSign(const KTDraggableObject* suitcase, const Ref<Sprite>& picture) {
        constexpr float kBeside = -1.72f;  // x of this part on the belt; elsewhere it is 0
        auto sign = suitcase->transform->FindChild("Sign");
        auto* first = suitcase->NumOfChilds() ? suitcase->transform->Child(0) : nullptr;
        if (!sign && first && first->ChildCount() > 5) {
            sign = first->Child(5);
            PlaceAt(sign, OnlyX(picture ? kBeside : 0));
            if (auto box = sign->Get<BoxCollider2D>()) box->SetEnabled(bool(picture));
        }
        if (auto shown = GetFrom<SpriteRenderer>(sign)) shown->SetSprite(picture);
    }

    void BeforeReceive(KTDraggableObject* thing) {
        auto suitcase = IsSuitcase(thing) ? thing->Get<KTEScannedSuitcase>() : nullptr;
        auto inside = suitcase ? suitcase->Within<KTSocket>(Inactive::Include) : nullptr;
        if (!inside) {
            conveyorSocket.GetTarget<KTSocket>()->Discard(thing);
            return;
        }
        if (suitcase->triggerCollider) suitcase->triggerCollider->SetEnabled(true);
        suitcase->isOk = !IsAnyForbidden(inside->DraggablesList(), forbiddenNames);
        auto& verdict = suitcase->isOk ? goodSprite : badSprite;
        ShowSign(thing, inside->Count() ? verdict : emptySprite);
    }

    void SocketRemove(KTDraggableObject* thing) {
        if (!IsSuitcase(thing)) return;
        ShowSign(thing, nullptr);
        thing->Physics()->UpdateDragCollider();
        auto suitcase = thing->Get<KTEScannedSuitcase>();
        if (suitcase && suitcase->triggerCollider) suitcase->triggerCollider->SetEnabled(false);
    }

    Routine MoveLuggage() {
        auto belt = conveyorSocket.GetTarget<KTSocket>();
        while (belt) {
            for (auto& suitcase : std::vector(belt->DraggablesList())) {
                float x = suitcase->WorldPosition().x + float(direction) * Time::Delta();
                if (HasRoomAt(suitcase, x)) {
                    suitcase->SetWorldPositionX(x);
                    if (auto moved = suitcase->Get<KTEScannedSuitcase>()) moved->isStuck = false;
                }
                bool hasLeft = direction < 0 && mostLeftPosition && x <= mostLeftPosition->Position().x;
                if (hasLeft) BringToHall(belt, suitcase);
            }
            co_await NextFrame();
        }
    }

    // At the right end of the belt the suitcases queue.
    bool HasRoomAt(const KTDraggableObject* suitcase, float x) const {
        if (direction < 0) return !minPos || suitcase->WorldPosition().x >= minPos->Position().x;
        if (maxPos && x > maxPos->Position().x) return false;
        auto& suitcases = conveyorSocket.GetTarget<KTSocket>()->DraggablesList();
        return std::ranges::none_of(suitcases, [=](auto& neighbour) {
            float ahead = neighbour->WorldPosition().x - x;
            return neighbour != suitcase && ahead > 0 && ahead < kApart;
        });
    }

    void BringToHall(KTSocket* belt, KTDraggableObject* suitcase) {
        belt->Remove(suitcase);
        suitcase->SetLocalRotation(0);
        if (mainHallwayPos) suitcase->SetWorldPosition(FreePlace(suitcase, mainHallwayPos->Position(), kApart));
        suitcase->BeginDrop();
    }

    int direction = 0;
    OwnSound humming;
};
DESCRIBE(KTCAirportLuggageCheck, normalAnims, reverseAnims, mostLeftPosition, mainHallwayPos, conveyorSound,
         forbiddenNames, conveyorSocket, spritesToChange, minPos, maxPos, goodSprite, badSprite, emptySprite)
    .NotSaved()
    .Ignores({"holdingRight", "holdingLeft", "isSubbed"});
METHODS(KTCAirportLuggageCheck, HoldingRight, HoldingLeft, StopSound);

// The lever of the belt: left, middle and right, drawn by its first three children. A tap moves the lever to the
// finger, a swipe moves it one step further. When the player leaves, the lever goes back to the middle.
class KTCAirportConveyorLever : public KTInteractive {
    COMPONENT(KTCAirportConveyorLever, KTInteractive)
    Ref<KTCAirportLuggageCheck> luggageCheck;
    List<Ref<Transform>> buttonPositions;  // of the three handles

    void Start() override { SetNotch(kMiddle); }
    void OnRoomShownOrHidden(bool) override { SetNotch(kMiddle); }
    void OnPointerDown(Vector2 position) override {
        pressed = position;
        auto distance = [&](const Ref<Transform>& handle) { return Distance(position, Vector2(handle->Position())); };
        auto nearest =
            std::ranges::min_element(buttonPositions, [&](auto& a, auto& b) { return distance(a) < distance(b); });
        int chosen = int(nearest - buttonPositions.begin());
        if (!buttonPositions.empty() && chosen < kNotches) SetNotch(chosen);
    }

    void OnPointerUp(Vector2 position) override {
        float swipe = position.x - pressed.x;
        if (std::abs(swipe) > kSwipe) SetNotch(Clamp(notch + (swipe > 0 ? 1 : -1), 0, kNotches - 1));
    }

  private:
    static constexpr int kMiddle = 1, kNotches = 3;
    static constexpr float kSwipe = 0.2f;

    void SetNotch(int newNotch) {
        notch = newNotch;
        ShowOnly(FirstChildren(transform, kNotches), notch);
        if (luggageCheck) luggageCheck->RunBelt(notch - kMiddle);
    }

    int notch = kMiddle;
    Vector2 pressed;
};
DESCRIBE(KTCAirportConveyorLever, luggageCheck, buttonPositions)
    .NotSaved()
    .Ignores({"roomClickable1", "roomClickable2"});  // the arrows out of the room

// The light over the belt, which always turns. While suitcases pass below, it is green or red: the check's result for
// the latest one.
class KTCAirportRotatingLight : public KTBehaviour, public IContacts {
    COMPONENT(KTCAirportRotatingLight, KTBehaviour)
    Ref<GameObject> lightToRotate;
    float rotateTime = 1;                        // seconds for a turn
    Ref<SpriteRenderer> lightSide1, lightSide2;  // its faces
    Ref<SpriteRenderer> lightToColor;            // its glow
    Ref<Sprite> yellowImage, redImage, greenImage;
    Color yellowColor, redColor, greenColor;
    Ref<AudioClip> scannerGoodSound, scannerBadSound;
    RComponent conveyorSocket;

    void Start() override {
        if (lightToRotate) Tween::RotateBy(lightToRotate, 1, rotateTime).Ease(Ease::Linear).Loop();
    }

    void OnTriggerEnter2D(Collider2D* collider) override {
        auto suitcase = collider->Above<KTEScannedSuitcase>();
        auto thing = collider->Above<KTDraggableObject>();
        if (!suitcase || !thing || IsListed(suitcasesBelow, suitcase)) return;
        if (thing->CurrentSocketParent() != conveyorSocket.GetTarget<KTSocket>()) return;
        suitcasesBelow.push_back(suitcase);
        PlaySoundHere(suitcase->isOk ? scannerGoodSound : scannerBadSound);
        if (suitcase->isOk)
            ShowLight(greenImage, greenColor);
        else
            ShowLight(redImage, redColor);
    }

    void OnTriggerExit2D(Collider2D* collider) override {
        bool wasBelow = std::erase(suitcasesBelow, collider->Above<KTEScannedSuitcase>()) > 0;
        if (wasBelow && suitcasesBelow.empty()) ShowLight(yellowImage, yellowColor);
    }

  private:
    void ShowLight(const Ref<Sprite>& face, Color glow) {
        for (auto& side : {lightSide1, lightSide2}) ShowSprite(side, face);
        if (lightToColor) lightToColor->SetColor(glow);
    }

    List<Ref<KTEScannedSuitcase>> suitcasesBelow;
};
DESCRIBE(KTCAirportRotatingLight, lightToRotate, rotateTime, lightSide1, lightSide2, lightToColor, yellowImage,
         redImage, greenImage, yellowColor, redColor, greenColor, scannerGoodSound, scannerBadSound, conveyorSocket)
    .NotSaved();

}  // namespace
