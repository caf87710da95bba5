/*
 * Puts gloves on the hands of people and mannequins, mirrored, scaled and turned to suit the arm,
 * and dresses previews in the same way. A glove for two hands puts a copy of itself on the other
 * hand. The two know each other through twin, and isCopy marks the second one, so taking off
 * either also takes off the other, and it is the copy that is destroyed. On a person, the glove
 * also listens for pose changes and can block the hand's own socket until it is removed.
 */
#include "behaviours/wearables/gloves.h"

#include "behaviours/characters/character_data_holder.h"
#include "behaviours/characters/mannequin.h"
#include "behaviours/wearables/grip.h"
#include "behaviours/wearables/preview.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEGloves, twoHanded, disableHandSocket, UNUSED_FIELD(Ref<Sprite>, inAirSprite),
                     UNUSED_FIELD(Ref<Sprite>, hangedSprite), behindClothing, soundOnPlacementOnChar);

static bool IsLeft(const KTSocket* socket) {
    return socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharGloveLeft);
}

static Ref<KTSocket> OtherHand(const KTSocket* socket) {
    auto* body = BodyAround(socket);
    if (!body) return nullptr;
    return IsLeft(socket) ? body->gloveRight : body->gloveLeft;
}

// The size of the hand in this socket, compared to the hand of a man.
static float SizeOfHand(const KTSocket* socket) {
    auto& layout = KTECharacterDataHolder::Instance();
    auto wearer = socket->Above<KTECharacterController>();
    auto stand = socket->Above<KTECharacterMannequin>();
    // If the layout sizes gloves itself, or the socket is on no body, nothing is scaled here.
    if ((layout && layout->sizesGloves) || (!wearer && !stand)) return 1;
    switch (wearer ? wearer->bodyType : stand->bodyType) {
        // The smaller female size needs a person; an adult mannequin gets 1.
        case CharacterBodyType::Adult: return wearer && wearer->gender == CharacterGender::Female ? 0.93f : 1;
        case CharacterBodyType::Teenager: return 0.67f;
        case CharacterBodyType::Child: return 0.55f;
        case CharacterBodyType::Baby: return 0.53f;
    }
    return 1;
}

void KTEGloves::ActAsPreview(KTSocket* socket, bool active) {
    float size = active ? SizeOfHand(socket) : 1;
    // A negative width mirrors the glove for the left hand: on a child's left hand the scale is
    // -0.55 by 0.55.
    SetScale({active && IsLeft(socket) ? -size : size, size});
    if (active) TurnWithArm(socket);
}

// The angle of a right hand, in degrees. Only a baby's left hand is turned, too: to the other side.
static float AngleOfHand(CharacterBodyType body, bool sits) {
    if (body == CharacterBodyType::Baby) return -4.53f;
    if (!sits) return 0;
    return body == CharacterBodyType::Child ? -57.2f : -67.8f;
}

void KTEGloves::TurnWithArm(KTSocket* hand) {
    auto& layout = KTECharacterDataHolder::Instance();
    if (!hand || (layout && !layout->bendsRightArm)) return;
    auto wearer = hand->Above<KTECharacterController>();
    if (IsLeft(hand)) {
        // Gives 4.53 degrees, the mirror image of a baby's right hand.
        if (wearer && wearer->bodyType == CharacterBodyType::Baby)
            SetLocalRotation(-AngleOfHand(CharacterBodyType::Baby, false));
        return;
    }
    auto* tag = Draggable()->ContainsSocketTag(hand->socketTag);
    float angle = tag ? tag->rotate : 0;
    if (wearer) {
        float bend = AngleOfHand(wearer->bodyType, wearer->charState() == CharState::Sitting);
        // With a tag angle of 10, a sitting child's glove gets 10 - 57.2 = -47.2 degrees, and a
        // standing child's gets 0. A standing child mannequin keeps the 10.
        angle = bend == 0 ? 0 : angle + bend;  // on an arm that hangs down, straight in any case
    } else if (auto stand = hand->Above<KTECharacterMannequin>()) {
        angle += AngleOfHand(stand->bodyType, stand->outfitState == KTEClothing::ClothStateType::Sitting);
    }
    SetLocalRotation(angle);
}

void KTEGloves::GeneratePreview(KTSocket* socket) {
    Super::GeneratePreview(socket);
    // The copy is mirrored, scaled and turned, not the glove in the finger.
    temporaryCloth->ActAsPreview(socket, true);
}

