#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/physics/rigidbody.h"

// Where the firefighters keep fit.
namespace {

// A punching bag. It swings away from the side where a finger hits it, and shows a dent there for a moment.
class KTCFireStationPunchingBag : public KTInteractive {
    COMPONENT(KTCFireStationPunchingBag, KTInteractive)
    Ref<SpriteRenderer> dent;
    Ref<AudioClip> sound;

    void Start() override {
        if (dent) SetPictureShown(dent->gameObject, false);
    }

    void OnPointerDown(Vector2 position) override {
        bool isFromLeft = position.x < WorldPosition().x;
        Get<Rigidbody2D>()->AddForce({Random::Range(0.05f, 1) * (isFromLeft ? 1 : -1), 0}, ForceMode2D::Impulse);
        PlaySoundHere(sound);
        if (!dent) return;
        SetPictureShown(dent->gameObject, true);
        dent->transform->SetPosition(position);
        dent->SetAlpha(1);
        StopAllRoutines();
        StartRoutine(Fade());
    }

  private:
    Routine Fade() {
        co_await Seconds(1);
        constexpr float kFaint = 0.5f;  // the dent turns faint at once, and then disappears slowly
        co_await Over(1, [this](float part) { dent->SetAlpha(kFaint * (1 - part)); });
        SetPictureShown(dent->gameObject, false);
    }
};
DESCRIBE(KTCFireStationPunchingBag, dent, sound).NotSaved();

// A weight of the gym. It lies on the floor, and stands upright in a hand.
class KTCFireStationRotateBarbellWeight : public KTInteractive {
    COMPONENT(KTCFireStationRotateBarbellWeight, KTInteractive)
    float angleOnGround = 0, adjustHeight = 0;  // degrees and height of toAdjust while the weight lies
    float adjustSide = 0;                       // its x then, for pictures that turn around their lower end
    Ref<Transform> toAdjust;                    // holds the pictures
    Ref<BoxCollider2D> onFloor;                 // the collider's shape while the weight lies

    void Start() override {
        auto box = Get<BoxCollider2D>();
        bxcdSize = box->Size();
        bxcdOffset = box->Offset();
        if (!onFloor) onFloor = box;  // the same shape on the floor
    }

    void WhenLoaded() override {
        if (IsFree()) LieOnFloor();
    }
    void BeforeSave() override {  // the weight is saved upright, because Start reads the upright shape
        if (IsFree()) StandUpright();
    }
    void OnPointerDown(Vector2) override { StandUpright(); }

    void OnGroundDroped(const Collision2D&) override { LieOnFloor(); }
    void OnGroundPlaced(Collider2D*) override { LieOnFloor(); }

  private:
    bool IsFree() { return Draggable()->DoNotHaveASocketParent(); }
    void StandUpright() { SetPose(0, {}, bxcdSize, bxcdOffset); }
    void LieOnFloor() { SetPose(angleOnGround, {adjustSide, adjustHeight}, onFloor->Size(), onFloor->Offset()); }

    void SetPose(float angle, Vector2 place, Vector2 size, Vector2 offset) {
        if (toAdjust) {
            toAdjust->SetEuler({0, 0, angle});
            toAdjust->SetLocalPosition(place);
        }
        auto box = Get<BoxCollider2D>();
        box->SetSize(size);
        box->SetOffset(offset);
    }

    Vector2 bxcdSize, bxcdOffset;  // the collider's shape while the weight is upright
};
DESCRIBE(KTCFireStationRotateBarbellWeight, angleOnGround, adjustHeight, adjustSide, toAdjust, onFloor).NotSaved();

// A weighing machine. Its needle shows a random weight every time.
class KTCFireStationWeightMachine : public KTResponse {
    COMPONENT(KTCFireStationWeightMachine, KTResponse)
    RGameObject machineArrow;
    float randomAngle = 0;  // degrees of the needle at the last weighing

    void WhenLoaded() override { PointArrow(Socket()->Count() ? randomAngle : 0); }
    void OnBroughtObject(KTDraggableObject*) override {
        constexpr float kLightest = 13.3f, kHeaviest = 217;
        randomAngle = Random::Range(kLightest, kHeaviest);
        Tween::Value(this, 0, randomAngle, 1, [this](float angle) { PointArrow(angle); }).Ease(Ease::Linear);
    }

    void OnRemovedObject(KTDraggableObject*) override {
        Tween::Stop(this, TweenKind::Value);
        PointArrow(0);
    }

  private:
    void PointArrow(float angle) {
        if (machineArrow.IsAssigned()) machineArrow.Target()->transform->SetLocalEuler({0, 0, -angle});
    }
};
DESCRIBE(KTCFireStationWeightMachine, machineArrow, randomAngle);

// A bar that a finger moves up and down between fixed heights.
class KTCFireStationGymBarMoving : public KTInteractive {
    COMPONENT(KTCFireStationGymBarMoving, KTInteractive)
    List<Ref<Transform>> barPositions;  // the heights, the highest first; one of them is the bar's parent
    Ref<SpriteRenderer> leftLock, rightLock;
    Ref<AudioClip> sound;

    void OnPointerDown(Vector2 position) override {
        tapMousePositionY = position.y;
        for (auto& lock : {leftLock, rightLock})
            if (lock) lock->SetSortingOrder(25);
    }

