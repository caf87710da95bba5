#include "behaviours/things/data_holder.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "locations/bakery/cakes.h"
#include "locations/bakery/place_previews.h"

// The table for party cakes. Up to three cakes of one kind can be stacked there and decorated. A tap cuts a slice off
// the uppermost cake.
namespace {

class KTCCakeBuilderUpdated;

// Marks a place on the table. While a finger holds a cake that fits there, a faint picture of the cake is shown there.
class KTCBakeryCakeSocketDummy : public Component {
    COMPONENT(KTCBakeryCakeSocketDummy, Component)
};
DESCRIBE(KTCBakeryCakeSocketDummy);

// A party cake, which has places for decorations and is cut into slices.
class KTCCakeDecorHandler : public KTInteractive {
    COMPONENT(KTCCakeDecorHandler, KTInteractive)
    Ref<KTSocket> topDecoration, leftDecoration, centerDecoration, rightDecoration;
    Ref<KTClickSpawner> spawner;       // of the cake's slices
    Ref<KTClickableObject> clickable;  // cuts a slice while the cake is on the table
    static constexpr float minDecorationScale = 0.95f;

    int Kind() const {
        auto data = Get<KTEDataHolder>();
        return data ? data->ints : -1;
    }

    // Eaten slices don't count, because they wait for the next cake.
    int SlicesLeft() const {
        if (!spawner) return 0;
        int available = spawner->AvailItemsCount();
        return spawner->itemsLeft < 0 ? available : std::min(available, int(spawner->itemsLeft));
    }

    bool IsFull() const { return spawner && SlicesLeft() == int(spawner->prefabsToSpawn.size()); }
    bool IsTopped() const { return topDecoration && topDecoration->Count() > 0; }
    bool TogglePlate(bool on) { return ShowPlate(this, on); }

    // Returns null if the cake has no free place for this kind of decoration.
    Ref<KTSocket> PlaceFor(std::string_view kind, bool isUppermost) const {
        bool isForTop = kind == "topDecoration" || kind == "decor_socket_top";  // the other kitchen's name for it
        if (isForTop) return isUppermost && !IsTopped() ? topDecoration : nullptr;
        if (kind != "sideDecoration") return nullptr;
        for (auto& side : {leftDecoration, centerDecoration, rightDecoration})
            if (side && side->Count() == 0) return side;
        return nullptr;
    }

    void AddDecoration(KTDraggableObject* decoration, const Ref<KTSocket>& place) {
        place->Receive(decoration);
        decoration->SetScale({minDecorationScale, minDecorationScale});
        decoration->SetCollider(false);
    }

    // Hands out the next slice with its decorations, and returns whether more slices are left.
    bool TakeSlice() {
        spawner->canSpawn = true;
        bool isCut = spawner->GenerateNewItem();
        spawner->canSpawn = false;
        int left = SlicesLeft();
        if (!isCut) return left > 0;
        auto slice = spawner->SpawnedDraggable();
        KTUtilities::FreeTransform(slice);
        slice->SetWorldPosition(WorldPosition());
        slice->SetScale({1, 1});
        constexpr Vector2 kTopOnSlice{0, 0.25f};
        Decorations{topDecoration, centerDecoration, leftDecoration, rightDecoration}.GiveTo(slice, left, kTopOnSlice);
        slice->BeginDrop();
        return left > 0;
    }

    // A finger reaches its places and its knife only on the table, which switches the knife on.
    void Awake() override {
        for (auto& place : {topDecoration, leftDecoration, centerDecoration, rightDecoration})
            if (place) place->SetCollider(false);
        if (clickable) clickable->SetCollider(false);
        TogglePlate(true);
    }

    void Start() override {
        Listen(Draggable()->OnDestroyEvent, &Self::HandleDestroyed);
        if (!spawner) return;
        spawner->canSpawn = false;
        spawner->runsOut = true;
        Listen(spawner->OnDraggableAdded, &Self::HandleSliceBack);
    }

