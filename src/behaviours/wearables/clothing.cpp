/*
 * Switches an outfit between its folded picture and the look for a body's age and pose while it is
 * dragged, previewed, worn or put on a mannequin. Over an outfit socket, a copy is dressed for the
 * body there and the socket's content is hidden. Once received by a person, the outfit itself
 * follows the pose through OnStateChanged until LeaveWearer. currentSet and clothState describe
 * the look, so UpdateStateObjects has to choose the age before ChangeState shows the pose.
 */
#include "behaviours/wearables/clothing.h"

#include "behaviours/characters/body_order.h"
#include "behaviours/characters/character_data_holder.h"
#include "behaviours/characters/mannequin.h"
#include "behaviours/wearables/preview.h"
#include "core/game/utilities.h"
#include "core/script.h"

DESCRIBE(KTEClothing, babySize, adultSet, childSet, babySet, folded, forceGlovesBack, forceShoesBack);
EVENTS(KTEClothing, onChangedState, onSit, onStand, onFolded, onSleep, onHanged);
METHODS(KTEClothing, ChangeToFolded, HideAll, AddToSocket, Folded, Sitting, Standing, Sleeping, Hanged);
METHOD_AS(KTEClothing, ChangeState,
          [](KTEClothing& outfit, KTEClothing::ClothStateType state) { outfit.ChangeState(state, true); });
DESCRIBE(KTEClothing::StateObjects, standing, sitting);

static bool IsOutfitSocket(const KTSocket* socket) {
    return socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharOutfit);
}

void KTEClothing::StateObjects::Enable(const GameObject* target) const {
    // For babies both entries are the same object after Awake, so both rounds agree on whether it
    // is shown.
    for (auto& look : {standing, sitting}) SetShown(look, look == target);
}

void KTEClothing::StateObjects::ToSit() const {
    // Without a sitting look nothing changes, so the look shown before stays. ToStand does the
    // same.
    if (sitting) Enable(sitting);
}

void KTEClothing::StateObjects::ToStand() const {
    if (standing) Enable(standing);
}

const KTEClothing::StateObjects& KTEClothing::Set(BodySet set) const {
    if (set == BodySet::Adult) return adultSet;
    return set == BodySet::Child ? childSet : babySet;
}

void KTEClothing::Awake() {
    type = ClothType::CLOTH;
    babySet.sitting = babySet.standing;
    // clothState starts as Standing, so this call is not skipped as unchanged.
    ChangeState(ClothStateType::Folded);
    Draggable()->Physics()->UpdateSupportCollider();
    WidenPointerBox();
    // Lets Fits keep the outfit off bodies of the wrong size. While the outfit is disabled, it
    // objects to no socket.
    Draggable()->socketIgnoreInterogations.Add(this, &Self::ShouldIgnoreSocket);
    for (auto* picture : Draggable()->Sprites()->gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) {
        int order = picture->SortingOrder();  // the looks on a body may have parts in front of others
        // An active picture with order 3 moves to kOutfit, while an inactive one keeps its 3.
        // Negative orders stay in both cases.
        if (order == 0 || (order > 0 && picture->gameObject->ActiveInHierarchy()))
            picture->SetSortingOrder(BodyOrder::kOutfit);
    }
}

void KTEClothing::OnEnable() {
    SetFullOpaque();
    // Mannequins use the scale of a male body. An outfit that nobody wears keeps the scale it has.
    if (currentCharacter)
        SetScale(GetScale(currentCharacter->bodyType, currentCharacter->gender));
    else if (auto mannequin = Above<KTECharacterMannequin>())
        SetScale(GetScale(mannequin->bodyType, CharacterGender::Male));
}

// The outfit keeps the wearer's size, also in a save. In its own size it would reach below the feet, into the floor.
void KTEClothing::OnDisable() {
    auto sprites = currentCharacter ? Draggable()->Sprites() : nullptr;
    if (!sprites) return;
    float size = GetScale(currentCharacter->bodyType, currentCharacter->gender);
    // Set directly, because SetScale starts no routine unless the outfit is active and enabled.
    sprites->SetScale({size, size});
}

// ---- looks

