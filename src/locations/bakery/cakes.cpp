/*
 * Lets children stack cakes on a plate, decorate them, and cut them from the top down. The lowest
 * cake stays in the plate's socket; further cakes leave the socket and hang from the parts of the
 * lowest one, whose accepted counts them. The plate first decides in Refuses whether a thing may
 * come, then Stack or PlaceFor finds its spot. Decorations lie in named sockets on the cakes and
 * go along with the slices. While a cake or decoration is held, faint pictures show where it may
 * go.
 */
#include "locations/bakery/cakes.h"

#include "behaviours/containers/spawner_display.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "locations/bakery/place_previews.h"

DESCRIBE(KTCBakeryCakeHandlerv2, accepted, topOnSlice).ContentOnly({"topOnSlice"});
DESCRIBE(KTCBakeryCakeSocket, distance, scaling, scaleDiff, maxCakeLevel, plate, cake1, decorationName)
    .ContentOnly({"decorationName"});
EVENTS(KTCBakeryCakeSocket, OnCakeReceive);

// ---- decorations

Ref<KTSocket> Decorations::PlaceOn(const Component* cake, std::string_view name) {
    // Order matters here, because cakes stacked on this one hang below it in the tree and can have
    // places with the same names. Inactive places count too. The result is null if no name fits,
    // so users of Decorations check each place.
    for (auto* place : cake->gameObject->AllWithin<KTSocket>(Inactive::Include))  // the cake's own come first
        if (NameContains(place, name, Letters::AnyCase)) return place;
    return nullptr;
}

Decorations Decorations::Of(const Component* cake) {
    return {PlaceOn(cake, kTop), PlaceOn(cake, kCenter), PlaceOn(cake, kLeft), PlaceOn(cake, kRight)};
}

Vector2 Decorations::ScaleAt(const KTSocket* place) {
    // Decorations on a left side are mirrored: an x scale of -1 flips the picture.
    return {NameContains(place, "left", Letters::AnyCase) ? -1.f : 1.f, 1};
}

// The top decoration leaves with the first slice that is cut while it is there. The others wait
// for their slice: center goes when 4 slices are left, right at 3, left at 0. At 2 or 1 no side is
// given away.
void Decorations::GiveTo(KTDraggableObject* slice, int slicesLeft, Vector2 topOnSlice) const {
    auto give = [&](const Ref<KTSocket>& place, Vector2 placeOnSlice) {
        auto decoration = place ? place->FirstChild() : nullptr;
        if (!decoration) return;
        place->Remove(decoration);
        KTUtilities::SetParent(decoration, slice->Sprites());
        decoration->SetLocalPosition(placeOnSlice);
        // Undoes the mirroring that a decoration got on a left side.
        decoration->SetScale({1, 1});
        decoration->SetSortingOrder(50);
    };
    give(top, topOnSlice);
    if (slicesLeft == 4) give(center, {});
    if (slicesLeft == 3) give(right, {});
    if (slicesLeft == 0) give(left, {});
}

void Decorations::SendBack() const {
    for (auto& place : {top, center, left, right})
        if (auto decoration = place ? place->FirstChild() : nullptr) decoration->DestroyMe();
}

// ---- the cake

bool ShowPlate(const Component* cake, bool on) {
    // Stops at the first part called plate, in small or capital letters, and returns false if
    // there is none. Inactive parts are searched as well, or a hidden plate could never be shown
    // again.
    return cake->gameObject->AnyWithin<Transform>(Inactive::Include, [&](auto* part) {
        if (InSmallLetters(part->GetName()) != "plate") return false;
        part->gameObject->SetActive(on);
        return true;
    });
}

void KTCBakeryCakeHandlerv2::Start() {
    Super::Start();
    Listen(Thing()->OnPointerDown, &Self::HandleLifted);
    Listen(Thing()->OnPointerUp, &Self::HandleLetGo);
}

// Lists the cakes that hang directly from this one, in child order, without this cake itself.
// Stack hangs each new cake from the lowest, so the last entry is the uppermost; callers who need
// the whole pile add the lowest themselves.
List<KTCBakeryCakeHandlerv2*> KTCBakeryCakeHandlerv2::Tiers() const {
    List<KTCBakeryCakeHandlerv2*> tiers;
    for (auto* part : Parts()->Children())
        if (auto tier = part->Get<KTCBakeryCakeHandlerv2>()) tiers.push_back(tier);
    return tiers;
}