    bool RefusesSocket(KTSocket* socket) override {  // party cakes don't go into paper bags
        auto bag = socket->Above<KTDraggableObject>();
        return bag && NameContains(bag, "Paper bag");
    }

    void OnPointerDown(Vector2) override;
    void OnPointerUp(Vector2) override { previews.Clear(); }

  private:
    void HandleSliceBack(KTBehaviour* slice) {
        for (auto* thing : slice->gameObject->AllWithin<KTDraggableObject>(Inactive::Include))
            if (thing->gameObject != slice->gameObject) thing->DestroyMe();
    }

    void HandleDestroyed() {
        Decorations{topDecoration, centerDecoration, leftDecoration, rightDecoration}.SendBack();
        SetCollider(true);
        if (clickable) clickable->SetCollider(false);
        if (!TogglePlate(true)) LogError("Plate is null.");
    }

    PlacePreviews previews;
};
DESCRIBE(KTCCakeDecorHandler, topDecoration, leftDecoration, centerDecoration, rightDecoration, spawner, clickable)
    .NotSaved()
    .Ignores({"totalSlices", "topDecorationLocked"});
METHODS(KTCCakeDecorHandler, TogglePlate);

// The table. Its socket holds the cakes, the lowest first.
class KTCCakeBuilderUpdated : public KTBehaviour {
    COMPONENT(KTCCakeBuilderUpdated, KTBehaviour)
    Ref<KTSocket> socket;

    List<KTCCakeDecorHandler*> Cakes() const {  // lowest first
        List<KTCCakeDecorHandler*> cakes;
        if (!socket) return cakes;
        for (auto& thing : socket->DraggablesList()) {
            if (auto cake = GetFrom<KTCCakeDecorHandler>(thing)) cakes.push_back(cake);
        }
        return cakes;
    }

    bool CanStack(KTCCakeDecorHandler* cake) const {
        auto cakes = Cakes();
        std::erase(cakes, cake);
        if (cakes.size() >= kTiers.size() || !cake->IsFull()) return false;
        if (cakes.empty()) return true;
        int kind = cakes.back()->Kind();  // below 0: any cake goes with it
        return (kind < 0 || kind == cake->Kind()) && !IsClosed(cakes);
    }

    struct Spot {
        KTCCakeDecorHandler* cake = nullptr;
        Ref<KTSocket> place;
    };
    // The lowest cake that has room for a decoration.
    Spot PlaceFor(KTDraggableObject* decoration) const {
        auto data = decoration->Get<KTEDataHolder>();
        auto cakes = Cakes();
        if (!data || IsClosed(cakes)) return {};
        for (auto* cake : cakes)
            if (auto place = cake->PlaceFor(data->strings, cake == cakes.back())) return {cake, place};
        return {};
    }

    void Awake() override {
        if (!socket) socket = Get<KTSocket>();
        if (socket) socket->draggableIgnoreInterogations.Add(this, &Self::Refuses);
    }
    void WhenLoaded() override {
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        auto cakes = Cakes();
        for (size_t tier = 0; tier < cakes.size(); ++tier) PlaceCake(cakes[tier], tier);
    }

  private:
    struct Tier {
        float height, scale;
    };
    static constexpr std::array<Tier, 3> kTiers{{{0, 1}, {0.43f, 0.8f}, {0.78f, 0.6f}}};

    // Returns true if nothing more can be added, because the uppermost cake was cut or has a decoration on top.
    static bool IsClosed(const List<KTCCakeDecorHandler*>& cakes) {
        return !cakes.empty() && (cakes.back()->IsTopped() || !cakes.back()->IsFull());
    }

    bool Refuses(KTDraggableObject* thing) {
        auto cake = thing->Get<KTCCakeDecorHandler>();
        return cake ? !CanStack(cake) : !PlaceFor(thing).place;
    }

