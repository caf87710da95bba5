/*
 * Packs things that land in the bag's socket and restores them when they leave. Packing::IsRefused
 * filters them first; then HandleRecieve either starts YRecieve, which moves, shrinks, perhaps
 * turns and sinks the thing, or YFull, which puts it out again. FitOf chooses angle and scale from
 * the size of the pictures, unless the thing's own rules replace them. The running routines are
 * kept in onTheWay, so that HandleRemove can stop one before it resets the thing.
 */
#include "behaviours/containers/bag.h"

#include <ranges>

#include "behaviours/characters/character.h"
#include "behaviours/containers/gift_box.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/containers/suitcase.h"
#include "behaviours/things/data_holder.h"
#include "core/game/utilities.h"
#include "core/objects/visible_place.h"

DESCRIBE(KTEBag, socketOffset, fullSound, recieveSound, itemNum, width, height, speed);

bool Packing::IsRefused(const KTDraggableObject* thing) {
    // The words are searched for anywhere in the tag. A stackable thing with nothing in its stack
    // is still accepted.
    auto& tag = thing->gameObject->tag;
    auto pile = thing->Get<KTEStackable>();
    return tag.find("BigCake") != tag.npos || tag.find("bag") != tag.npos || (pile && !pile->stack.empty()) ||
           thing->Within<Figure>() || thing->Within<KTEBag>() || thing->Within<KTEScannedSuitcase>() ||
           thing->Within<KTEMallGiftBox>();
}

void Packing::SetComponents(KTDraggableObject* thing, bool enabled) {
    for (auto* body : thing->gameObject->AllWithin<Rigidbody2D>(Inactive::Include)) {
        if (body->gameObject == thing->gameObject) continue;
        body->SetSimulated(enabled);
        // Kinematic in both directions: the parts are moved by the thing, so they mustn't start to
        // fall when their physics come back.
        body->SetKinematic(true);
    }
}

void Packing::PutInFront(KTDraggableObject* thing, const KTBehaviour* container, int number) {
    constexpr float kFloorFrontY = 0.1f;
    // Numbers 0, 1 and 2 give -0.8, 0 and 0.8 beside the container; 3 begins at the left again.
    Vector2 position = container->WorldPosition() + Vector2(float(number % 3 - 1) * 0.8f, -0.25f);
    thing->SetWorldPosition({position.x, std::max(position.y, kFloorFrontY)});
}

void KTEBag::Awake() { Socket()->draggableIgnoreInterogations.Add(this, &Self::Refuses); }
bool KTEBag::Refuses(KTDraggableObject* thing) { return Packing::IsRefused(thing); }

void KTEBag::Start() {
    auto socket = Socket();
    bag = Get<KTDraggableObject>();
    if (bag) Listen(bag->OnDestroyEvent, &Self::HandleDestroy);
    // YFull moves the socket down and up, so its height may have been saved halfway, too.
    socket->SetLocalPosition({});
    socket->Collider()->SetEnabled(true);     // it may have been saved during YFull
    auto box = socket->Get<BoxCollider2D>();  // its bounds are larger while the bag hangs askew in a hand
    Vector2 inside = box ? box->Size() : Vector2(socket->Collider()->GetBounds().Size());
    if (width <= 0) width = inside.x;
    if (height <= 0) height = inside.y;
    Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    Listen(socket->OnRemovedObject, &Self::HandleRemove);
    After(0.3f, &Self::PackSavedThings);
}

void KTEBag::PackSavedThings() {
    // The last one first: so the first of equal toys lies in the middle again, and the others beside it.
    for (auto& thing : std::views::reverse(Socket()->DraggablesList())) HandleRecieve(nullptr, thing);
}

void KTEBag::HandleRecieve(Object* sender, KTDraggableObject* thing) {
    // The new thing is already counted: with itemNum 3, the fourth makes 4 > 3 and has to leave.
    // PackSavedThings passes no sender, so saved things skip this check and stay.
    if (sender && Socket()->Count() > itemNum) {
        StartRoutine(YFull(thing));
        return;
    }
    StopPacking(thing);
    onTheWay.emplace_back(thing, StartRoutine(YRecieve(thing)));
}

void KTEBag::StopPacking(KTDraggableObject* thing) {
    std::erase_if(onTheWay, [&](auto& coming) {
        // Entries whose thing no longer exists are cleared out along with the wanted one.
        if (coming.first != thing && coming.first) return false;
        coming.second.Stop();
        return true;
    });
}