void KTEClothing::ChangeState(ClothStateType state, bool forceUpdate) {
    // An unchanged state raises no events and does not restart the sizing, unless the caller
    // forces it.
    if (!forceUpdate && state == clothState) return;
    clothState = state;
    SetStackable(state == ClothStateType::Folded);
    if (state == ClothStateType::Folded) {
        ChangeToFolded();
        onFolded(this);
        Draggable()->Physics()->UpdateDragCollider();
    } else {
        // onStand and onSit are raised before the look is switched, onFolded after it.
        if (state == ClothStateType::Standing) {
            onStand(this);
            CurrentStateObjects().ToStand();
        } else {
            onSit(this);
            CurrentStateObjects().ToSit();
        }
        SetShown(folded, false);
        // Only a person's scale is known here. On a mannequin this begins with 1, and
        // ChangeToCharacter replaces it at once with the right scale.
        SetScale(currentCharacter ? GetScale(currentCharacter->bodyType, currentCharacter->gender) : 1);
    }
    // Raised last, so listeners find the new state and look in place.
    onChangedState(state);
}

void KTEClothing::ChangeToFolded() {
    // Stopped first, or else the routine would write the worn size over the folded picture in the
    // next frames.
    scaling.Stop();
    Draggable()->Sprites()->SetScale({1, 1});
    for (auto* set : {&adultSet, &childSet, &babySet}) set->HideAll();
    SetShown(folded, true);
}

void KTEClothing::HideAll() {
    CurrentStateObjects().HideAll();
    SetShown(folded, false);
}

KTEClothing::BodySet KTEClothing::SetOf(CharacterBodyType body) {
    if (body == CharacterBodyType::Child) return BodySet::Child;
    return body == CharacterBodyType::Baby ? BodySet::Baby : BodySet::Adult;
}

void KTEClothing::UpdateStateObjects(CharacterBodyType body) {
    auto set = SetOf(body);
    if (set == currentSet) return;
    // Hidden before currentSet moves on, because ToStand and ToSit are later called on the new set
    // alone and would leave the old look visible.
    CurrentStateObjects().HideAll();
    currentSet = set;
}

// Dresses the outfit for a person's age and pose. In a pose other than standing or sitting it
// shows the folded picture.
void KTEClothing::ChangeToCharacter(KTECharacterController* character, bool resize) {
    UpdateStateObjects(character->bodyType);
    switch (character->charState()) {
        case CharState::Standing: ChangeState(ClothStateType::Standing); break;
        case CharState::Sitting: ChangeState(ClothStateType::Sitting); break;
        default: ChangeState(ClothStateType::Folded);
    }
    // A caller that has not set currentCharacter needs this, because ChangeState then falls back
    // to a scale of 1.
    if (resize) SetScale(GetScale(character->bodyType, character->gender));
}

void KTEClothing::ChangeToCharacter(KTECharacterMannequin* mannequin) {
    UpdateStateObjects(mannequin->bodyType);
    // Forced, because the pose may be the same as before although UpdateStateObjects has just
    // hidden the look of another age.
    ChangeState(mannequin->outfitState, true);
    SetScale(GetScale(mannequin->bodyType, CharacterGender::Male));
}

float KTEClothing::GetScale(CharacterBodyType type, CharacterGender gender) {
    auto& layout = KTECharacterDataHolder::Instance();
    auto* body = layout ? layout->GetSprites(type, gender) : nullptr;
    // Without a layout or an entry for this body, the pictures keep their own size.
    return body ? body->scale : 1;
}

// Sets the size for 15 frames, because the growth of a dragged thing needs some frames to end.
Routine KTEClothing::UpdateScale(float scale) {
    for (int step = 0; step < 15; ++step) {
        // The item itself goes back to 1, so the body's scale on the pictures is not multiplied by
        // the growth from dragging.
        transform->SetLocalScale({1, 1, 1});
        Draggable()->Sprites()->SetScale({scale, scale});
        co_await NextFrame();
    }
}

void KTEClothing::SetScale(float scale) {
    // At most one sizing routine may run, or two scales would overwrite each other frame by frame.
    scaling.Stop();
    if (ActiveAndEnabled()) scaling = StartRoutine(UpdateScale(scale));
}

// ---- what fingers take

void KTEClothing::WidenPointerBox() {
    // The box is updated before it is widened, so that the factors do not pile up with each press.
    // A box of 1 by 0.5 becomes 1.1 by 1.
    Draggable()->Physics()->UpdateDragCollider();
    if (auto* box = As<BoxCollider2D>(Draggable()->Physics()->DraggableCollider()))
        box->SetSize({box->Size().x * 1.1f, box->Size().y * 2});
}