    void OnPointerDrag(Vector2 position) override {
        constexpr float kUnitsPerStep = 0.6f;  // of the finger
        float down = tapMousePositionY - position.y;
        if (std::abs(down) <= kUnitsPerStep) return;
        int height = IndexOf(barPositions, transform->Parent(), -1);
        int newHeight = down > 0 ? height + 1 : height - 1;
        if (height < 0 || newHeight < 0 || newHeight >= int(barPositions.size())) return;
        PlaySoundHere(sound);
        transform->SetParent(barPositions[newHeight]);
        SetLocalPosition({});
        tapMousePositionY = position.y;
    }

  private:
    float tapMousePositionY = 0;
};
DESCRIBE(KTCFireStationGymBarMoving, barPositions, leftLock, rightLock, sound);

// Two weight plates, one on top of the other. The upper one must be taken first.
class KTCFireStationGymWeight : public KTBehaviour {
    COMPONENT(KTCFireStationGymWeight, KTBehaviour)
    Ref<KTSocket> socket1, socket2;        // for the lower plate, for the upper plate
    Ref<SpriteRenderer> sprite1, sprite2;  // shown while a plate lies in this socket

    void Start() override {
        for (auto& socket : {socket1, socket2}) {
            if (!socket) continue;
            Listen(socket->OnReceivedObject, &Self::SetSockets);
            Listen(socket->OnRemovedObject, &Self::SetSockets);
            Listen(socket->OnGrownBack, &Self::HandleGrownBack);
            socket->SetCollider(true);
        }
    }

    void WhenLoaded() override { SetSockets(); }

  private:
    static Ref<KTDraggableObject> PlateIn(const Ref<KTSocket>& socket) {
        return socket ? socket->FirstPresent() : nullptr;
    }

    // If a plate grows back in the upper socket while the lower one is empty, it moves down.
    void HandleGrownBack() {
        auto upper = PlateIn(socket2);
        if (upper && socket1 && !socket1->Count() && socket2->ForceRemove(upper)) socket1->Receive(upper);
        SetSockets();
    }

    void SetSockets() {
        auto lower = PlateIn(socket1), upper = PlateIn(socket2);
        if (sprite1) SetPictureShown(sprite1, bool(lower));
        if (sprite2) SetPictureShown(sprite2, bool(upper));
        covered.Open();
        if (lower) {
            lower->Physics()->DraggableCollider()->SetEnabled(true);  // content may have it off below the upper one
            covered.Close(socket1->Collider());
        }
        if (lower && upper) covered.CloseAll(lower);
        if (socket1 && !lower) covered.Close(socket2.get());
    }

    TouchLock covered;
};
DESCRIBE(KTCFireStationGymWeight, socket1, socket2, sprite1, sprite2);

// A barbell that takes weight plates, the large ones first and the small ones last. The plate's name tells its size.
class KTCFireStationBarWeights : public KTResponse {
    COMPONENT(KTCFireStationBarWeights, KTResponse)
    bool hasAcceptedSmall = false, hasAcceptedMedium = false, hasAcceptedLarge = false;
    // Pictures of the plates on the bar, at both of its ends.
    Ref<SpriteRenderer> leftSmallLeft, leftSmallRight, leftMediumLeft, leftMediumRight, leftLargeLeft, leftLargeRight;

    bool Refuses(KTDraggableObject* plate) override {
        return (IsLarge(plate) && (hasAcceptedSmall || hasAcceptedMedium)) || (IsMedium(plate) && hasAcceptedSmall);
    }

    void WhenLoaded() override { ShowAllPlates(); }
    void OnReceivedObject(KTDraggableObject* plate) override { SetOnBar(plate, true); }
    void OnRemovedObject(KTDraggableObject* plate) override {
        plate->SetPointerOffset({0, plate->PointerOffset().y});  // moves the plate's middle to the finger
        SetOnBar(plate, false);
    }

  private:
    static bool IsSmall(const KTDraggableObject* plate) { return NameContains(plate, "small"); }
    static bool IsMedium(const KTDraggableObject* plate) { return NameContains(plate, "medium"); }
    static bool IsLarge(const KTDraggableObject* plate) { return NameContains(plate, "large"); }

    void SetOnBar(KTDraggableObject* plate, bool on) {
        for (auto* picture : plate->gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) picture->SetEnabled(!on);
        auto shape = plate->Get<BoxCollider2D>(), bar = Get<BoxCollider2D>();
        if (!on)
            plate->Physics()->UpdateDragCollider();
        else if (shape && bar)
            shape->SetSize({bar->Size().x, shape->Size().y});  // a finger takes it by either end
        if (IsSmall(plate)) hasAcceptedSmall = on;
        if (IsMedium(plate)) hasAcceptedMedium = on;
        if (IsLarge(plate)) hasAcceptedLarge = on;
        ShowAllPlates();
    }

    void ShowAllPlates() {
        ShowPlates(hasAcceptedSmall, leftSmallLeft, leftSmallRight);
        ShowPlates(hasAcceptedMedium, leftMediumLeft, leftMediumRight);
        ShowPlates(hasAcceptedLarge, leftLargeLeft, leftLargeRight);
    }

    static void ShowPlates(bool on, const Ref<SpriteRenderer>& left, const Ref<SpriteRenderer>& right) {
        if (left) SetPictureShown(left, on);
        if (right) SetPictureShown(right, on);
    }
};
DESCRIBE(KTCFireStationBarWeights, hasAcceptedSmall, hasAcceptedMedium, hasAcceptedLarge, leftSmallLeft, leftSmallRight,
         leftMediumLeft, leftMediumRight, leftLargeLeft, leftLargeRight);

}  // namespace
