/*
 * Puts a cast on one foot by way of the shoes socket. That socket takes it first, and MoveToLeg
 * passes it on to a socket of the chosen leg, which is created below the shoes socket on demand.
 * Only this second receipt sets `shoesSocket`, which marks the cast as worn and is needed to place
 * it. During a hover, a faint copy shows the foot that would be used, and `left` carries the
 * choice over to the drop. Removal gives back the colliders and refreshes the shoes.
 */
#include "behaviours/wearables/leg_cast.h"

#include "behaviours/characters/character_data_holder.h"
#include "behaviours/characters/mannequin.h"
#include "behaviours/sockets/socket_filters.h"
#include "behaviours/wearables/grip.h"
#include "behaviours/wearables/preview.h"
#include "behaviours/wearables/shoes.h"

DESCRIBE(KTELegCast, leftRotationStanding, rightRotationStanding, leftRotationSitting, rightRotationSitting, left);
METHOD_AS(KTELegCast, Discard, [](KTELegCast& cast) {
    if (auto leg = cast.Draggable()->Holder()) leg->Discard(cast.Draggable());
});

static constexpr int kInFrontOfClothes = 101;

// The socket for a cast on one leg, so that shoes and casts don't push each other out. The first cast creates it.
static KTSocket* Leg(KTSocket* shoes, bool left) {
    // The child's name is the key by which later calls find the socket, so a shoes socket gets one
    // for each leg at most.
    const char* name = left ? "Left leg" : "Right leg";
    if (auto existing = shoes->transform->FindChild(name)) return existing->gameObject->Get<KTSocket>().get();
    auto* leg = GameObject::CreateAsleep(name, shoes->transform);
    leg->SetLayer(shoes->gameObject->Layer());
    leg->Add<BoxCollider2D>()->SetTrigger(true);
    leg->Get<BoxCollider2D>()->SetEnabled(false);  // fingers use the shoes socket
    auto* socket = leg->Add<KTSocket>();
    // OnOverSocketRecieve tests the leg's socket with IsShoesSocket too, so it needs the same tag.
    socket->socketTag = shoes->socketTag;
    leg->WakeUp();
    socket->SetSortingLayerID(shoes->SortingLayerID());
    socket->SetSortingOrder(kInFrontOfClothes);
    return socket;
}

// The shoes socket above the socket of a leg; null for any other socket.
static Ref<KTSocket> ShoesAbove(const KTSocket* leg) {
    // Looking at the direct parent is enough, because Leg creates its sockets right below the
    // shoes socket.
    auto parent = leg->transform->Parent();
    return GetFrom<KTSocket>(parent);
}

Ref<SpriteRenderer> KTELegCast::GetRenderer() {
    return spriteRenderer ? spriteRenderer : Draggable()->Sprites()->MainSprite();
}

float KTELegCast::RotationIn(CharState pose) const {
    if (pose == CharState::Sitting) return left ? leftRotationSitting : rightRotationSitting;
    if (pose == CharState::Standing) return left ? leftRotationStanding : rightRotationStanding;
    return 0;
}

// Needs `shoesSocket`: a preview gets it in OnOverSocketEnter, a worn cast in OnOverSocketRecieve.
void KTELegCast::SetVisuals() {
    if (auto wearer = shoesSocket->Above<KTECharacterController>()) {
        auto& layout = KTECharacterDataHolder::Instance();
        auto* foot = layout ? layout->GetDataOnly(wearer, left ? "leftShoe" : "rightShoe") : nullptr;
        // Without layout data for this foot, the cast stays as it is, and isn't mirrored either.
        if (!foot) return;
        transform->SetLocalPosition(foot->localPosition);
        transform->SetLocalRotation(foot->localRotation);
        transform->SetLocalScale(foot->localScale);
        // Added to the layout's rotation that was set just above, so repeated calls don't add up:
        // 10 degrees in the layout and 5 for the pose give 15 each time.
        SetLocalRotation(LocalRotation() + RotationIn(wearer->charState()));
    } else if (auto stand = shoesSocket->Above<KTECharacterMannequin>()) {
        SetLocalPosition(left ? stand->leftShoePos : stand->rightShoePos);
    }
    GetRenderer()->SetFlip(!left, false);
}

// Callers make their change first: on exit the preview is already destroyed, and on removal
// `shoesSocket` is already null when the shoes are refreshed.
void KTELegCast::ToggleShoes(const Ref<KTSocket>& shoes) {
    auto pair = GetFrom<KTEShoes>(shoes->FirstChild());
    if (pair) pair->ToCharacterState();
}