KTCBakeryCakeHandlerv2* KTCBakeryCakeHandlerv2::TopTier() {
    auto tiers = Tiers();
    return tiers.empty() ? this : tiers.back();
}

// Goes up two steps, from a cake to the parts that hold it and on to their cake. As upper cakes
// all hang from the lowest, this gives the lowest one and not the neighbour: for the third cake it
// is the first. For the lowest cake itself it is null.
KTCBakeryCakeHandlerv2* KTCBakeryCakeHandlerv2::CakeBelow() const {
    auto holder = transform->Parent();
    return holder && holder->Parent() ? holder->Parent()->Get<KTCBakeryCakeHandlerv2>().get() : nullptr;
}

KTDraggableObject* KTCBakeryCakeHandlerv2::Carried() const { return CakeBelow() ? CakeBelow()->Thing() : Thing(); }

void KTCBakeryCakeHandlerv2::SetCakeCorrectly(KTCBakeryCakeHandlerv2* cake, float distance, float scale,
                                              int sortingOrder) {
    // The new parent comes first, because the position set next is relative to it.
    KTUtilities::SetParent(this, cake->Parts());
    SetLocalPosition({0, distance});
    SetScale({scale, scale});
    Thing()->UpdateSorting(sortingOrder, SpriteLayer::S_INTERACTIVE);
    ShowPlate(this, false);
}

Ref<Sprite> KTCBakeryCakeHandlerv2::WholePicture() const {
    auto display = Within<KTESpawnerContentDisplay>(Inactive::Include);
    auto* looks = display ? display->stateObjectsParent.get() : nullptr;
    if (!looks || !looks->ChildCount()) return nullptr;
    // The last child is taken as the picture of the uncut cake. If something on the way is
    // missing, the result is null.
    auto whole = looks->Child(looks->ChildCount() - 1)->Within<SpriteRenderer>(Inactive::Include);
    return whole ? whole->GetSprite() : nullptr;
}

// Lets children cut the next cake below.
void KTCBakeryCakeHandlerv2::HandleEaten() {
    auto* lowest = CakeBelow();
    if (!lowest) return;
    lowest->accepted = std::max(0, lowest->accepted - 1);
    // The eaten cake must leave the pile before TopTier is asked, or it would be found as the
    // uppermost again. With two cakes on the lowest, eating the top one lowers accepted from 2 to
    // 1, and the cake between can be cut. After that one, accepted is 0 and TopTier is the lowest
    // cake itself.
    KTUtilities::FreeTransform(this);
    lowest->TopTier()->SetCuttable(true);
}

void KTCBakeryCakeHandlerv2::HandleReturned() {
    Super::HandleReturned();
    // Brings the cake back to a bare state for its next use: the cakes on it and its decorations
    // go, the count starts at 0, and the plate that SetCakeCorrectly may have hidden shows again.
    for (auto* tier : Tiers()) tier->Thing()->DestroyMe();
    OwnDecorations().SendBack();
    accepted = 0;
    ShowPlate(this, true);
}

void KTCBakeryCakeHandlerv2::HandleLifted() {
    if (auto place = GameObject::FindAny<KTCBakeryCakeSocket>()) place->ShowPreview(this);
}

void KTCBakeryCakeHandlerv2::HandleLetGo() {
    if (auto place = GameObject::FindAny<KTCBakeryCakeSocket>())
        place->HidePreview();
    else
        LogInfo("socketToEnter is null.");
}

// ---- the plate

KTCBakeryCakeHandlerv2* KTCBakeryCakeSocket::LowestCake() const { return Within<KTCBakeryCakeHandlerv2>(); }

bool KTCBakeryCakeSocket::CanStack(KTCBakeryCakeHandlerv2* cake) const {
    auto* lowest = LowestCake();
    if (!lowest) return true;
    // With a maxCakeLevel of 2, a lowest cake that already carries two takes no third. A cake that
    // carries others can go on an empty plate, but not on another cake. A decoration on top of any
    // cake in the pile ends the stacking.
    if (lowest->accepted >= maxCakeLevel || cake->accepted > 0 || lowest->OwnDecorations().IsTopped()) return false;
    auto tiers = lowest->Tiers();
    return std::ranges::none_of(tiers, [](auto* tier) { return tier->OwnDecorations().IsTopped(); });
}

