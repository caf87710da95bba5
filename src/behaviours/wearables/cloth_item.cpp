/*
 * Lets a piece of clothing be tried on, worn and taken off. Over a fitting socket the garment
 * fades, a preview copy appears in the socket and what was worn there is hidden; leaving the
 * socket or lifting the finger undoes this. Once received, the garment has its colliders off and
 * listens to the socket until it is removed. If it comes off a character without being carried, it
 * falls past the wearer to a free place nearby. originalRenderers and temporaryCloth hold what has
 * to be undone.
 */
#include "behaviours/wearables/cloth_item.h"

#include "behaviours/characters/mannequin.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/wearables/preview.h"
#include "core/game/camera_bounds.h"
#include "core/game/utilities.h"
#include "engine/scene/component_index.h"

DESCRIBE(KTEClothItem, type, dragState);
METHODS(KTEClothItem, SetFullOpaque, StartFadeOut, StartFadeIn, ActivateOriginalRenderers);

void KTEClothItem::Prepare() {
    Super::Prepare();
    cloth = Get<KTEClothing>();
    auto physics = Draggable()->Physics();
    physics->UpdateDragCollider(false, true);
    physics->UpdateSupportCollider();
    spriteRenderer = Draggable()->Sprites()->MainSprite();
    if (!spriteRenderer) LogError("Sprites.mainSprite not found on " + GetName() + "!", this);
    if (auto pile = Stackable()) {
        pile->stackHeightOffset = 0.1f;
        pile->stackLimit = 5;
    }
    Draggable()->socketIgnoreInterogations.Add(this, &Self::CarriesPile);
}

Ref<KTEStackable> KTEClothItem::Stackable() const { return Get<KTEStackable>(); }

void KTEClothItem::SetStackable(bool isStackable) {
    if (auto pile = Stackable()) pile->canStack = isStackable;
}

// A pile of clothes can't be worn.
bool KTEClothItem::CarriesPile() {
    auto pile = Stackable();
    return pile && !pile->stack.empty();
}

// Tag and type must match as a pair: a HAT fits CharHat but not CharWig. Both glove sockets take
// the same GLOVE type.
bool KTEClothItem::CheckSocket(std::string_view socketTagName) const {
    static const std::pair<std::string_view, ClothType> kWornIn[] = {
        {"Default\\CharOutfit", ClothType::CLOTH},     {"Default\\CharHat", ClothType::HAT},
        {"Default\\CharWig", ClothType::WIG},          {"Default\\CharNeck", ClothType::NECK},
        {"Default\\CharMask", ClothType::MASK},        {"Default\\CharGloveLeft", ClothType::GLOVE},
        {"Default\\CharGloveRight", ClothType::GLOVE}, {"Default\\CharGlasses", ClothType::GLASSES}};
    return std::find(std::begin(kWornIn), std::end(kWornIn), std::pair(socketTagName, type)) != std::end(kWornIn);
}

// ---- how it is seen

void KTEClothItem::SetFullOpaque() { Preview::SetAlpha(gameObject, 1); }

void KTEClothItem::StartFadeOut() {
    // A fade still running the other way would fight over the same alpha.
    StopAllRoutines();
    StartRoutine(Preview::Fade(gameObject, Preview::kFaint));
}

void KTEClothItem::StartFadeIn() {
    StopAllRoutines();
    StartRoutine(Preview::Fade(gameObject, 1));
}

void KTEClothItem::GeneratePreview(KTSocket* socket) {
    auto* copy = Preview::Of(Draggable(), socket->transform);
    temporaryCloth = copy->gameObject->Get<Self>();
    KTUtilities::SocketTagTransform(socket, copy);
    bool isOutfitSocket = socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharOutfit);
    // An outfit shows its state pictures only on the outfit socket. Elsewhere the copy shows its
    // plain main picture instead.
    if (auto outfit = copy->Get<KTEClothing>(); outfit && !isOutfitSocket) {
        if (auto picture = temporaryCloth->GetSpriteRenderer()) picture->SetEnabled(true);
        outfit->CurrentStateObjects().HideAll();
    }
    temporaryCloth->StartFadeIn();
    copy->SetActive(true);
}