// The bag is full: its opening dips for a moment, and the new thing lies in front of the bag.
Routine KTEBag::YFull(Ref<KTDraggableObject> thing) {
    auto socket = Socket();
    socket->Collider()->SetEnabled(false);
    co_await FrameEnd();
    if (thing) {
        socket->Remove(thing);
        // Counted after the removal: a bag that keeps 5 things gives 5 % 3 - 1 = 1, a place on the
        // right.
        Packing::PutInFront(thing, this, socket->Count());
        thing->BeginDrop();
    }
    PlaySoundHere(fullSound);
    // The sine runs from 0 to 1 and back, so the opening is lowest, at -0.2, halfway through.
    co_await Over(1 / 3.f, [=](float part) { socket->SetLocalPositionY(-0.2f * std::sin(part * kPi)); });
    socket->SetLocalPositionY(0);
    socket->Collider()->SetEnabled(true);
}

namespace {
// The thing's own rules for packing; null if it has none.
//     floats: the angle in degrees, then the scale as a decimal: 90.05 means 90 degrees and half the size
//     boolsArray: the two arguments of UpdateDragCollider
Ref<KTEDataHolder> PackingRules(const KTDraggableObject* thing) {
    auto data = thing->Get<KTEDataHolder>();
    return data && data->bools ? data : nullptr;
}

void RefitCollider(KTDraggableObject* thing) {
    auto rules = PackingRules(thing);
    size_t count = rules ? rules->boolsArray.size() : 0;
    // A missing first value counts as true, a missing second one as false.
    thing->Physics()->UpdateDragCollider(count < 1 || rules->boolsArray[0], count > 1 && rules->boolsArray[1]);
}

Rectangle PicturesOf(const KTDraggableObject* thing) {
    return KTUtilities::CalculateBoundsFromRenderers(thing->gameObject, KTUtilities::Pictures::All);
}

void Straighten(KTDraggableObject* thing) {
    thing->Sprites()->SetScale({1, 1});
    thing->Sprites()->SetLocalRotation(0);
    thing->SetScale({1, 1});
    thing->SetLocalRotation(0);
}

// A thing that would hide an equal one lies beside it, but inside of the bag.
void StepBesideOthers(KTDraggableObject& thing, const Bounds& bag) {
    Rectangle pictures = PicturesOf(&thing);
    float x = thing.WorldPosition().x, scale = thing.Scale().x;
    // The limits are for the thing's position, not for its edges. If its pictures begin 1 to the
    // left of it and the scale is 0.5, it must stay 0.5 away from the bag's left side.
    float leftmost = bag.Min().x + (x - pictures.xMin()) * scale;
    float rightmost = bag.Max().x + (x - pictures.xMax()) * scale;
    thing.SetWorldPosition(FindPlaceOutsideOthers(thing, leftmost, rightmost));
}

// How a thing is packed: its angle in degrees, and its scale.
struct Fit {
    float angle = 0, scale = 1;
};

// Long things are turned by 90 degrees, and so are flat things that are lower than `flatHeight`.
Fit FitInto(Vector2 bag, Vector2 thing, float flatHeight) {
    constexpr float kTurned = 90;
    // Things without pictures would otherwise lead to a division by zero.
    float width = std::max(thing.x, 0.01f);
    float height = std::max(thing.y, 0.01f);
    float scaleForWidth = bag.x / width;
    float scaleForHeight = bag.y / height;
    if (height > bag.y && width <= bag.x) return {0, scaleForHeight};
    if (width > bag.x && height < bag.y) {
        bool isVeryWide = width > height && width > 2.6f * bag.x;
        if (!isVeryWide) return {0, scaleForWidth};
        // After the turn, the width has to fit the bag's height. In a bag of 2 x 3, a thing of 6 x
        // 1 is wider than 5.2, so it is turned and gets 3 / 6 = 0.5; unturned it would get 2 / 6.
        // The other scale can be above 1, and FitOf cuts it down.
        return {kTurned, width > bag.y ? bag.y / width : bag.x / height};
    }
    if (width >= bag.x && height >= bag.y) {
        if (scaleForHeight >= scaleForWidth) return {0, scaleForWidth};
        // Here the height is the tighter side, and lying down can save size. In a bag of 3 x 2, a
        // thing of 3 x 6 is turned and gets 3 / 6 = 0.5 instead of 2 / 6.
        bool isVeryHigh = height > 1.5f * width;
        return isVeryHigh ? Fit{kTurned, bag.x / height} : Fit{0, scaleForHeight};
    }
    // What gets here fits as it is and keeps its size. YRecieve passes socketOffset as flatHeight:
    // with 0.3, a thing of 1 x 0.2 is stood on end.
    bool isFlat = width > height && height < flatHeight;
    return {isFlat ? kTurned : 0, 1};
}

Fit FitOf(const KTDraggableObject* thing, Vector2 bag, float flatHeight) {
    Rectangle pictures = PicturesOf(thing);
    Fit fit = FitInto(bag, {pictures.width, pictures.height}, flatHeight);
    fit.scale = std::min(fit.scale, 1.f);
    if (auto rules = PackingRules(thing)) {
        float number = std::abs(rules->floats);
        float angle = std::floor(number);
        float decimals = number - angle;
        // A negative number always means 90 degrees, and its decimals still count: -0.03 gives 90
        // degrees and scale 0.3. A plain 45 gives 45 degrees and leaves the computed scale.
        fit.angle = rules->floats < 0 ? 90 : angle;
        if (decimals >= 0.01f) fit.scale = decimals * 10;
    }
    return fit;
}

// Turns a thing one unit higher, where it has room.
Routine TurnAbove(Ref<KTDraggableObject> thing, float angle, float seconds) {
    Vector2 low = thing->LocalPosition();
    co_await Over(seconds, [=](float part) {
        if (!thing) return;
        thing->Sprites()->SetLocalRotation(angle * part);
        // The rise ends at half time, while the turn goes on to the end.
        thing->SetLocalPosition(low + Vector2(0, std::min(2 * part, 1.f)));
    });
}
}  // namespace