void KTEClothing::FitPointerBoxTo(CharacterBodyType body) {
    // The number of the body type picks the row, so the rows must keep the order of
    // CharacterBodyType, and its values must stay within 0 to 3.
    static const std::pair<Vector2, Vector2> kSizesAndOffsets[] = {{{1.25f, 1.55f}, {0, -0.75f}},
                                                                   {{0.82409f, 0.8416f}, {0, -0.4208f}},
                                                                   {{0.588f, 0.7108f}, {0.0026f, -0.3616f}},
                                                                   {{0.26f, 0.38f}, {0.003f, -0.21f}}};
    auto* box = As<BoxCollider2D>(Draggable()->Physics()->DraggableCollider());
    if (!box) return;
    auto& [size, offset] = kSizesAndOffsets[int(body)];
    box->SetSize(size);
    box->SetOffset(offset);
}

void KTEClothing::OnPointerDown(Vector2) {
    // From here on, pose changes of the former wearer no longer redress the outfit in the finger.
    LeaveWearer();
    ChangeState(ClothStateType::Folded);
    WidenPointerBox();
    // Measured after folding, so it is the bottom of the folded picture. With the origin at height
    // 2 and the bottom at 1.4, the offset becomes 0.6.
    float bottom = KTUtilities::CalculateBoundsFromRenderers(gameObject).yMin();
    Draggable()->SetPointerOffset({Draggable()->PointerOffset().x, WorldPosition().y - bottom});
}

void KTEClothing::OnPointerUp(Vector2) {
    if (auto mannequin = Above<KTECharacterMannequin>()) {
        FitPointerBoxTo(mannequin->bodyType);
    } else {
        Draggable()->Physics()->UpdateColliders();
    }
    auto socket = Draggable()->CurrentSocketParent();
    // Dropped anywhere but in an outfit socket, it lies folded.
    if (!socket || !IsOutfitSocket(socket)) ChangeState(ClothStateType::Folded);
    if (temporaryCloth) Destroy(temporaryCloth->gameObject);
    ShowOriginalRenderers();
}

// ---- over, in and out of sockets

bool KTEClothing::GetSizeFit(CharacterBodyType type) const {
    bool hasLooks = adultSet.standing || childSet.standing || babySet.standing;
    bool hasOtherPicture = hasLookOfRole || !folded;  // without `folded` it is always seen
    // With adultSet.standing as the only look, teenagers pass but children do not. An outfit
    // without any standing look passes if a role shows it or if it has no folded picture.
    bool isSeen = hasLooks ? bool(Set(SetOf(type)).standing) : hasOtherPicture;
    return babySize == (type == CharacterBodyType::Baby) && isSeen;
}

bool KTEClothing::Fits(const KTSocket* socket) const {
    // Size matters only on a body; sockets for other things take an outfit of any size.
    if (!IsOutfitSocket(socket)) return true;
    if (auto character = socket->Above<KTECharacterController>()) return GetSizeFit(character->bodyType);
    auto mannequin = socket->Above<KTECharacterMannequin>();
    return !mannequin || GetSizeFit(mannequin->bodyType);
}

// Sorts shoes and gloves around this outfit. null: around the one in the socket.
void KTEClothing::SortShoesAndGloves(KTSocket* socket, KTEClothing* outfit) {
    // Does nothing if the socket belongs to no body.
    if (auto* body = BodyAround(socket)) body->SortShoesAndGloves(outfit);
}

void KTEClothing::OnOverSocketEnter(KTSocket* socket) {
    if (!IsOutfitSocket(socket)) return;
    // This outfit is still in the finger, so it is named here instead of the one in the socket.
    SortShoesAndGloves(socket, this);
    StartFadeOut();
    auto* copy = Preview::Of(Draggable(), Preview::PlaceIn(socket, Draggable()));
    auto outfit = copy->Get<KTEClothing>();
    temporaryCloth = outfit;
    if (auto character = socket->Above<KTECharacterController>())
        outfit->ChangeToCharacter(character, true);
    else if (auto mannequin = socket->Above<KTECharacterMannequin>())
        outfit->ChangeToCharacter(mannequin);
    outfit->StartFadeIn();
    originalRenderers = Preview::HideContentOf(socket);
    copy->UpdateSorting(socket->SortingOrder(), socket->SortingLayerID());
    // A sorting group is drawn as one block. Without it, the pictures are sorted one by one
    // against the shoes and gloves of the body.
    copy->SortingGroup()->SetEnabled(false);
    copy->SetLocalPositionZ(0);
}