    void HandleReceived(KTDraggableObject* thing) {
        if (auto cake = thing->Get<KTCCakeDecorHandler>()) {
            PlaceCake(cake, Cakes().size() - 1);
            return;
        }
        auto [cake, place] = PlaceFor(thing);
        if (!place) {
            LogInfo(WhyNoPlace());
            socket->Discard(thing);
            return;
        }
        socket->Remove(thing);
        cake->AddDecoration(thing, place);
    }

    const char* WhyNoPlace() const {
        auto cakes = Cakes();
        if (cakes.empty()) return "_cakeHandlers.Count == 0";
        return cakes.back()->IsFull() ? "!addedToCakeSocket" : "_locked == true";
    }

    void PlaceCake(KTCCakeDecorHandler* cake, size_t tier) {
        auto& place = kTiers.at(std::min(tier, kTiers.size() - 1));
        cake->SetLocalPosition({0, place.height});
        cake->SetScale({place.scale, place.scale});
        cake->SetCollider(false);  // nobody can take the cake off the table
        cake->TogglePlate(false);
        if (!cake->clickable) return;
        cake->clickable->SetCollider(true);
        Listen(cake->clickable->OnPointerUp, &Self::HandleTap);
    }

    void HandleTap() {
        auto cakes = Cakes();
        if (cakes.empty() || cakes.back()->TakeSlice()) return;
        auto* eaten = cakes.back();
        if (eaten->clickable) Unlisten(eaten->clickable->OnPointerUp, &Self::HandleTap);
        eaten->Draggable()->DestroyMe();
    }
};
DESCRIBE(KTCCakeBuilderUpdated, socket);

void KTCCakeDecorHandler::OnPointerDown(Vector2) {
    constexpr float kFaint = 0.25f;
    previews.Clear();
    TogglePlate(false);  // cakes on the table have none
    for (auto* place : GameObject::FindAll<KTCBakeryCakeSocketDummy>()) {
        auto builder = place->Above<KTCCakeBuilderUpdated>();
        auto shown = place->Within<KTSocket>();
        if (!builder || !shown || shown->Count() > 0 || !builder->CanStack(this)) continue;
        auto cakes = builder->Cakes();
        bool isTaken = std::ranges::any_of(
            cakes, [&](auto* cake) { return std::abs(cake->WorldPosition().y - shown->WorldPosition().y) < 0.1f; });
        float size = 1;
        if (shown->GetName() == "preview_socket") size = 0.8f;      // on one cake
        if (shown->GetName() == "preview_socket (1)") size = 0.6f;  // on two cakes
        if (!isTaken) previews.Show(Draggable(), shown->transform, kFaint, {size, size});
    }
    TogglePlate(true);
}

// A decoration that shows where on the party cakes it will stand.
class KTCBakeryCakeDecorationGhostEffect : public KTInteractive {
    COMPONENT(KTCBakeryCakeDecorationGhostEffect, KTInteractive)
    RGameObject decorSocket;                   // the tables are below it
    std::string decorPos = Decorations::kTop;  // a place on the uppermost cake; "": where the decoration will stand

    void OnPointerDown(Vector2) override {
        previews.Clear();
        if (auto place = ShownPlace()) previews.Show(Draggable(), place->transform, 0.5f);
    }

    void OnPointerUp(Vector2) override {
        previews.Clear();
        if (!decorSocket.IsAssigned()) LogInfo(decorSocket.ID() ? "GO iS NULL" : "DECORSOCKET IS NULL");
    }

  private:
    Ref<KTSocket> ShownPlace() {
        auto builder = GetWithin<KTCCakeBuilderUpdated>(decorSocket.Target());
        if (!builder) return nullptr;
        if (decorPos.empty()) return builder->PlaceFor(Draggable().get()).place;
        auto cakes = builder->Cakes();
        auto place = cakes.empty() ? nullptr : Decorations::PlaceOn(cakes.back(), decorPos);
        return place && place->Count() == 0 ? place : nullptr;
    }

    PlacePreviews previews;
};
DESCRIBE(KTCBakeryCakeDecorationGhostEffect, decorSocket, decorPos).NotSaved();

}  // namespace