void KTEGloves::OnOverSocketEnter(KTSocket* socket) {
    if (!CheckSocket(socket->socketTag.name)) return;
    Super::OnOverSocketEnter(socket);
    auto* body = BodyAround(socket);
    if (!body) return;
    if (auto otherHand = twoHanded ? OtherHand(socket) : nullptr) {
        // GeneratePreview stores its result in temporaryCloth, so the first preview is set aside
        // and put back afterwards.
        auto previewHere = temporaryCloth;
        GeneratePreview(otherHand);
        otherPreview = temporaryCloth;
        temporaryCloth = previewHere;
        // Added to the same list, so that the things hidden on both hands are shown again
        // together.
        for (auto& picture : Preview::HideContentOf(otherHand)) originalRenderers.push_back(picture);
    }
    KTEGloves* leftGlove = IsLeft(socket) ? this : nullptr;
    KTEGloves* rightGlove = IsLeft(socket) ? nullptr : this;
    body->SortShoesAndGloves(nullptr, nullptr, leftGlove, rightGlove);
}

void KTEGloves::OnOverSocketExit(KTSocket* socket) {
    // The base class knows only temporaryCloth, so the preview on the other hand is removed here.
    if (otherPreview) DestroyNow(otherPreview->gameObject);
    Super::OnOverSocketExit(socket);
    if (auto* body = BodyAround(socket)) body->SortShoesAndGloves();
}

void KTEGloves::OnOverSocketRecieve(KTSocket* socket) {
    Super::OnOverSocketRecieve(socket);
    auto* body = BodyAround(socket);
    if (!body || !CheckSocket(socket->socketTag.name)) return;
    ActAsPreview(socket, true);
    if (currentCharacter) Listen(currentCharacter->OnStateChanged, &Self::HandleOnStateChanged);
    Draggable()->Physics()->DraggableCollider()->SetEnabled(!isCopy);
    if (auto hand = IsLeft(socket) ? body->leftHand : body->rightHand; hand && disableHandSocket && currentCharacter) {
        // The hand is emptied first, then refuses new things. takenHand remembers it, so that
        // removal lifts the block from the same hand.
        hand->DiscardAll();
        hand->draggableIgnoreInterogations.Add(this, &Self::RefusesAll);
        takenHand = hand;
    }
    // A copy must not dress the other hand in turn, or the two would go on without end.
    if (auto otherHand = twoHanded && !isCopy ? OtherHand(socket) : nullptr) DressOtherHand(otherHand);
    body->SortShoesAndGloves();
    PlaySoundHere(soundOnPlacementOnChar);
}

void KTEGloves::DressOtherHand(KTSocket* otherHand) {
    auto* copy = Instantiate(gameObject);
    // Kept out of saves, because the real glove makes a new copy whenever it is received.
    copy->hideFlags |= GameObject::DontSave;
    twin = copy->Get<KTEGloves>();
    // isCopy and both links are set before Receive, because OnOverSocketRecieve of the copy
    // already reads isCopy.
    twin->isCopy = true;
    twin->twin = this;
    otherHand->DiscardAll();
    auto thing = twin->Draggable();
    otherHand->Receive(thing, KTSocket::Entrance::Silent);
    thing->SetEnabled(false);  // a finger that pulls at the copy gets the real glove
    Grip::AddTo(thing, Draggable());
}

void KTEGloves::OnRemovedFromSocket(KTSocket* socket) {
    Super::OnRemovedFromSocket(socket);
    if (auto wearer = socket->Above<KTECharacterController>())
        Unlisten(wearer->OnStateChanged, &Self::HandleOnStateChanged);
    if (takenHand) takenHand->draggableIgnoreInterogations.Remove(this, &KTEGloves::RefusesAll);
    takenHand = nullptr;
    // Both links are cut before the other glove leaves its hand. Its own OnRemovedFromSocket then
    // finds no twin and stops, instead of coming back here.
    auto otherGlove = std::exchange(twin, nullptr);
    if (!otherGlove) return;
    otherGlove->twin = nullptr;
    if (auto hand = otherGlove->Draggable()->CurrentSocketParent()) {
        if (isCopy)
            hand->Discard(otherGlove->Draggable());  // another glove has pushed this one out
        else
            hand->Remove(otherGlove->Draggable());
    }
    // Whichever of the two was taken off, the copy goes and the real glove remains.
    Destroy(isCopy ? gameObject : otherGlove->gameObject);
}