void KTEClothing::OnOverSocketExit(KTSocket* socket) {
    // OnOverSocketEnter makes a preview only over outfit sockets; without one there is nothing to
    // undo.
    if (!temporaryCloth) return;
    ShowOriginalRenderers();
    StartFadeIn();
    temporaryCloth->SetActive(false);  // or else a new thing would make room for the preview
    Destroy(temporaryCloth->gameObject);
    SortShoesAndGloves(socket, nullptr);
}

void KTEClothing::OnOverSocketRecieve(KTSocket* socket) {
    currentCharacter = nullptr;
    if (!IsOutfitSocket(socket)) return;
    // Ends the fade and the old sizing. It must come before ChangeToCharacter, which may start a
    // new sizing routine.
    StopAllRoutines();
    ShowOriginalRenderers();
    SetFullOpaque();
    SetLocalPositionZ(0);
    if (Ref<KTECharacterController> character = socket->Above<KTECharacterController>()) {
        // Set before ChangeToCharacter, because ChangeState takes the scale from it. That is why
        // no extra resize is asked for below.
        currentCharacter = character;
        Listen(character->OnStateChanged, &Self::CharacterStateChanged);
        SetCollidersEnabled(false);
        ChangeToCharacter(character, false);
        if (!KTSocket::isQuiet) ShouldSendAnalyticsEvent(this);
    } else if (auto mannequin = socket->Above<KTECharacterMannequin>()) {
        // The colliders are not switched off on a mannequin; the pointer box gets a fixed size for
        // the body instead.
        FitPointerBoxTo(mannequin->bodyType);
        ChangeToCharacter(mannequin);
    }
    SortShoesAndGloves(socket, nullptr);
    Draggable()->SortingGroup()->SetEnabled(false);
}

void KTEClothing::OnRemovedFromSocket(KTSocket*) {
    // OnPointerDown has already cleared currentCharacter, so this part is for outfits that leave a
    // person without being pressed.
    if (currentCharacter) {
        SetCollidersEnabled(true);
        // Comes before LeaveWearer, while the wearer is still known.
        if (!Draggable()->IsMoving()) FallPastWearer();
        LeaveWearer();
    }
    ChangeState(ClothStateType::Folded);
    Draggable()->Physics()->UpdateColliders();
    Draggable()->SortingGroup()->SetEnabled(true);
}

void KTEClothing::LeaveWearer() {
    // CharacterStateChanged passes currentCharacter on unchecked, so the listener has to go before
    // the pointer is cleared.
    if (currentCharacter) Unlisten(currentCharacter->OnStateChanged, &Self::CharacterStateChanged);
    currentCharacter = nullptr;
}

void KTEClothing::CharacterStateChanged() { ChangeToCharacter(currentCharacter, false); }

void KTEClothing::ActAsPreview(KTSocket* socket, bool active) {
    if (active) {
        // A preview takes the same path as an outfit that is really put on, so both look alike.
        OnOverSocketRecieve(socket);
        return;
    }
    OnOverSocketExit(socket);
    LeaveWearer();
}

void KTEClothing::ShowOriginalRenderers() { Preview::ShowAgain(originalRenderers); }

namespace {

// Lets content give an outfit all its pictures by one name: wear/NAME is the folded one, outfits/NAME/ has the others.
class OutfitPictures : public Component {
    COMPONENT(OutfitPictures, Component)
    std::string drawn;  // the NAME

    // Runs once the fields are read. With drawn = "coat", the folded picture is wear/coat and a
    // child's standing look is outfits/coat/standing_child. Parts that are null are skipped; the
    // others need a SpriteRenderer. Babies have no sitting picture, because Awake reuses the
    // standing one.
    void OnFieldsRead() override {
        auto clothes = Get<KTEClothing>();
        auto show = [&](const Ref<GameObject>& part, const std::string& picture) {
            if (part) part->Get<SpriteRenderer>()->SetSprite(Assets::Load<Sprite>(picture));
        };
        auto folder = "outfits/" + drawn + "/";
        show(clothes->folded, "wear/" + drawn);
        show(clothes->adultSet.standing, folder + "standing");
        show(clothes->adultSet.sitting, folder + "sitting");
        show(clothes->childSet.standing, folder + "standing_child");
        show(clothes->childSet.sitting, folder + "sitting_child");
        show(clothes->babySet.standing, folder + "standing_baby");
        // The names have done their work. Nothing may touch this component after this line.
        DestroyNow(this);
    }
};
DESCRIBE(OutfitPictures, drawn).NotSaved();

}  // namespace
