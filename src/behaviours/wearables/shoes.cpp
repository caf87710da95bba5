/*
 * Moves a pair of shoes between three states: carried, shown as a preview over a shoes socket, and
 * worn by a person or a mannequin. ActAsPreview serves both the preview and the real wearing: it
 * finds the wearer, resets the transform, lets ToCharacterState place the two pictures and has the
 * body sort them. The preview is a second KTEShoes with a wearer of its own, so the held pair
 * isn't treated as worn while it hovers. Putting on ends with OnEquip; taking off raises OnUnequip
 * before the wearer is forgotten.
 */
#include "behaviours/wearables/shoes.h"

#include "behaviours/characters/body_order.h"
#include "behaviours/characters/character_data_holder.h"
#include "behaviours/characters/mannequin.h"
#include "behaviours/wearables/cloth_item.h"
#include "behaviours/wearables/leg_cast.h"
#include "behaviours/wearables/preview.h"
#include "core/basics/saving.h"
#include "core/script.h"

DESCRIBE(KTEShoes, shoesStates, behindClothing);
EVENTS(KTEShoes, OnEquip, OnUnequip);
METHODS(KTEShoes, ToCharacterState, AddToSocket);
DESCRIBE(KTEShoes::ShoesStates, LeftRenderer, RightRenderer);
DESCRIBE(KTEShoesPositionHandler, shoeModules);
DESCRIBE(KTEShoesPositionHandler::ShoeModule, bodyType, gender, state, rightOffset, leftOffset, rightRotation,
         leftRotation);

bool IsShoesSocket(const KTSocket* socket) {
    return socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharShoes);
}

// ---- poses

static void PutDown(const Ref<SpriteRenderer>& shoe, Vector3 position, float degrees) {
    shoe->SetEnabled(true);
    shoe->SetFlip(false, false);
    shoe->transform->SetLocalPosition(position);
    shoe->transform->SetLocalScale({1, 1, 1});
    shoe->transform->SetEuler({0, 0, degrees});
}

void KTEShoes::ShoesStates::DragSetup() const {
    PutDown(LeftRenderer, {0.33f, 0, -0.01f}, 10);
    PutDown(RightRenderer, {0.1f, 0, 0}, 4);
}

// Mirrors the left picture sideways and leaves the vertical flips as they are.
void KTEShoes::ShoesStates::NormalSetup() const {
    LeftRenderer->SetEnabled(true);
    RightRenderer->SetEnabled(true);
    LeftRenderer->SetFlip(true, LeftRenderer->FlipY());
    RightRenderer->SetFlip(false, RightRenderer->FlipY());
}

void KTEShoes::ShoesStates::SleepSetup() const {
    LeftRenderer->SetFlip(false, false);
    RightRenderer->SetFlip(false, false);
}

// The left shoe's flips serve as the mark: NormalSetup mirrors it, DragSetup clears both flips.
bool KTEShoes::ShoesStates::IsDragSetup() const { return !LeftRenderer->FlipX() && !LeftRenderer->FlipY(); }

void KTEShoesPositionHandler::SetProperties(const KTEShoes& shoes) const {
    auto wearer = shoes.Character();
    // No correction applies to sleepers, not even from a module whose state is Sleeping.
    if (wearer->charState() == CharState::Sleeping) return;
    auto move = [](const Ref<SpriteRenderer>& shoe, Vector2 offset, float degrees) {
        shoe->transform->SetLocalPosition(shoe->transform->LocalPosition() + Vector3(offset));
        shoe->transform->SetLocalEuler(shoe->transform->LocalEuler() + Vector3(0, 0, degrees));
    };
    for (auto& module : shoeModules) {
        bool fitsGender = wearer->bodyType != CharacterBodyType::Adult || module.gender == wearer->gender;
        if (module.bodyType != wearer->bodyType || module.state != wearer->charState() || !fitsGender) continue;
        move(shoes.shoesStates.RightRenderer, module.rightOffset, module.rightRotation);
        move(shoes.shoesStates.LeftRenderer, module.leftOffset, module.leftRotation);
    }
}

// A person's layout comes first, then a mannequin's fixed places; loose shoes get neither.
void KTEShoes::ToCharacterState() {
    auto& [left, right] = shoesStates;
    if (character) {
        if (auto& layout = KTECharacterDataHolder::Instance()) layout->GetData(this);
        if (auto handler = Get<KTEShoesPositionHandler>()) handler->SetProperties(*this);
    } else if (mannequin) {
        shoesStates.NormalSetup();
        auto put = [](const Ref<SpriteRenderer>& shoe, Vector2 position, float degrees) {
            shoe->transform->SetLocalPosition(Vector3(position));
            shoe->transform->SetLocalEuler({0, 0, degrees});
        };
        put(left, mannequin->leftShoePos, mannequin->leftShoeRot);
        put(right, mannequin->rightShoePos, mannequin->rightShoeRot);
    }
    auto feet = Above<KTSocket>();
    if (!feet) return;
    // This has to come last, because NormalSetup switches both pictures on again.
    for (auto* cast : feet->gameObject->AllWithin<KTELegCast>()) {  // a foot with a cast has no shoe
        if (!cast->IsOnFoot()) continue;
        auto& shoe = cast->left ? left : right;
        shoe->SetEnabled(false);
    }
}

// ---- previews

// Loose shoes that aren't mirrored keep their places until a finger takes them.
void KTEShoes::Awake() {
    if (!shoesStates.IsDragSetup()) shoesStates.DragSetup();
    Preview::SetAlpha(gameObject, 1);  // may be saved while they fade back
    Draggable()->Physics()->UpdateColliders();
}

