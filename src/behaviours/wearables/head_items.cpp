/*
 * Swaps the pictures of head and neck wear between worn, folded and hanged, and keeps the wearer's
 * head in step. Pointer and socket events choose a state, ChangeState shows its sprite and refits
 * the colliders, and AdjustHead then has the character or mannequin sort its hat, mask and wig. A
 * worn mask can also close the glasses socket, and remembers that it did so in order to open it
 * again. Food that is eaten up can release a mask, which is moved out of it or copied.
 */
#include "behaviours/wearables/head_items.h"

#include "behaviours/characters/mannequin.h"
#include "behaviours/food/food_item.h"
#include "core/game/identifier.h"
#include "core/game/utilities.h"

DESCRIBE(PicturedClothItem);
METHODS(PicturedClothItem, SetBase, SetFolded, SetHanged);
METHOD_AS(PicturedClothItem, ChangeState,
          [](PicturedClothItem& item, std::optional<KTEClothItem::BaseClothState> state) {
              item.ChangeState(state.value_or(item.dragState));
          });
DESCRIBE(KTEHat, hatStates, effect, forceMaskBack, discardWhenSleeping);
DESCRIBE(KTEHat::HatState, normal, folded, hanged);
DESCRIBE(KTEMask, blockMouth, maskStates, maskInFront, singleState, keepHairAndWig, discardGlasses,
         disabledGlassesSocket, charSocket)
    .ContentOnly({"charSocket"});
DESCRIBE(KTEMask::MaskState, normal, folded, hanged);

// A state other than FOLDED and HANGED gets the normal picture. It returns a reference so that
// ChangeState can fill in a missing one.
Ref<Sprite>& WornSprites::Of(KTEClothItem::BaseClothState state) {
    using enum KTEClothItem::BaseClothState;
    if (state == FOLDED) return folded;
    return state == HANGED ? hanged : normal;
}

// ---- looks

void PicturedClothItem::Start() {
    auto socket = Above<KTSocket>();
    bool isNewCopy = !socket && GetName().find("(Clone)") != std::string::npos;
    if (isNewCopy || Draggable()->IsMoving()) return;  // looks like its original
    // In a socket where it isn't worn, StateAtStart decides: a mask begins hanged there, but
    // folded if it is in no socket at all.
    ChangeState(socket && IsWornIn(socket) ? BaseClothState::NORMAL : StateAtStart(socket));
}

void PicturedClothItem::ChangeState(BaseClothState state) {
    if (!spriteRenderer) return;
    auto& look = Look(state);
    auto& worn = Look(BaseClothState::NORMAL);
    // This writes into the item's own field, so the first call keeps the sprite that content
    // shows. It must come before SetSprite, or a folded picture could be stored as the worn one.
    // For NORMAL, `look` is the same field and is filled too.
    if (!worn) worn = spriteRenderer->GetSprite();
    spriteRenderer->SetSprite(look ? look : worn);
    Draggable()->Physics()->UpdateColliders();
}

void PicturedClothItem::OnPointerDown(Vector2 position) {
    Super::OnPointerDown(position);
    ShowCarried();
}

void PicturedClothItem::OnPointerUp(Vector2 position) {
    auto socket = Draggable()->CurrentSocketParent();
    ChangeState(socket && IsWornIn(socket) ? BaseClothState::NORMAL : BaseClothState::FOLDED);
    Super::OnPointerUp(position);
}

void PicturedClothItem::OnOverSocketEnter(KTSocket* socket) {
    if (!IsWornIn(socket)) return;
    ChangeState(BaseClothState::NORMAL);
    Super::OnOverSocketEnter(socket);
    // The item is still in the finger, so it is passed along explicitly. OnOverSocketExit takes
    // that back by asking for the things in the sockets again.
    AdjustHead(socket, Wearing::AlsoThis);
}

void PicturedClothItem::OnOverSocketExit(KTSocket* socket) {
    if (!IsWornIn(socket)) return;
    ShowCarried();
    Super::OnOverSocketExit(socket);
    AdjustHead(socket, Wearing::ThingsInSockets);
}

void PicturedClothItem::OnOverSocketRecieve(KTSocket* socket) {
    Super::OnOverSocketRecieve(socket);
    ChangeState(IsWornIn(socket) ? BaseClothState::NORMAL : BaseClothState::FOLDED);
    if (!IsWornIn(socket)) return;
    // Only the sign of x survives: a scale of -0.8 becomes -1, and 0.8 becomes 1.
    SetScale({std::copysign(1.f, Scale().x), 1});  // as large as the head needs it, and still mirrored
    AdjustHead(socket, Wearing::ThingsInSockets);
    // While it is still growing back, the head is adjusted now and once more when the socket
    // reports the end.
    if (Draggable()->IsGrowingBack()) ListenOnce(socket->OnGrownBack, &Self::HandleGrownBack);
    Draggable()->Physics()->DraggableCollider()->SetEnabled(true);  // the other one stays off: it stands on nothing
}

void PicturedClothItem::OnRemovedFromSocket(KTSocket* socket) {
    Super::OnRemovedFromSocket(socket);
    ChangeState(BaseClothState::FOLDED);
    if (IsWornIn(socket)) AdjustHead(socket, Wearing::ThingsInSockets);
}

// ---- hats and masks

