/*
 * Turns the events of fingers and sockets into poses, and settles what hands and head accept and
 * show. A press takes a person out of the strip and makes them stand; a seat or bed below them
 * makes them sit, arriving in a bed makes them sleep, and leaving a socket makes them stand again.
 * Headwear meets in SortHatMaskAndWig, which sorts the head sockets and the hair first and then
 * shows or hides the wig.
 */
#include "behaviours/characters/bed.h"
#include "behaviours/characters/body_order.h"
#include "behaviours/characters/mannequin.h"
#include "behaviours/wearables/gloves.h"
#include "behaviours/wearables/head_items.h"
#include "behaviours/wearables/leg_cast.h"
#include "behaviours/wearables/shoes.h"
#include "core/objects/share_item.h"

// How a person is dragged, sits and sleeps, and how they hold and wear things.

using Tag = KTTagsDefinitions::DefaultSocketTags;

static bool IsSeat(const KTSocket* socket) { return socket->socketTag.IsEqual(Tag::CharSitArea); }

void KTECharacterController::OnPointerDown(Vector2) {
    SetVisibilityParent();
    if (IMenu::Instance && IMenu::Instance->RemoveIfInMenu(GetGroupString(), gameObject)) {
        Draggable()->IgnoreSamePositionCheck();
        Draggable()->Sprites()->SetScale({1, 1});
        // The old place is given up: only the probe returns to the person, who now follows the
        // finger.
        RestoreState(false);
    }
    ChangeState(CharState::Standing);
    Draggable()->Physics()->UpdateDragCollider(false, true);
    CheckMenu();
    OnPointerDownEvent(this);
    BeginHold();
}

void KTECharacterController::OnPointerUp(Vector2) {
    bool isFree = Draggable()->DoNotHaveASocketParent();
    if (isFree) ChangeState(CharState::Standing);
    CloseGap();
    // Only somebody whom no socket holds goes into the strip, and only while it can be seen. A
    // person let go on a seat keeps the seat and the pose.
    if (isFree && FeetsBelowGround() && IMenu::Instance && IMenu::Instance->IsVisible()) {
        ForceAddToMenu(true, false, true);
        onManualAddToMenu(this);
        CountReleaseAsTap();
    } else {
        CountTap();
    }
    OnPointerUpEvent(this);
}

void KTECharacterController::OnPointerHold(Vector2) { CountHold(); }
void KTECharacterController::OnPointerDrag(Vector2) { CheckMenu(); }

// ---- seats and beds

// Machines also move people who are out of sight: a seat that becomes a bed, or a bed that is folded up.
void KTECharacterController::OnBeforeSocketReceive(KTSocket*) {
    ComeBack();
    Draggable()->Physics()->SetKinematic(true);  // on a board, the person wasn't
}
void KTECharacterController::OnRemovedFromSocket(KTSocket*) {
    if (!Draggable()->IsMoving()) ComeBack();  // a finger takes people out of the strip, not out of the bed
}

void KTECharacterController::OnOverSocketEnter(KTSocket* socket) {
    bool isRest = IsSeat(socket) || IsBed(socket);
    // A seat or bed that refuses the person leaves the pose as it is; any other socket makes them
    // stand.
    if (!isRest || socket->CanRecieve(Draggable())) ChangeState(isRest ? CharState::Sitting : CharState::Standing);
}

void KTECharacterController::OnOverSocketRecieve(KTSocket* socket) {
    // Read and cleared at once, so the exception holds for one arrival, whatever the socket is.
    bool stays = std::exchange(stoodInSeat, false);
    if (IsBed(socket)) ChangeState(CharState::Sleeping);
    if (!IsSeat(socket)) return;
    RefitSupport();
    if (!stays) ChangeState(CharState::Sitting);
    SpreadOver(socket);
}

void KTECharacterController::OnOverSocketExit(KTSocket* socket) {
    for (auto& hand : Hands()) hand->SetActive(true);
    auto draggable = Draggable();
    // If another socket already holds the person, the pose taken there must stay.
    if (draggable->DoNotHaveASocketParent() || draggable->Holder() == socket) ChangeState(CharState::Standing);
}