bool KTCBakeryCakeSocket::Refuses(KTDraggableObject* thing) {
    auto cake = thing->Get<KTCBakeryCakeHandlerv2>();
    // A thing that isn't a cake may come only if it is a decoration with a free place right now.
    if (!cake) return !PlaceFor(thing);
    auto tiers = cake->Tiers();
    bool isCut = !cake->IsUncut() || std::ranges::any_of(tiers, [](auto* t) { return !t->IsUncut(); });
    return isCut || !CanStack(cake);
}

// The nearest free side of all cakes. Of each cake, only the side that is nearest to the position is offered.
static Ref<KTSocket> FreeSide(KTCBakeryCakeHandlerv2* lowest, Vector2 position) {
    auto farFrom = [&](const Ref<KTSocket>& place) { return Distance(place->WorldPosition(), position); };
    auto cakes = lowest->Tiers();
    cakes.push_back(lowest);
    Ref<KTSocket> best;
    for (auto* cake : cakes) {
        Ref<KTSocket> nearest;
        for (auto& side : cake->OwnDecorations().Sides())
            if (side && (!nearest || farFrom(side) < farFrom(nearest))) nearest = side;
        // A cake whose nearest side is taken offers nothing, even if its other side is free. If
        // the decoration is held at the left and the lowest cake's left side is taken, the left
        // side of an upper cake can still win, but not the lowest cake's right side.
        if (nearest && nearest->Count() == 0 && (!best || farFrom(nearest) < farFrom(best))) best = nearest;
    }
    return best;
}

// Returns the top of the uppermost cake, or the side of a cake that is nearest to the decoration.
Ref<KTSocket> KTCBakeryCakeSocket::PlaceFor(KTDraggableObject* decoration) const {
    auto* lowest = LowestCake();
    auto data = decoration->Get<KTEDataHolder>();
    if (!lowest || !data || !NameContains(decoration, decorationName, Letters::AnyCase)) return nullptr;
    auto isKind = [&](std::string_view kind) {
        // Compares the whole text, not a part of it, without regard to capitals. The bytes are
        // read as uint8_t because tolower isn't defined for negative values.
        return std::ranges::equal(data->strings, kind, [](uint8_t a, uint8_t b) { return tolower(a) == tolower(b); });
    };
    if (isKind(Decorations::kTop) || isKind("topDecoration")) {
        // Only the uppermost cake counts here. If its top is taken, there is no place, even if a
        // lower one is free.
        auto top = lowest->TopTier()->OwnDecorations().top;
        return top && top->Count() == 0 ? top : nullptr;
    }
    return isKind("sideDecoration") ? FreeSide(lowest, decoration->WorldPosition()) : nullptr;
}

void KTCBakeryCakeSocket::OnReceivedObject(KTDraggableObject* thing) {
    LockFor(0.5f);
    if (auto cake = thing->Get<KTCBakeryCakeHandlerv2>()) {
        if (!KTSocket::isQuiet) OnCakeReceive();
        Stack(cake);
        return;
    }
    // After a restart, the places of the cakes don't know their decorations yet.
    auto place = KTSocket::isQuiet ? nullptr : PlaceFor(thing);
    if (!place) return;
    // The plate's socket received the decoration first, so it has to give it up before the cake's
    // own socket takes it. Without a collider the decoration can't be picked up from the cake by
    // itself.
    Socket()->Remove(thing);
    place->Receive(thing);
    thing->SetCollider(false);
    thing->SetScale(Decorations::ScaleAt(place));
}

