#include "behaviours/characters/hands.h"

#include "behaviours/characters/character.h"
#include "core/game/utilities.h"
#include "core/objects/hovering.h"

namespace {

// Marks a closed hand, and lists its users: the objects that need it closed.
class ClosedHand : public KTBehaviour {
    COMPONENT(ClosedHand, KTBehaviour)
    List<Ref<Object>> users;
};
DESCRIBE(ClosedHand).NotSaved().NotInContent("code makes it");

// Lets a hand take a thing that a finger drags to its palm, or in front of the body. The hand refuses a thing that is
// nearer to the other hand, to the mouth or to another socket that fits.
class LeavesToBody : public KTBehaviour {
    COMPONENT(LeavesToBody, KTBehaviour)
    void Awake() override { Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::IsMeantForOthers); }

  private:
    static constexpr float kBroad = 1.4f;  // players put broader things down in front of people

    // True when the finger holds the thing in front of the body, not only near a hand.
    bool IsGivenTo(KTECharacterController& person, KTDraggableObject* held, Vector2 finger) const {
        float width = held->Physics()->DraggableCollider()->GetBounds().Size().x;
        float knees = (WorldPosition().y + person.WorldPosition().y) / 2;
        auto outline = person.DraggableObject()->Physics()->DraggableCollider();
        return width < kBroad && finger.y > knees && outline->Contains(finger);
    }

    bool IsAtPalm(KTDraggableObject* held) {
        constexpr float kPalm = 0.35f;
        auto physics = held->Physics();
        bool hasBox = physics->sweepType == KTPhysics::SweepType::UseCustom;
        Bounds whole = physics->DraggableCollider()->GetBounds();
        Vector2 middle = hasBox ? held->WorldPosition() + physics->boxOffset : Vector2(whole.center);
        Vector2 half = hasBox ? physics->boxSize / 2 : Vector2(whole.extents);
        Vector2 away = middle - WorldPosition();
        return std::abs(away.x) < half.x + kPalm && std::abs(away.y) < half.y + kPalm;
    }

    bool IsOtherHandBetter(const KTECharacterController& person, KTDraggableObject* held) const {
        float x = held->WorldPosition().x;
        bool isFull = Get<KTSocket>()->Count() > 0;
        auto isNearer = [&](const KTSocket* hand) {
            return std::abs(hand->WorldPosition().x - x) < std::abs(WorldPosition().x - x) - 0.01f;
        };
        for (auto& hand : person.Hands()) {
            bool isFree = !hand->Count() && hand->Collider()->Enabled();
            if (isFree && (isFull || isNearer(hand))) return true;
        }
        return false;
    }

    // True when the mouth, or a socket for clothes, is nearer to the thing than this hand.
    bool IsOtherPlaceBetter(const KTECharacterController& person, KTDraggableObject* held, Vector2 finger) const {
        auto& body = person.socketData;
        Vector2 middle = held->Physics()->DraggableCollider()->GetBounds().center;
        float distanceToHand = Distance(middle, WorldPosition());
        for (auto* region : held->Physics()->GetSensitivesUnderMe(finger)) {
            if (region == body.leftHand || region == body.rightHand) continue;
            auto* socket = As<KTSocket>(region);
            auto* mouth = As<KTHovering>(region);
            bool fits = (socket && held->ContainsSocketTag(socket->socketTag)) ||
                        (mouth && held->ContainsHoverTag(mouth->hoverTag));
            if (!fits || region->Above<KTECharacterController>() != &person) continue;
            auto area = region->Get<Collider2D>();
            bool isOnFace = region == body.mouth || region == body.mask || region == body.glasses;
            if (isOnFace && area->Contains(finger)) return true;
            if (Distance(middle, area->GetBounds().center) < distanceToHand) return true;
        }
        return false;
    }

    bool IsMeantForOthers(KTDraggableObject* held, Vector2 finger) {
        auto person = Above<KTECharacterController>();
        if (!person) return false;
        if (!IsAtPalm(held) && !IsGivenTo(*person, held, finger)) return true;
        return IsOtherHandBetter(*person, held) || IsOtherPlaceBetter(*person, held, finger);
    }
};
DESCRIBE(LeavesToBody).NotSaved().NotInContent("code makes it");

// When a finger takes a thing out of a hand and lets it go at the same place, the hand takes it back. Large toys need
// this: the hand holds them far beside the face, so they aren't at the palm.
class TakesBack : public KTBehaviour {
    COMPONENT(TakesBack, KTBehaviour)
    void Awake() override { Listen(Get<KTSocket>()->OnRemovedObject, &Self::HandleTaken); }

  private:
    void HandleTaken(KTDraggableObject* thing) {
        if (takenThing) Unlisten(takenThing->OnPointerUp, &Self::HandleLetGo);
        takenThing = thing->IsMoving() ? thing : nullptr;
        if (!takenThing) return;
        placeInHand = takenThing->WorldPosition() - WorldPosition();
        Listen(takenThing->OnPointerUp, &Self::HandleLetGo);
    }

