#include "core/game/camera_manager.h"
#include "core/game/utilities.h"
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"
#include "core/objects/placement.h"
#include "core/persistence/sharing.h"
#include "engine/scene/frame.h"

// Where a draggable may come to lie: in its room, above the floor, and where a finger finds it again.

static float EdgeRadius(Collider2D* collider) {
    if (auto* edge = As<EdgeCollider2D>(collider)) return edge->EdgeRadius();
    if (auto* box = As<BoxCollider2D>(collider)) return box->EdgeRadius();
    return 0;
}

// Lifts the thing onto a surface, when it was dropped inside of that surface.
void KTDraggableObject::LiftOnto(KTPlacementCollider* surface) {
    float bottom = Physics()->SupportBottom() + 0.1f;
    float top = surface->Collider()->GetBounds().Max().y + EdgeRadius(surface->Collider());
    if (bottom < top) SetWorldPositionY(WorldPosition().y + top - bottom);
}

void KTDraggableObject::StayInRoom() {
    auto& cameras = *KTCameraManager::Instance();
    // While the room changes, the room that is still visible counts.
    auto* room = KTGeneralGameManager::Instance()->RoomAt(cameras.CameraTransform()->Position().x);
    if (!room) room = cameras.CurrentRoom();
    if (!room) return;
    float x = WorldPosition().x;
    float width = Physics()->DraggableCollider()->GetBounds().Size().x;
    if (x - width < room->leftLimit) x = room->leftLimit + width;
    if (x + width > room->rightLimit) x = room->rightLimit - width;
    SetWorldPositionX(x);
}

// Lifts a thing that is below the floor onto the floor.
void KTDraggableObject::LiftToFloor(bool aboveItsEdge) {
    auto support = Physics()->SupportCollider();
    ScopedBool solidOnly(Physics2D::queriesHitTriggers, false);
    Vector2 feet{WorldPosition().x, Physics()->SupportBottom()};
    auto floor = Physics2D::Raycast(feet, {0, 1}, Physics2D::kFar, LayerMask::Of("L_FLOOR"));
    if (!floor) return;
    float edge = aboveItsEdge ? 2 * EdgeRadius(floor.collider) : 0;
    SetWorldPositionY(floor.point.y - support->Offset().y + support->GetBounds().Size().y + 0.01f + edge);
}

// Keeps a falling thing between the sides of its room, so that all of it stays visible.
void KTDraggableObject::BounceOffSides() {
    constexpr float kBeside = 3;  // world units; a thing so far outside still belongs to the room
    auto& town = KTGeneralGameManager::Instance();
    RoomInformations* room = nullptr;
    for (float x : {0.f, kBeside, -kBeside})
        if (!room) room = town->RoomAt(WorldPosition().x + x);
    Bounds bounds = Physics()->DraggableCollider()->GetBounds();
    if (!room || bounds.Size().x > room->rightLimit - room->leftLimit) return;
    float wayBack = std::max(room->leftLimit - bounds.Min().x, 0.f) - std::max(bounds.Max().x - room->rightLimit, 0.f);
    if (wayBack == 0) return;
    constexpr float kBounce = 0.5f;
    SetWorldPositionX(WorldPosition().x + wayBack);
    Vector2 velocity = Physics()->Velocity();
    if (velocity.x * wayBack < 0) Physics()->SetVelocity({-kBounce * velocity.x, velocity.y});
}

// The clickable in front of the thing, when it hides the thing from fingers and can't be moved away. Otherwise null.
KTClickableObject* KTDraggableObject::Cover() {
    if (!Physics()->DraggableCollider()->Enabled() || !Enabled()) return nullptr;
    const Rectangle seen = Pictures();      // not the pointer collider: that of a crayon is larger than the crayon
    constexpr int kSteps = 3, kEnough = 3;  // places in each direction; how many must be free
    int free = kSteps * kSteps;
    KTClickableObject* cover = nullptr;
    for (int i = 0; i < kSteps * kSteps; ++i) {
        Vector2 part(float(i % kSteps + 1) / (kSteps + 1) - 0.5f, float(i / kSteps + 1) / (kSteps + 1) - 0.5f);
        const Vector2 place = seen.Center() + part * Vector2(seen.width, seen.height);
        auto* input = KTCameraManager::Instance()->GetObjectAtPosition(place);
        Ref<KTClickableObject> clickable = As<KTClickableObject>(input);
        auto* other = As<KTDraggableObject>(input);
        if (other && other != this) {  // it can be moved away, but not the basket that holds it
            clickable = other->Above<KTClickableObject>();
            if (clickable && !(clickable->EventCollider() && clickable->EventCollider()->Contains(place))) continue;
        }
        bool isItsOwn = clickable && clickable->transform->IsBelow(transform);  // the slices of a cake
        if (clickable && !isItsOwn) {
            cover = clickable;
            --free;
        }
    }
    return free < kEnough ? cover : nullptr;
}

// A thing behind a car or below an arrow would be lost, so it moves forward, or else aside. It also moves when it is
// hidden by other things, or has fallen onto things and hides them.
void KTDraggableObject::ComeIntoReach(KTPlacementCollider* ground) {
    const Vector2 from = WorldPosition();
    if (const Vector2 beside = PlaceBeside(*ground); beside != from) {
        if (beside.y != from.y) {  // to the floor; it leaves the board now, because the board may vanish meanwhile
            SetWorldPosition(beside);
            if (auto floor = Physics()->PlacementHit()) KTUtilities::SetParent(this, floor);
        }
        Physics()->SetKinematic(true);
        resetOffsetCorutine.Stop();
        resetOffsetCorutine = StartRoutine(Glide(from, beside, true));
        return;
    }
    if (!ground->IsFloor()) return;
    constexpr float kGap = 0.1f, kFront = 0.1f;  // kFront: height of the floor's front edge
    auto* cover = Cover();
    if (!cover) return;
    for (int most = 4; cover && most > 0; --most, cover = Cover()) {
        Ref<::SortingGroup> standing = cover->SortingGroup();  // of the cover, or of the whole to which it belongs
        for (auto* whole : cover->gameObject->AllAbove<::SortingGroup>(Inactive::Skip)) standing = whole;
        float bottom = Physics()->SupportBottom();
        float before = standing->transform->Position().y - kGap;
        if (before >= kFront && before < bottom - 0.01f) {
            SetWorldPositionY(WorldPosition().y + before - bottom);
        } else {
            auto region = cover->EventCollider();
            if (!region) break;
            Bounds taken = region->GetBounds();
            Bounds mine = Physics()->DraggableCollider()->GetBounds();
            auto* room = KTGeneralGameManager::Instance()->RoomAt(from.x);
            bool toRight = room && taken.center.x < (room->leftLimit + room->rightLimit) / 2;
            float way = toRight ? taken.Max().x + kGap - mine.Min().x : taken.Min().x - kGap - mine.Max().x;
            SetWorldPositionX(WorldPosition().x + way);
        }
        SetSortingOrder(KTUtilities::GetOrderByY(Physics()->SupportBottom()));
    }
    auto& town = KTGeneralGameManager::Instance();
    bool isBetter = !cover && town->RoomAt(WorldPosition().x) == town->RoomAt(from.x);  // a wide cover may push it out
    if (!isBetter) {
        SetWorldPosition(from);
        ground->UpdateOrdering();
        return;
    }
    if (KTSharing::Instance()->BeforeSave()) {  // there is no time to glide
        BeginDrop();
        return;
    }
    Physics()->SetKinematic(true);
    resetOffsetCorutine.Stop();
    resetOffsetCorutine = StartRoutine(Glide(from, WorldPosition(), true));
}