// ---- on feet

void KTELegCast::OnOverSocketEnter(KTSocket* socket) {
    if (!IsShoesSocket(socket) || !BodyAround(socket)) return;
    preview = Preview::Of(Draggable(), socket->transform)->Get<KTELegCast>();
    // The preview isn't received by a socket, so it has to be told where it is before
    // OnOverSocketDrag places it.
    preview->shoesSocket = socket;
    preview->Draggable()->UpdateSorting(kInFrontOfClothes, SpriteLayer::S_INTERACTIVE);
    OnOverSocketDrag(socket);
    Preview::StartFade(this, fade, Preview::kFaint);
}

// The preview moves to the other foot when the finger does.
void KTELegCast::OnOverSocketDrag(KTSocket* socket) {
    if (!preview) return;
    // The wearer's left foot is at the larger x: over a socket at 2.0, a cast at 2.3 is for the
    // left foot, and one at 2.0 or 1.8 for the right. Both objects store it, because MoveToLeg
    // reads it from the cast itself.
    left = preview->left = WorldPosition().x > socket->WorldPosition().x;
    preview->SetVisuals();
    ToggleShoes(socket);
}

void KTELegCast::OnOverSocketExit(KTSocket* socket) {
    if (!preview) return;
    DestroyNow(preview->gameObject);
    ToggleShoes(socket);
    Preview::StartFade(this, fade, 1);
    OpenForADrop(socket, socket->maxAcceptedItems);  // a cast that is let go here now doesn't push out the shoes
}

void KTELegCast::MoveToLeg(KTSocket* shoes) {
    shoes->Remove(Draggable());
    auto* leg = Leg(shoes, left);
    if (auto oldCast = leg->FirstChild()) {
        leg->Remove(oldCast);
        // The old cast makes room outwards and a little upwards: from (1, 0) on a left foot it
        // begins to drop at (1.7, 0.4).
        oldCast->SetWorldPosition(oldCast->WorldPosition() + Vector2(left ? 0.7f : -0.7f, 0.4f));
        oldCast->BeginDrop();
    }
    leg->Receive(Draggable(), KTSocket::isQuiet ? KTSocket::Entrance::Silent : KTSocket::Entrance::Default);
}

// Content may have put it directly on a person, outside of all sockets.
void KTELegCast::Start() {
    Preview::SetAlpha(gameObject, 1);  // may be saved while it fades back
    auto wearer = Above<KTSocket>() ? nullptr : Above<KTECharacterController>();
    if (!wearer || !wearer->socketData.shoes) return;
    // MoveToLeg reads this and lets the cast enter silently.
    ScopedBool quiet(KTSocket::isQuiet, true);
    MoveToLeg(wearer->socketData.shoes);
}

// Called twice: first the shoes socket takes the cast, then the socket of its leg.
void KTELegCast::OnOverSocketRecieve(KTSocket* socket) {
    if (!IsShoesSocket(socket) || !BodyAround(socket)) return;
    auto shoes = ShoesAbove(socket);
    if (!shoes) {
        MoveToLeg(socket);
        return;
    }
    shoesSocket = shoes;
    fade.Stop();
    Preview::SetAlpha(gameObject, 1);
    SetVisuals();
    ToggleShoes(shoesSocket);
    if (auto wearer = shoesSocket->Above<KTECharacterController>()) Listen(wearer->OnStateChanged, &Self::ChangeState);
    // A worn cast can't be touched itself. The grip takes over, and is kept if there is one
    // already.
    Draggable()->Physics()->DraggableCollider()->SetEnabled(false);
    Draggable()->Physics()->SupportCollider()->SetEnabled(false);
    if (!grip) grip = Grip::AddTo(Draggable(), Draggable());
}

void KTELegCast::OnRemovedFromSocket(KTSocket*) {
    // Still null while MoveToLeg takes the cast out of the shoes socket, so there is nothing to
    // undo at that point.
    if (!shoesSocket) return;
    if (auto wearer = shoesSocket->Above<KTECharacterController>())
        Unlisten(wearer->OnStateChanged, &Self::ChangeState);
    ToggleShoes(std::exchange(shoesSocket, nullptr));
    if (grip) Destroy(grip);
    GetRenderer()->SetFlip(false, false);
    Draggable()->Physics()->DraggableCollider()->SetEnabled(true);
    Draggable()->Physics()->SupportCollider()->SetEnabled(true);
}
