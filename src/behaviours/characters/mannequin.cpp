/*
 * Sets up a stand for clothes and keeps what it wears in the right order. Awake places the sockets
 * by body type and outfit state and listens for things taken off the outfit socket. The sorting
 * methods take the items they are given, or else those in the sockets, and from them decide what
 * lies in front and whether the wig is seen.
 */
#include "behaviours/characters/mannequin.h"

#include "behaviours/characters/body_order.h"
#include "behaviours/wearables/gloves.h"
#include "behaviours/wearables/head_items.h"
#include "behaviours/wearables/shoes.h"
#include "core/script.h"

DESCRIBE(KTECharacterMannequin, bodyType, outfitState, socketData, visualData);
METHODS(KTECharacterMannequin, HideWig, ShowWig);
METHOD_AS(KTECharacterMannequin, SortHatAndMask, [](KTECharacterMannequin& stand) { stand.SortHatAndMask(); });
METHOD_AS(KTECharacterMannequin, SortShoesAndGloves, [](KTECharacterMannequin& stand) { stand.SortShoesAndGloves(); });
DESCRIBE(KTEMannequin, bodyType).NotSaved();

void KTECharacterMannequin::Awake() {
    if (socketData.outfit) Listen(socketData.outfit->OnRemovedObject, &Self::RemoveItem);
    SetupShoes();
    SocketsSetup();
}

// Whatever leaves the outfit socket gets its default scale and rotation back, and clothing is
// folded as well.
void KTECharacterMannequin::RemoveItem(KTDraggableObject* thing) {
    if (auto outfit = thing->Get<KTEClothing>()) outfit->ChangeState(KTEClothing::ClothStateType::Folded);
    thing->ResetTransScaleAndRotationToDefault();
}

void KTECharacterMannequin::SetupShoes() {
    struct Feet {
        Vector2 right, left;  // of the shoes, from the socket
        float drop;           // how far the socket is below the stand's origin
    };
    struct Stand {
        float scale;
        Feet standing, sitting;
    };
    // The number of the body type picks the row, so the rows must keep the order of that enum, and
    // a new body type needs a row here.
    static const Stand stands[] = {
        {1, {{-0.199f, -0.02f}, {0.199f, -0.02f}, 1.955f}, {{-0.17f, 0}, {0.17f, 0}, 0}},
        {0.7f, {{-0.197f, 0.077f}, {0.197f, 0.077f}, 1.699f}, {{-0.17f, 0}, {0.17f, 0}, 0}},
        {0.6f, {{-0.179f, -0.048f}, {0.159f, -0.048f}, 0.945f}, {{-0.1f, 0}, {0.08f, 0}, 0.8f}},
        {1, {{-0.2f, 0}, {0.2f, 0}, 0.54f}, {{-0.2f, 0}, {0.2f, 0}, 0.54f}},
    };
    auto& stand = stands[int(bodyType)];
    // Every state but Sitting uses the standing values.
    auto& feet = outfitState == KTEClothing::ClothStateType::Sitting ? stand.sitting : stand.standing;
    rightShoePos = feet.right;
    leftShoePos = feet.left;
    auto& socket = socketData.shoes;
    // The shoe positions above are set even on a stand without this socket.
    if (!socket) return;
    if (auto* box = As<BoxCollider2D>(socket->Collider())) box->SetSize({0.5f, 0.25f});
    socket->SetScale({stand.scale, stand.scale});
    // The drop is counted downwards: the third row, sitting, puts the socket at y -0.8 with scale
    // 0.6.
    socket->SetLocalPosition({0, -feet.drop});
}

void KTECharacterMannequin::SocketsSetup() {
    if (bodyType != CharacterBodyType::Baby || !socketData.outfit) return;
    socketData.outfit->SetLocalPosition({0, outfitState == KTEClothing::ClothStateType::Standing ? 0 : -0.032f});
}

void KTECharacterMannequin::SetWigActive(bool isActive) { SetShown(socketData.wig, isActive); }

void KTECharacterMannequin::SortHatAndMask(const KTEHat* hat, const KTEMask* mask, const KTEWig* wig) {
    hat = GivenOrSeen(hat, socketData.hat);
    mask = GivenOrSeen(mask, socketData.mask);
    wig = GivenOrSeen(wig, socketData.wig);
    SortHead(hat, mask);
    visualData.SortHead(hat, mask, wig);
    // Hat and mask must both allow the wig, and a missing one allows it. A hat that hides nothing,
    // worn with a mask that doesn't keep the wig, still hides it.
    SetWigActive((!hat || HasEffect(hat->effect, HairEffect::HideNothing)) && (!mask || mask->keepHairAndWig));
}

void KTECharacterMannequin::SortShoesAndGloves(KTEClothing* clothing, KTEShoes* shoe, KTEGloves* gloveL,
                                               KTEGloves* gloveR) const {
    auto& body = socketData;
    clothing = GivenOrWorn(clothing, body.outfit);
    // Without clothing the sockets keep the order they had.
    if (!clothing) return;
    shoe = GivenOrWorn(shoe, body.shoes);
    gloveL = GivenOrWorn(gloveL, body.gloveLeft);
    gloveR = GivenOrWorn(gloveR, body.gloveRight);
    auto sort = [](const Ref<KTSocket>& socket, bool isBehind) {
        if (socket) socket->SetSortingOrder(isBehind ? BodyOrder::kBehindOutfit : BodyOrder::kShoes);
    };
    sort(body.shoes, clothing->forceShoesBack || (shoe && shoe->behindClothing));
    // The clothing can send both gloves back, while a glove's own flag moves only the socket on
    // its side.
    sort(body.gloveRight, clothing->forceGlovesBack || (gloveR && gloveR->behindClothing));
    sort(body.gloveLeft, clothing->forceGlovesBack || (gloveL && gloveL->behindClothing));
}
