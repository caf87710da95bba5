/*
 * Switches pets' clothes between the folded picture and the look that fits the wearer's kind and
 * pose. Socket events drive this: entering a socket finds the wearer and puts a preview copy
 * there, leaving it destroys the copy and forgets the wearer, and being received makes the thing
 * itself the worn one, which then follows the pet's poses. The fields pet and manequin link these
 * steps: ShowLook reads them, so they must be set or cleared before UpdateLook runs.
 */
#include "behaviours/pets/wearable.h"

#include "behaviours/wearables/preview.h"
#include "core/game/utilities.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

DESCRIBE(KTEPetMannequin, bodyType, outfitState, socketData);
DESCRIBE_WITH_UNUSED(KTEPetWearable, UNUSED_FIELD(KTSocketTag, type), folded, worn);
METHODS(KTEPetWearable, UpdateLook, UpdateLookToFolded, StartFadeIn, StartFadeOut);
DESCRIBE(KTEPetWearable::PetWearableVariants, petType, wearableStand, wearableSit);

void KTEPetMannequin::Awake() {
    if (socketData.outfit) Listen(socketData.outfit->OnRemovedObject, &Self::RemoveItem);
}

CharState KTEPetMannequin::Pose() const {
    switch (outfitState) {
        case KTEClothing::ClothStateType::Standing: return CharState::Standing;
        case KTEClothing::ClothStateType::Sitting: return CharState::Sitting;
        // None equals neither of the two states that ShowLook tests, so no variant is switched on.
        default: return CharState::None;
    }
}

void KTEPetMannequin::RemoveItem(KTDraggableObject* thing) {
    if (auto outfit = thing->Get<KTEPetWearable>()) outfit->UpdateLook(true);
    // A thing that is already moving is left to its movement; only one at rest has to start its
    // drop here.
    if (!thing->IsMoving()) thing->BeginDrop();
    thing->ResetTransScaleAndRotationToDefault();
}

void KTEPetWearable::Awake() { Draggable()->socketIgnoreInterogations.Add(this, &Self::ShouldIgnoreSocket); }

bool KTEPetWearable::ShouldIgnoreSocket(KTSocket* socket) {
    auto wearer = socket->Above<KTEPetController>();
    // With looks for Dog and Cat only, a socket on a Bird is ignored. A socket without a pet above
    // it is not refused here.
    return wearer && std::ranges::none_of(worn, [&](auto& v) { return v.petType == wearer->bodyType; });
}

// ---- look

bool KTEPetWearable::CheckBodyTypeAndState(PetBodyType bodyType, CharState state) const {
    // A pet decides alone; the mannequin is asked only when there is no pet.
    if (pet) return bodyType == pet->bodyType && state == pet->charState();
    return manequin && bodyType == manequin->bodyType && state == manequin->Pose();
}

GameObject* KTEPetWearable::ShowLook() {
    SetShown(folded, !pet && !manequin);
    GameObject* shown = nullptr;
    for (auto& variant : worn) {
        if (!variant.wearableStand && !variant.wearableSit) LogError("Missing Wearable object : ", this);
        for (auto& [look, state] : {std::pair(variant.wearableStand, CharState::Standing),
                                    std::pair(variant.wearableSit, CharState::Sitting)}) {
            // Kinds can share one look object. If Dog and Cat share it and a Dog wears it, the Dog
            // entry switches it on, and without this test the Cat entry after it would switch it
            // off again.
            if (!look || look == shown) continue;
            look->SetActive(CheckBodyTypeAndState(variant.petType, state));
            if (look->ActiveSelf()) shown = look;
        }
    }
    return shown;
}

void KTEPetWearable::UpdateLook(bool doPhysics) {
    auto* shown = ShowLook();
    // A preview stops here, so it leaves its colliders and sorting order alone.
    if (!doPhysics) return;
    if (pet) {
        Draggable()->SetSortingOrder(pet->DraggableObject()->SortingOrder());
    } else if (auto stand = GetFrom<SortingGroup>(manequin)) {
        stand->SetSortingLayer("S_INTERACTIVE");
        Draggable()->SetSortingOrder(stand->SortingOrder());
    }
    // A sleeping pet keeps its clothes, though they are unseen. A mannequin gives them back, or they would be lost.
    bool canBeTaken = shown ? bool(shown->Within<SpriteRenderer>(Inactive::Include)) : !pet;
    // With a look shown, it can be taken if that look has a sprite, even an inactive one. With
    // none shown, it can be taken unless a pet wears it.
    Draggable()->Physics()->DraggableCollider()->SetEnabled(canBeTaken);
    Draggable()->Physics()->UpdateColliders();
}

// Doesn't ask who the wearer is: over a socket, pet or manequin is already set, and ShowLook would
// hide the folded picture that the finger is still holding.
void KTEPetWearable::UpdateLookToFolded() {
    SetShown(folded, true);
    for (auto& variant : worn) {
        for (auto& look : {variant.wearableStand, variant.wearableSit}) SetShown(look, false);
    }
    StartFadeIn();
}

