#include "behaviours/containers/bag.h"

#include "behaviours/characters/character.h"
#include "behaviours/containers/boxes.h"
#include "behaviours/containers/data_holder.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/containers/suitcase.h"

DESCRIBE(KTEBag, socketOffset, fullSound, recieveSound, itemNum, width, height, speed);

bool Packing::IsRefused(const KTDraggableObject* draggable) {
    auto& tag = draggable->gameObject->tag;
    auto pile = draggable->Get<KTEStackable>();
    return tag.find("BigCake") != tag.npos || tag.find("bag") != tag.npos || (pile && !pile->stack.empty()) ||
           draggable->Below<Figure>() || draggable->Below<KTEBag>() || draggable->Below<KTEScannedSuitcase>() ||
           draggable->Below<KTEMallGiftBox>();
}

void Packing::SetComponents(KTDraggableObject* draggable, bool enabled) {
    for (auto* body : draggable->gameObject->AllBelow<Rigidbody2D>(Inactive::Include)) {
        if (body->gameObject == draggable->gameObject) continue;
        body->SetSimulated(enabled);
        body->SetKinematic(true);
    }
}

void Packing::PutBefore(KTDraggableObject* draggable, const KTBehaviour* container, int number) {
    draggable->SetWorldPosition(container->WorldPosition() + Vector2(float(number % 3 - 1) * 0.8f, -0.25f));
}

void KTEBag::Awake() { Socket()->draggableIgnoreInterogations.Add(this, &Self::Refuses); }
bool KTEBag::Refuses(KTDraggableObject* draggable, Vector2) { return Packing::IsRefused(draggable); }

void KTEBag::Start() {
    auto socket = Socket();
    bag = Get<KTDraggableObject>();
    if (bag) Listen(bag->OnDestroyEvent, &Self::HandleDestroy);
    socket->SetLocalPositionY(0), socket->Collider()->SetEnabled(true);  // it may have been saved while it dipped
    Vector2 inside = socket->Collider()->GetBounds().Size();
    if (width <= 0) width = inside.x;
    if (height <= 0) height = inside.y;
    Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    Listen(socket->OnRemovedObject, &Self::HandleRemove);
    After(0.3f, &Self::Settle);
}

void KTEBag::Settle() {
    for (auto& item : std::vector(Socket()->DraggablesList())) HandleRecieve(nullptr, item);
}

void KTEBag::HandleRecieve(Object* sender, KTDraggableObject* draggable) {
    if (sender && Socket()->Count() > itemNum) return void(StartRoutine(YFull(draggable)));
    Stop(draggable);
    onTheWay.emplace_back(draggable, StartRoutine(YRecieve(draggable)));
}

void KTEBag::Stop(KTDraggableObject* draggable) {
    std::erase_if(onTheWay, [&](auto& coming) {
        if (coming.first != draggable && coming.first) return false;
        coming.second.Stop();
        return true;
    });
}

// The opening dips, and the thing is out again.
Routine KTEBag::YFull(Ref<KTDraggableObject> draggable) {
    auto socket = Socket();
    socket->Collider()->SetEnabled(false);
    co_await FrameEnd();
    if (draggable) {
        socket->Remove(draggable);
        Packing::PutBefore(draggable, this, socket->Count());
        draggable->BeginDrop();
    }
    PlaySoundHere(fullSound);
    for (float part = 0; part < 1;) {
        part = std::min(part + Time::Delta() * 3, 1.f);
        socket->SetLocalPositionY(-0.2f * std::sin(part * kPi));
        co_await NextFrame();
    }
    socket->SetLocalPositionY(0);
    socket->Collider()->SetEnabled(true);
}