void PicturedClothItem::SortHead(const KTSocket* socket, const KTEHat* hat, const KTEMask* mask, const KTEWig* wig) {
    // For a socket on neither a character nor a mannequin, nothing happens.
    if (auto character = socket->Above<KTECharacterController>())
        character->SortHatMaskAndWig(hat, mask, wig);
    else if (auto mannequin = socket->Above<KTECharacterMannequin>())
        mannequin->SortHatAndMask(hat, mask, wig);
}

void KTEHat::AdjustHead(KTSocket* socket, Wearing wearing) {
    SortHead(socket, wearing == Wearing::AlsoThis ? this : nullptr, nullptr, nullptr);
}

void KTEHat::ShowCarried() {
    ChangeState(BaseClothState::FOLDED);  // for the size of its collider
    // Set directly, because ChangeState would fit the colliders to this picture again. The call
    // above has already filled in a missing normal picture.
    if (spriteRenderer) spriteRenderer->SetSprite(hatStates.normal);
}

// The base class switches to the worn picture and its collider. While the hat is still in the
// finger, this puts the folded collider back.
void KTEHat::OnOverSocketEnter(KTSocket* socket) {
    Super::OnOverSocketEnter(socket);
    if (IsWornIn(socket)) ShowCarried();
}

void KTEMask::AdjustHead(KTSocket* socket, Wearing wearing) {
    SortHead(socket, nullptr, wearing == Wearing::AlsoThis ? this : nullptr, nullptr);
}

static Ref<KTSocket> GlassesBeside(const KTSocket* mask) {
    auto* body = BodyAround(mask);
    return body ? body->glasses : nullptr;
}

void KTEMask::OnOverSocketRecieve(KTSocket* socket) {
    if (!IsWornIn(socket)) return;  // it stays hanged or folded
    Super::OnOverSocketRecieve(socket);
    auto glasses = discardGlasses ? GlassesBeside(socket) : nullptr;
    if (!glasses) return;
    glasses->DiscardAll();
    // If the collider is off already, something else closed it. The flag then stays false, and
    // taking off this mask won't open the socket.
    if (!glasses->Collider()->Enabled()) return;
    glasses->Collider()->SetEnabled(false);
    disabledGlassesSocket = true;
}

void KTEMask::OnRemovedFromSocket(KTSocket* socket) {
    Super::OnRemovedFromSocket(socket);
    if (!disabledGlassesSocket) return;
    disabledGlassesSocket = false;
    if (auto glasses = GlassesBeside(socket)) glasses->Collider()->SetEnabled(true);
}

namespace {

// On food with a mask inside. When the food is eaten up, the mask is left.
class KTEMaskSpawn : public KTBehaviour {
    COMPONENT(KTEMaskSpawn, KTBehaviour)
    Ref<KTDraggableObject> maskToSpawn;  // inactive inside of the food until then

    void Start() override {
        if (auto food = Get<KTEFoodItem>()) Listen(food->OnConsumed, &Self::HandleConsumed);
    }

    void HandleConsumed() {
        if (!maskToSpawn) return;
        // The first time, the mask is inactive and is used itself. If it is worn or moving the
        // next time, a copy is made. If it just lies about, the same mask is moved to the food
        // again.
        if (maskToSpawn->Active() && (maskToSpawn->CurrentSocketParent() || maskToSpawn->IsMoving())) {
            maskToSpawn = Instantiate(maskToSpawn.get());  // the last mask is in use
            // The copy would otherwise share the identity of the mask that is in use.
            // `maskToSpawn` now means the copy, so the next check looks at that one.
            KTIdentifier::AssignNewIDs(maskToSpawn->gameObject);
        }
        auto mask = maskToSpawn;
        // It has to leave the food before it can be active on its own, whatever becomes of the
        // food.
        KTUtilities::SetParent(mask, nullptr);
        mask->transform->SetPosition(WorldPosition3());
        mask->SetActive(true);
        mask->Physics()->SwitchOn();  // the copy of a worn mask has its colliders off
        mask->BeginDrop();
    }
};
DESCRIBE(KTEMaskSpawn, maskToSpawn).NotSaved();

// ---- neck and glasses

// A scarf, a necklace or a tie.
class KTENeck : public PicturedClothItem {
    COMPONENT(KTENeck, PicturedClothItem)
    struct NeckState : WornSprites {
        RECORD(NeckState)
    };
    NeckState hatStates;
    bool singleState = false;  // true: the same look in every state

    void Awake() override { type = ClothType::NECK; }

  protected:
    Ref<Sprite>& Look(BaseClothState state) override {
        return hatStates.Of(singleState ? BaseClothState::NORMAL : state);
    }
};
DESCRIBE(KTENeck, hatStates, singleState);
DESCRIBE(KTENeck::NeckState, normal, folded, hanged);

// Glasses. They look the same everywhere.
class KTEGlasses : public PicturedClothItem {
    COMPONENT(KTEGlasses, PicturedClothItem)
    Ref<Sprite> normal;

    void Awake() override { type = ClothType::GLASSES; }

  protected:
    // Every state shares this field, so ChangeState keeps the same sprite, but still fills the
    // field from the renderer if content left it empty.
    Ref<Sprite>& Look(BaseClothState) override { return normal; }
};
DESCRIBE(KTEGlasses, normal);

}  // namespace