// Removes every preview under the socket, whichever garment made it, while DestroyPreview removes
// only this garment's own copy.
void KTEClothItem::ClearSocketOfPreviews(KTSocket* socket) {
    for (auto* child : socket->transform->Children())
        if (Preview::IsPreview(child->gameObject)) Destroy(child->gameObject);
}

void KTEClothItem::DestroyPreview() {
    if (temporaryCloth) DestroyNow(temporaryCloth->gameObject);
}

void KTEClothItem::ActivateOriginalRenderers() {
    // The list is emptied as it is read, so a second call does nothing. Pictures destroyed in the
    // meantime are skipped.
    for (auto& picture : std::exchange(originalRenderers, {})) {
        if (!picture) continue;
        picture->SetEnabled(true);
        picture->SetAlpha(1);
    }
}

// ---- over, in and out of sockets

void KTEClothItem::OnOverSocketEnter(KTSocket* socket) {
    // The override only allows a preview here. OnOverSocketRecieve still asks for a matching tag
    // before the garment counts as worn.
    if (!CheckSocket(socket->socketTag.name) && !overrideSocketTagCheck) return;
    auto character = socket->Above<KTECharacterController>();
    StartFadeOut();
    auto hats = character ? character->socketData.hat : nullptr;
    // A garment that doesn't show under a hat gets no preview while a hat is worn, so
    // temporaryCloth must not be used below in that case.
    bool isUnderHat = !ShowsUnderHat() && hats && hats->Count() > 0;
    if (!isUnderHat) GeneratePreview(socket);
    originalRenderers = Preview::HideContentOf(socket);
    if (character && !isUnderHat) temporaryCloth->SetLocalPositionZ(0);
}

void KTEClothItem::OnOverSocketExit(KTSocket* socket) {
    ClearSocketOfPreviews(socket);
    DestroyPreview();
    StartFadeIn();
    ActivateOriginalRenderers();
}

void KTEClothItem::OnOverSocketRecieve(KTSocket* socket) {
    SetStackable(false);
    ClearSocketOfPreviews(socket);
    currentCharacter = nullptr;
    // In a socket of another kind the garment only stops being stackable. Its colliders stay as
    // they are and nothing listens for its removal.
    if (!CheckSocket(socket->socketTag.name)) return;
    StopAllRoutines();
    ActivateOriginalRenderers();
    Draggable()->Physics()->UpdateDragCollider(false, true);
    SetFullOpaque();
    SetLocalPositionZ(0);
    currentCharacter = socket->Above<KTECharacterController>();
    if (!currentCharacter) currentMannequin = socket->Above<KTECharacterMannequin>();
    SetCollidersEnabled(false);
    // This must go with switching off the colliders, since RemovedFromSocket switches them on
    // again.
    Listen(socket->OnRemovedObject, &Self::RemovedFromSocket);
}

void KTEClothItem::SetCollidersEnabled(bool areEnabled) {
    Draggable()->Physics()->DraggableCollider()->SetEnabled(areEnabled);
    Draggable()->Physics()->SupportCollider()->SetEnabled(areEnabled);
}

void KTEClothItem::OnRemovedFromSocket(KTSocket* socket) {
    SetStackable(true);
    ClearSocketOfPreviews(socket);
}

void KTEClothItem::RemovedFromSocket(Object* sender, KTDraggableObject* thing) {
    auto* socket = As<KTSocket>(sender);
    // The socket reports whatever leaves it, so other things are ignored and the listening goes
    // on.
    if (!socket || thing != Draggable()) return;
    Unlisten(socket->OnRemovedObject, &Self::RemovedFromSocket);
    Draggable()->Physics()->UpdateColliders();
    SetCollidersEnabled(true);  // also when it hung on a peg
    if (!currentCharacter && !socket->Above<KTECharacterMannequin>()) return;
    Draggable()->dropSoundVolume = 1;
    // A garment that is being carried doesn't fall, nor does one from a mannequin.
    if (!currentCharacter || thing->IsMoving()) return;
    FallPastWearer();
    currentCharacter = nullptr;
}