namespace {
// A thing may know better how it is packed.
Ref<KTEDataHolder> OwnWay(const KTDraggableObject* draggable) {
    auto data = draggable->Get<KTEDataHolder>();
    return data && data->bools ? data : nullptr;
}
void Refit(KTDraggableObject* draggable) {
    auto data = OwnWay(draggable);
    size_t told = data ? data->boolsArray.size() : 0;
    draggable->Physics()->UpdateDragCollider(told < 1 || data->boolsArray[0], told > 1 && data->boolsArray[1]);
}

// How a thing fits into a place: as it is or on its side, and how much smaller.
struct Fit {
    bool turn = false;
    float scale = 1;
};
Fit FitInto(Vector2 inside, Vector2 size, float turnBelow) {
    float w = inside.x, h = inside.y, x = std::max(size.x, 0.01f), y = std::max(size.y, 0.01f);
    if (y > h && x <= w) return {false, h / y};
    if (x > w && y < h) {
        if (x > y && x > 2.6f * w) return {true, x > h ? h / x : w / y};
        return {false, w / x};
    }
    if (x >= w && y >= h) {
        if (h / y >= w / x) return {false, w / x};
        return y > 1.5f * x ? Fit{true, w / y} : Fit{false, h / y};
    }
    return {x > y && y < turnBelow, 1};
}
}  // namespace

Routine KTEBag::YRecieve(Ref<KTDraggableObject> draggable) {
    co_await Seconds(0.1f);
    if (!draggable || !Socket()->Contains(draggable)) co_return;
    auto sprites = draggable->Sprites();
    sprites->SetScale({1, 1}), sprites->SetLocalRotation(0);
    draggable->SetScale({1, 1}), draggable->SetLocalRotation(0);
    if (auto pile = draggable->Get<KTEStackable>()) pile->SetEnabled(false);
    if (bag) bag->canBeDestroyed = false;
    Packing::SetComponents(draggable, false);
    PlaySoundHere(recieveSound);

    auto step = [this](float& part) { return part = std::min(part + Time::Delta() * speed, 1.f); };
    Vector2 from = draggable->WorldPosition(), above = Socket()->WorldPosition() + Vector2(0, 0.5f);
    for (float part = 0; part < 1 && draggable;) {
        draggable->SetWorldPosition(Lerp(from, above, step(part)));
        co_await NextFrame();
    }
    if (!draggable) co_return;

    Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(draggable);
    Fit fit = FitInto({width, height}, {pictures.width, pictures.height}, socketOffset);
    fit.scale = std::min(fit.scale, 1.f);
    float angle = fit.turn ? 90 : 0;
    if (auto data = OwnWay(draggable)) {  // its angle before the point, its scale behind it
        float size = std::abs(data->floats), whole = std::floor(size);
        angle = data->floats < 0 ? 90 : whole;
        if (size - whole >= 0.01f) fit.scale = (size - whole) * 10;
    }
    for (float part = 0; part < 1 && draggable;) {
        step(part);
        float size = Lerp(1, fit.scale, part);
        draggable->SetScale({size, size});
        sprites->SetLocalRotation(angle * part);
        co_await NextFrame();
    }
    if (!draggable) co_return;
    pictures = KTUtilities::CalculateBoundsFromRenderers(draggable);
    Vector2 offset = (pictures.Center() - draggable->WorldPosition()) * fit.scale, start = draggable->LocalPosition();
    Vector2 place(start.x - offset.x, socketOffset - offset.y);
    for (float part = 0; part < 1 && draggable;) {
        draggable->SetLocalPosition(Lerp(start, place, step(part)));
        co_await NextFrame();
    }
    if (draggable) Refit(draggable);
    SetDestroyable();
}

void KTEBag::SetDestroyable() {
    if (!bag) return;
    bag->canBeDestroyed = true;
    for (auto& item : Socket()->DraggablesList()) bag->canBeDestroyed &= item && item->canBeDestroyed;
}

void KTEBag::HandleRemove(Object*, KTDraggableObject* draggable) {
    Stop(draggable);
    Packing::SetComponents(draggable, true);
    if (auto pile = draggable->Get<KTEStackable>()) pile->SetEnabled(true);
    draggable->SetScale({1, 1});
    draggable->Sprites()->SetLocalRotation(0);
    Refit(draggable);
    SetDestroyable();
}

void KTEBag::HandleDestroy(Object*) {
    StopAllRoutines();
    for (auto& item : std::vector(Socket()->DraggablesList())) {
        if (!item) continue;
        Socket()->Remove(item);
        item->DestroyMe();
    }
}