void KTEPetWearable::StartFadeIn() {
    // Otherwise a fade in the other direction would go on writing the alpha of the same object.
    StopAllRoutines();
    StartRoutine(YFadeIn());
}

void KTEPetWearable::StartFadeOut() {
    StopAllRoutines();
    StartRoutine(YFadeOut());
}

// Pets' clothes don't use Preview::Fade: here each fade-in begins faint, and the fade-out is slower. The fade-out also
// ends as soon as a socket has taken the thing.
Routine KTEPetWearable::YFadeIn() {
    for (float alpha = Preview::kFaint; alpha < 1;) {
        // The min makes the last step land on 1, which also ends the loop. At 8 per second, even a
        // fade from 0 would take only an eighth of a second.
        Preview::SetAlpha(gameObject, alpha = std::min(alpha + 8 * Time::Delta(), 1.f));
        co_await NextFrame();
    }
}

Routine KTEPetWearable::YFadeOut() {
    for (float alpha = 1; alpha > Preview::kFaint && !KTUtilities::HasParent(this);) {
        Preview::SetAlpha(gameObject, alpha -= 2 * Time::Delta());
        co_await NextFrame();
    }
}

// ---- on a body

static bool IsCollar(const KTSocket* socket) { return socket->socketTag == "Pets\\PetWearCollar"; }

// A collar lies among the layers of the body: behind the head, in front of an outfit.
static void SetSortedAmongBody(KTSocket* socket, KTDraggableObject* collar, bool isWorn) {
    if (!IsCollar(socket)) return;
    // The socket's own group comes back only when nothing is left in it, while the collar's comes
    // back as soon as it isn't worn.
    socket->SortingGroup()->SetEnabled(!isWorn && socket->Count() == 0);
    collar->SortingGroup()->SetEnabled(!isWorn);
}

bool KTEPetWearable::FindWearer(KTSocket* socket) {
    // Both fields are overwritten, also with null, so no wearer from an earlier socket remains.
    pet = socket->Above<KTEPetController>();
    manequin = socket->Above<KTEPetMannequin>();
    return pet || manequin;
}

void KTEPetWearable::Forget(KTSocket* socket) {
    // The order matters: the listener is removed while pet is still known, and UpdateLook comes
    // last, so that it finds no wearer, shows the folded picture and enables the collider.
    if (pet) Unlisten(pet->OnStateChanged, &Self::OnStateChanged);
    SetSortedAmongBody(socket, Draggable(), false);
    pet = nullptr;
    manequin = nullptr;
    UpdateLook(true);
}

void KTEPetWearable::OnPointerDown(Vector2) {
    UpdateLookToFolded();
    Draggable()->Physics()->UpdateColliders();
    Draggable()->SetPointerOffset({});
}

void KTEPetWearable::OnOverSocketEnter(KTSocket* socket) {
    if (!FindWearer(socket)) return;
    // The old pictures are hidden before the copy is made in the same socket, or the copy could be
    // hidden with them.
    originalRenderers = Preview::Hide(socket->gameObject);  // also the socket's own picture
    auto* copy = Preview::Of(Draggable(), socket->transform);
    preview = copy->Get<KTEPetWearable>();
    // The copy has wearer fields of its own, which must be filled before its UpdateLook. The flag
    // makes its Start skip the physics, too.
    preview->isPreview = preview->FindWearer(socket);
    preview->UpdateLook(false);
    KTUtilities::SocketTagTransform(socket, copy);
    SetSortedAmongBody(socket, copy, true);
    UpdateLookToFolded();
    StartFadeOut();
    if (pet) pet->removeShampooPS();
}

void KTEPetWearable::OnOverSocketExit(KTSocket* socket) {
    // Nothing was previewed if the socket had no wearer.
    if (!pet && !manequin) return;
    EndPreview();
    Forget(socket);
    StartFadeIn();
}

void KTEPetWearable::EndPreview() {
    if (preview) DestroyNow(preview->gameObject);
    Preview::ShowAgain(originalRenderers);
}

void KTEPetWearable::OnOverSocketRecieve(KTSocket* socket) {
    if (!FindWearer(socket)) return;
    SetScale({1, 1});  // as large as its place on that body
    SetSortedAmongBody(socket, Draggable(), true);
    if (pet) {
        // Each new pose of the pet now changes the look through UpdateLook, until Forget ends it.
        Listen(pet->OnStateChanged, &Self::OnStateChanged);
        if (socket->socketTag == "Pets\\PetWearOutfit" && !KTSocket::isQuiet) ShouldSendAnalyticsEvent(this);
    }
    UpdateLook(true);
}

void KTEPetWearable::OnRemovedFromSocket(KTSocket* socket) {
    if (pet || manequin) Forget(socket);
}