void KTEShoes::OnPointerDown(Vector2) {
    // Worn shoes keep their pose when touched; only loose ones are set side by side.
    if (character || mannequin) return;
    shoesStates.DragSetup();
    Draggable()->Physics()->UpdateColliders();
}

void KTEShoes::ActAsPreview(KTSocket* socket, bool active) {
    // A mannequin is looked for only if no person is found, so at most one of the two is set. With
    // `active` false both become null.
    character = active ? socket->Above<KTECharacterController>() : nullptr;
    mannequin = active && !character ? socket->Above<KTECharacterMannequin>() : nullptr;
    // Clears what is left from carrying, so that the places set next count from the parent.
    transform->SetLocalPosition({});
    SetLocalRotation(0);
    SetScale({1, 1});
    ToCharacterState();
    Draggable()->UpdateSorting(BodyOrder::kShoes, SpriteLayer::S_INTERACTIVE);
    if (auto* body = BodyAround(socket)) body->SortShoesAndGloves(nullptr, active ? this : nullptr);
}

void KTEShoes::OnOverSocketEnter(KTSocket* socket) {
    if (!IsShoesSocket(socket)) return;
    preview = Preview::Of(Draggable(), Preview::PlaceIn(socket, Draggable()))->Get<KTEShoes>();
    preview->ActAsPreview(socket, true);
    // The copy is a child of the socket's place but not its content, so only the pair already worn
    // is hidden.
    originalRenderers = Preview::HideContentOf(socket);
    Preview::StartFade(this, fade, Preview::kFaint);
}

// Also called when there is no preview; then the list is empty and nothing happens. The copy is
// destroyed at once, so the sorting in OnOverSocketExit no longer meets it.
void KTEShoes::EndPreview() {
    Preview::ShowAgain(originalRenderers);
    if (preview) DestroyNow(preview->gameObject);
}

void KTEShoes::OnOverSocketExit(KTSocket* socket) {
    // Without a preview, as over sockets for other things, there is nothing to sort or fade back.
    if (!preview) return;
    EndPreview();
    if (auto* body = BodyAround(socket)) body->SortShoesAndGloves();
    Preview::StartFade(this, fade, 1);
}

void KTEShoes::OnPointerUp(Vector2) { EndPreview(); }

// ---- on feet

// Keeps a standing wearer on the same ground, because the new soles may be thicker or thinner.
static void StandOnSoles(const Ref<KTECharacterController>& wearer) {
    auto body = wearer->DraggableObject();
    if (body->HaveASocketParent() || body->IsMoving()) return;
    // Must be measured before RefitSupport. If the bottom was at 1.0 and thicker soles bring it to
    // 0.8, the wearer is raised by 0.2.
    float ground = body->Physics()->SupportBottom();
    wearer->RefitSupport();
    if (Saving::IsLoading()) return;  // they stood on these soles before
    body->SetWorldPositionY(body->WorldPosition().y + ground - body->Physics()->SupportBottom());
}

void KTEShoes::OnOverSocketRecieve(KTSocket* socket) {
    if (!IsShoesSocket(socket) || !BodyAround(socket)) return;
    // A fade that still runs would pull the alpha away from 1 again.
    fade.Stop();
    Preview::SetAlpha(gameObject, 1);
    ActAsPreview(socket, true);
    // Off on people, so a finger can't grab the shoes there; on for mannequins, where it is also
    // refitted below.
    Draggable()->Physics()->DraggableCollider()->SetEnabled(!character);
    Draggable()->Physics()->SupportCollider()->SetEnabled(false);
    if (character) {
        Listen(character->OnStateChanged, &Self::HandleOnStateChangedCharacter);
        StandOnSoles(character);
    } else {
        Draggable()->Physics()->UpdateDragCollider();
    }
    Listen(socket->OnRemovedObject, &Self::HandleOnRemovedObject);
    // Comes last, because listeners ask for Character(), as the rollerblades do.
    OnEquip(this);
}

void KTEShoes::HandleOnRemovedObject(Object* sender, KTDraggableObject* thing) {
    // The socket reports each thing that leaves it, not just this pair.
    if (thing != Draggable()) return;
    Unlisten(As<KTSocket>(sender)->OnRemovedObject, &Self::HandleOnRemovedObject);
    // Taken before the pose changes, so the shoes keep their height: if the bottom goes from 0.5
    // to 0.42, they are raised by 0.08.
    float ground = thing->Physics()->SupportBottom();
    shoesStates.DragSetup();
    thing->Physics()->UpdateColliders();
    SetWorldPositionY(WorldPosition().y + ground - thing->Physics()->SupportBottom());
    thing->Physics()->DraggableCollider()->SetEnabled(true);
    thing->Physics()->SupportCollider()->SetEnabled(true);
    if (character) {
        Unlisten(character->OnStateChanged, &Self::HandleOnStateChangedCharacter);
        StandOnSoles(character);
        // Waits until it is clear whether a finger or another socket has taken the shoes; only a
        // pair left lying steps aside. The wearer is captured because `character` is cleared below
        // before this runs.
        After(0, [this, wearer = character] {
            if (wearer && !Draggable()->IsMoving() && !Draggable()->HaveASocketParent())
                StepAside(Draggable().get(), wearer->DraggableObject().get());
        });
    }
    OnUnequip(this);  // listeners may ask who wore them
    character = nullptr;
    mannequin = nullptr;
}