// Puts a cake on the plate, or on the cakes there. Nobody can cut a cake while it is on the plate.
void KTCBakeryCakeSocket::Stack(KTCBakeryCakeHandlerv2* cake) {
    for (auto* slices : gameObject->AllWithin<KTClickSpawner>()) slices->SetCollider(false);
    cake->SetLocalPosition({});
    auto* lowest = LowestCake();
    // The first cake stays in the socket as it is. What follows is for a cake that comes on top of
    // another.
    if (!lowest || lowest == cake) return;
    constexpr int kMost = 2, kInFront = 32001;
    // The second cake gets tier 1, the third tier 2. If distance were 1, scaling 1 and scaleDiff
    // 0.1, tier 2 would sit at height 2 with size 0.8. ShowPreview computes the same height and
    // size, so change both together.
    int tier = lowest->accepted + 1;
    Socket()->ForceRemove(cake->Thing());
    if (tier > kMost) {
        cake->Thing()->BeginDrop();
        return;
    }
    lowest->accepted = tier;
    cake->SetCollider(false);  // a finger takes all cakes by the lowest one
    float step = float(tier);
    // The number of parts is read before the cake joins them, and it grows with each cake, so
    // later cakes are drawn in front of earlier ones. With 3 parts the order is 32004, with the
    // next cake 32005.
    cake->SetCakeCorrectly(lowest, distance * step, scaling - scaleDiff * step,
                           kInFront + lowest->Parts()->ChildCount());
    // The lowest cake now stands for the whole pile, so its touch area must cover the new cake
    // too.
    lowest->Thing()->RefitPointerCollider();
}

void KTCBakeryCakeSocket::OnRemovedObject(KTDraggableObject* thing) {
    KTUtilities::ComponentSetActive<SortingGroup>(thing, true);
    // Off the plate, cutting begins at the uppermost cake; HandleEaten passes it on downwards.
    if (auto cake = thing->Get<KTCBakeryCakeHandlerv2>()) cake->TopTier()->SetCuttable(true);
}

void KTCBakeryCakeSocket::ShowPreview(KTCBakeryCakeHandlerv2* cake) {
    constexpr float kFaint = 0.5f;
    if (cake->accepted > 0 || !cake->IsUncut() || cake->OwnDecorations().IsTopped()) return;
    auto* lowest = LowestCake();
    if (!CanStack(cake)) return;
    // On an empty plate tier is 0 and size 1, so the faint cake stands right on the plate at full
    // size.
    float tier = lowest ? float(lowest->accepted + 1) : 0;
    float size = lowest ? scaling - scaleDiff * tier : 1;
    if (cake1) {
        cake1->transform->SetLocalPosition({0, distance * tier, 0});
        cake1->transform->SetLocalScale({size, size, size});
        cake1->SetSprite(cake->WholePicture());
    }
    for (auto& picture : {plate, cake1}) {
        if (!picture) continue;
        picture->SetColor(kWhite.WithAlpha(kFaint));
        // The faint plate appears only while no cake is there; the faint cake appears in both
        // cases.
        SetPictureShown(picture, picture == cake1 || !lowest);
    }
}

void KTCBakeryCakeSocket::HidePreview() {
    for (auto& picture : {plate, cake1})
        if (picture) picture->SetEnabled(false);
}

namespace {

// A decoration. While a finger holds it, faint pictures on the cakes of the plate show where it may go.
class KTCBakeryDecorationGhostingEffectv2 : public KTInteractive {
    COMPONENT(KTCBakeryDecorationGhostingEffectv2, KTInteractive)
    List<std::string> socketNames;  // a single name: only on the uppermost cake

    void OnPointerDown(Vector2) override {
        previews.Clear();
        auto place = GameObject::FindAny<KTCBakeryCakeSocket>();
        auto* lowest = place ? place->LowestCake() : nullptr;
        if (!lowest) return;
        // With several names, all cakes of the pile are searched, and Tiers leaves out the lowest,
        // so it is added. With one name, only the uppermost cake is searched, as in PlaceFor for a
        // top decoration.
        auto cakes = socketNames.size() > 1 ? lowest->Tiers() : List{lowest->TopTier()};
        if (socketNames.size() > 1) cakes.push_back(lowest);
        for (auto* cake : cakes) {
            auto decorated = cake->OwnDecorations();
            // Shows each free place that fits, while PlaceFor later picks a single one. The scale
            // matches the one given on arrival, so left sides appear mirrored here too.
            for (auto& socket : {decorated.top, decorated.center, decorated.left, decorated.right})
                if (socket && socket->Count() == 0 && NameContainsAny(socket, socketNames))
                    previews.Show(Draggable(), socket->transform, 0.5f, Decorations::ScaleAt(socket));
        }
    }

    void OnPointerUp(Vector2) override { previews.Clear(); }

  private:
    PlacePreviews previews;
};
DESCRIBE(KTCBakeryDecorationGhostingEffectv2, socketNames);

}  // namespace