// A person ignores sockets that don't take people, and so reaches the chair behind them. Babies also ignore the hands
// of children and babies, and everybody ignores mannequins.
bool KTECharacterController::ShouldIgnoreSocket(KTSocket* socket) {
    if (!Draggable()->ContainsSocketTag(socket->socketTag)) return true;
    // The enum runs Adult 0, Teenager 1, Child 2, Baby 3, so >= Child means children and babies. A
    // socket on a person is decided here and doesn't reach the test for mannequins.
    if (auto holder = socket->Above<KTECharacterController>())
        return bodyType == CharacterBodyType::Baby && holder->bodyType >= CharacterBodyType::Child;
    return socket->Above<KTECharacterMannequin>();
}

// ---- what it is given

List<Ref<KTSocket>> KTECharacterController::Hands() const {
    List<Ref<KTSocket>> hands = {socketData.leftHand, socketData.rightHand};
    std::erase(hands, nullptr);
    return hands;
}

void KTECharacterController::DropHeldThings() const {
    for (auto& hand : Hands()) hand->DiscardAll();
}

void KTECharacterController::SocketRecieve(Object* sender, KTDraggableObject* thing) {
    auto* object = thing->gameObject;
    // Things that aren't saved leave before both the flag and the refusal below.
    if (!object->IsSaved()) return;
    auto travels = object->Get<KTShareItem>();
    constexpr int kWorn = 16;  // not used, but saved rooms contain this flag
    // Things with sharing enabled lose all flags. On others the bit is added, so 0 becomes 16, and
    // a second time changes nothing.
    object->hideFlags = travels && travels->enabledSharing ? 0 : object->hideFlags | kWorn;
    if (SocketIgnoreChecks(thing)) As<KTSocket>(sender)->Discard(thing);
}

static bool IsPet(const KTDraggableObject* thing) {
    auto figure = thing->Get<Figure>();
    // A figure that isn't a person counts as a pet.
    return figure && !As<KTECharacterController>(figure);
}

bool KTECharacterController::SocketIgnoreChecks_Hands(KTDraggableObject* thing) {
    return bodyType == CharacterBodyType::Baby && IsPet(thing);
}

bool KTECharacterController::RefusesFigures(KTDraggableObject* thing) { return thing->Get<Figure>(); }

void KTECharacterController::SortHatMaskAndWig(const KTEHat* hat, const KTEMask* mask, const KTEWig* wig) {
    hat = GivenOrSeen(hat, socketData.hat);
    mask = GivenOrSeen(mask, socketData.mask);
    wig = GivenOrSeen(wig, socketData.wig);
    socketData.SortHead(hat, mask);
    visualData.SortHead(hat, mask, wig);
    // The later rules overrule the earlier ones: hat, then mask, then a wig worn together with a
    // hat. With no hat and a mask whose keepHairAndWig is false, the value goes from true to
    // false, SafeHair is called and the wig is hidden.
    bool isWigSeen = !hat || HasEffect(hat->effect, HairEffect::HideNothing);
    bool doesMaskDecide = isWigSeen && mask;
    if (doesMaskDecide) isWigSeen = mask->keepHairAndWig;
    if (hat && wig) isWigSeen = wig->actAsHairExtension;
    if (doesMaskDecide && !isWigSeen) visualData.SafeHair(true);
    SetWigActive(isWigSeen);
    if (hasShampooPS()) removeShampooPS();
    OnHeadSorted(this);
}

void KTECharacterController::SortLegcast(KTELegCast* legcast) {
    if (!legcast) legcast = Within<KTELegCast>();
    auto* clothing = GivenOrWorn<KTEClothing>(nullptr, socketData.outfit);
    // Without a cast or an outfit the order stays as it was.
    if (!legcast || !clothing) return;
    legcast->Draggable()->UpdateSorting(clothing->forceShoesBack ? BodyOrder::kBehindOutfit : BodyOrder::kShoes,
                                        SpriteLayer::S_INTERACTIVE);
}