    void HandleLetGo() {
        constexpr float kNear = 0.3f;
        auto thing = std::exchange(takenThing, nullptr);
        Unlisten(thing->OnPointerUp, &Self::HandleLetGo);
        auto hand = Get<KTSocket>();
        bool isBack = Distance(thing->WorldPosition(), WorldPosition() + placeInHand) < kNear;
        bool isFree = !thing->HaveASocketParent() && !thing->socketIgnoreInterogations.Invoke(hand);  // not in hair
        if (isBack && isFree && hand->Count() == 0 && hand->Collider()->Enabled()) hand->Receive(thing.get());
    }

    Ref<KTDraggableObject> takenThing;  // that a finger has taken out of this hand, and still holds
    Vector2 placeInHand;                // of takenThing, before the finger took it
};
DESCRIBE(TakesBack).NotSaved().NotInContent("code makes it");

}  // namespace

void SetHandOpen(const Ref<KTSocket>& hand, bool isOpen, Object* user) {
    if (!hand) return;
    Ref<ClosedHand> closed = hand->Get<ClosedHand>();
    if (!isOpen) {
        if (!closed) closed = hand->gameObject->Add<ClosedHand>();
        std::erase(closed->users, user);
        closed->users.push_back(user);
        hand->DiscardAll();
    } else if (closed) {
        std::erase(closed->users, user);
        std::erase(closed->users, nullptr);
        if (!closed->users.empty()) return;
        DestroyNow(closed);
    }
    if (isOpen) hand->SetEnabled(true);  // content may have it switched off until now
    hand->Collider()->SetEnabled(isOpen);
}

// The bounds of the thing's pictures as the hand will turn them, because a finger holds some things at another angle.
static Rectangle BoundsInHand(KTDraggableObject* held, KTSprites* pictures) {
    auto* tag = held->CurrentSocketTag();
    float rotation = held->LocalRotation();
    float ofPictures = pictures->LocalRotation();
    held->SetLocalRotation(tag ? tag->rotate : rotation);
    pictures->SetLocalRotation(held->defaultRotation);
    Rectangle bounds = KTUtilities::CalculateBoundsFromRenderers(pictures->gameObject);
    held->SetLocalRotation(rotation);
    pictures->SetLocalRotation(ofPictures);
    return bounds;
}

// Where the hand holds the thing that it has just taken. position: what the thing's tag asks for.
static Vector2 PlaceInHand(const KTSocket& neck, const KTSocket& hand, Vector2 position) {
    constexpr float kOnAString = 1, kUsualGrip = -0.3f, kTallestToy = 1.5f, kHalfFace = 0.35f, kChin = 0.1f;
    if (position.y >= kOnAString) return position;  // above the face
    auto& held = hand.DraggablesList().back();
    auto pictures = held->Sprites();
    if (!pictures) return position;
    Rectangle bounds = BoundsInHand(held, pictures);
    bool hasGrip = bounds.height > kTallestToy && position.y != kUsualGrip;

    Vector2 palm = hand.LocalPosition();
    Vector2 pivot = held->WorldPosition();
    float top = bounds.yMax() - pivot.y;
    float belowFace = neck.LocalPosition().y - palm.y - top;
    float onFloor = -palm.y;
    if (!hasGrip) position.y = std::min(position.y, std::max(belowFace, onFloor));
    if (position.y < belowFace + kChin) return position;

    constexpr float kFarthestFromGrip = 0.2f;
    float side = palm.x < 0 ? -1 : 1;
    float inwards = bounds.width / 2 - side * (bounds.x - pivot.x);
    float aside = kHalfFace + inwards - std::abs(palm.x);
    if (hasGrip) aside = std::min(aside, kFarthestFromGrip);
    position.x = side * std::max(side * position.x, aside);
    return position;
}

void KeepFaceFree(const Ref<KTSocket>& neck, const Ref<KTSocket>& hand) {
    if (!neck || !hand) return;
    if (!hand->Get<LeavesToBody>()) hand->gameObject->Add<LeavesToBody>();
    if (!hand->Get<TakesBack>()) hand->gameObject->Add<TakesBack>();
    hand->OvverideDraggableLocalPosition = [neck, hand](Vector2 position) {
        return PlaceInHand(*neck, *hand, position);
    };
}

bool GiveToFreeHand(const KTECharacterController& person, KTDraggableObject* thing) {
    bool isShown = thing->gameObject->ActiveInHierarchy() && thing->Sprites()->Active();  // not eaten up
    if (!isShown || !thing->Physics()->Simulated() || thing->HaveASocketParent()) return false;
    KTSocket* nearest = nullptr;
    auto distance = [&](KTSocket* hand) { return Distance(hand->WorldPosition(), thing->WorldPosition()); };
    for (auto& hand : person.Hands()) {
        if (!hand->gameObject->ActiveInHierarchy() || !hand->Collider()->Enabled() || hand->Count()) continue;
        auto* tag = thing->ContainsSocketTag(hand->socketTag);
        if (!tag || tag->onlyDetectHover || thing->socketIgnoreInterogations.Invoke(hand)) continue;
        if (!nearest || distance(hand.get()) < distance(nearest)) nearest = hand.get();
    }
    return nearest && nearest->Receive(thing);
}