// True if another piece of clothing lies or falls at this place.
static bool IsTaken(float x, const KTDraggableObject* thing, const KTDraggableObject* wearer) {
    constexpr float kWidth = 0.5f, kHeight = 4;  // units to each side
    for (auto* component : ComponentIndex::All(TypeOf<KTDraggableObject>())) {
        auto* cloth = static_cast<KTDraggableObject*>(component);
        // Only garments lying or falling freely take up room, not those worn, carried or inactive.
        bool isLoose = cloth != thing && cloth->Active() && !cloth->HaveASocketParent() && !cloth->IsMoving();
        if (!isLoose || !cloth->Get<IWearable>()) continue;
        // Height is measured from the wearer's place, so a garment still falling beside the wearer
        // counts too.
        Vector2 away = cloth->WorldPosition() - Vector2(x, wearer->WorldPosition().y);
        if (std::abs(away.x) < kWidth && std::abs(away.y) < kHeight) return true;
    }
    return false;
}

void StepAside(KTDraggableObject* thing, const KTDraggableObject* wearer) {
    constexpr float kBeside = 0.9f, kNext = 0.7f, kReach = 4;
    constexpr int kPlaces = 8;
    Vector2 feet = wearer->WorldPosition();
    if (Distance(thing->WorldPosition(), feet) > kReach) return;  // it has gone back to its place
    auto ground = wearer->transform->Parent();
    bool isFloor = ground && ground->gameObject->Get<PolygonCollider2D>();  // elsewhere there may be walls
    float side = feet.x > KTCameraBounds::Instance()->Rect().x ? -1 : 1;    // towards the middle of the view
    float nearest = isFloor ? feet.x + side * kBeside : thing->WorldPosition().x;
    float x = nearest;
    // Tries places 0.7 apart, wider than the 0.5 that IsTaken checks, so a garment in one place
    // doesn't block the next. With feet at 2 and side -1 it tries 1.1, then 0.4, then -0.3. After
    // seven taken places it settles for the last, 4.9 from the first, without checking it.
    for (int place = 1; place < kPlaces && IsTaken(x, thing, wearer); ++place)
        x = nearest + side * kNext * float(place);
    if (x != thing->WorldPosition().x) thing->SetWorldPositionX(x);
}

void KTEClothItem::FallPastWearer() {
    // The wearer is captured because RemovedFromSocket clears currentCharacter right after this
    // call. The conditions are tested again, as the garment may have been picked up or put in a
    // socket by then.
    After(0, [this, wearer = currentCharacter] {  // once the socket has let go of it
        auto thing = Draggable();
        if (!wearer || !thing->Active() || thing->HaveASocketParent() || thing->IsMoving()) return;
        auto body = wearer->DraggableObject();
        StepAside(thing, body);
        Bounds outline = body->Physics()->DraggableCollider()->GetBounds();
        Bounds feet = body->Physics()->SupportCollider()->GetBounds();
        // The interval covers both of the wearer's colliders. If they span 0.5 to 3 and 0.4 to
        // 0.6, it runs from 3 down to 0.39.
        bool falls = thing->IgnoreHeightInterval(std::max(outline.Max().y, feet.Max().y),
                                                 std::min(outline.Min().y, feet.Min().y) - 0.01f, body);
        if (!falls) return;
        thing->Physics()->SetKinematic(false);  // it may lie on the floor behind already
        thing->StartFalling();
    });
}

void KTEClothItem::OnPointerDown(Vector2) {
    // With the wearer forgotten, a garment that a finger takes out of its socket doesn't start to
    // fall in RemovedFromSocket.
    currentCharacter = nullptr;
    Draggable()->Physics()->UpdateDragCollider();
}

// Runs wherever the garment is let go. Both calls do nothing if the preview and the hidden
// pictures were already dealt with.
void KTEClothItem::OnPointerUp(Vector2) {
    DestroyPreview();
    ActivateOriginalRenderers();
}