// The thing moves above the opening, shrinks until it fits, and sinks into the bag.
Routine KTEBag::YRecieve(Ref<KTDraggableObject> thing) {
    co_await Seconds(0.1f);
    // The thing can be destroyed or taken out during a pause, so it is checked again after the
    // waits below, too.
    if (!thing || !Socket()->Contains(thing)) co_return;
    Straighten(thing);
    if (auto pile = thing->Get<KTEStackable>()) pile->SetEnabled(false);
    // The bag must not vanish with a thing on its way; SetDestroyable decides anew at the end.
    if (bag) bag->canBeDestroyed = false;
    Packing::SetComponents(thing, false);
    PlaySoundHere(recieveSound);

    Vector2 from = thing->LocalPosition(), above(0, 0.5f);
    // At speed 7.7 a step takes about 0.13 seconds: with the first pause, the way lasts about 0.49
    // seconds, or 0.62 with a turn.
    co_await Over(1 / speed, [=](float part) {
        if (thing) thing->SetLocalPosition(Lerp(from, above, part));
    });
    if (!thing) co_return;
    Fit fit = FitOf(thing, {width, height}, socketOffset);
    co_await Over(1 / speed, [=](float part) {
        if (thing) thing->SetScale(Lerp(Vector2(1, 1), {fit.scale, fit.scale}, part));
    });
    if (thing && fit.angle != 0) co_await TurnAbove(thing, fit.angle, 1 / speed);
    if (!thing) co_return;
    // Measured after the turn, because turning moves the middle of the pictures. That middle, not
    // the thing's own position, comes to lie at socketOffset: with a middle 0.4 higher, scale 0.5
    // and socketOffset 0.1, the thing goes to 0.1 - 0.2 = -0.1.
    Vector2 middle = PicturesOf(thing).Center() - thing->WorldPosition();
    Vector2 start = thing->LocalPosition();
    Vector2 position = Vector2(start.x, socketOffset) - middle * fit.scale;
    co_await Over(1 / speed, [=](float part) {
        if (thing) thing->SetLocalPosition(Lerp(start, position, part));
    });
    if (!thing) co_return;
    RefitCollider(thing);
    StepBesideOthers(*thing, Socket()->Collider()->GetBounds());
    SetDestroyable();
}

void KTEBag::SetDestroyable() {
    if (!bag) return;
    bag->canBeDestroyed = true;
    // One thing that can't be destroyed protects the whole bag, and so does an entry whose thing
    // is gone.
    for (auto& thing : Socket()->DraggablesList()) bag->canBeDestroyed &= thing && thing->canBeDestroyed;
}

void KTEBag::HandleRemove(KTDraggableObject* thing) {
    // Comes first, or a running YRecieve would go on moving and shrinking the thing after it was
    // taken out.
    StopPacking(thing);
    Packing::SetComponents(thing, true);
    if (auto pile = thing->Get<KTEStackable>()) pile->SetEnabled(true);
    thing->SetScale({1, 1});
    thing->Sprites()->SetLocalRotation(0);
    RefitCollider(thing);
    SetDestroyable();
}

void KTEBag::HandleDestroy() {
    StopAllRoutines();
    // Goes through a copy, because Remove changes the socket's list during the loop.
    for (auto& thing : std::vector(Socket()->DraggablesList())) {
        if (!thing) continue;
        Socket()->Remove(thing);
        thing->DestroyMe();
    }
}
