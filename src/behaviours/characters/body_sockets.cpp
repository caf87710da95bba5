/*
 * Decides what is drawn in front on a dressed body, for people and mannequins alike. The flags of
 * the worn things choose between fixed sorting orders, which go to the sockets or, for shoes, to
 * the thing itself. BodyAround finds the set of sockets to sort from any one of them.
 */
#include "behaviours/characters/body_sockets.h"

#include "behaviours/characters/body_order.h"
#include "behaviours/characters/mannequin.h"
#include "behaviours/wearables/gloves.h"
#include "behaviours/wearables/head_items.h"
#include "behaviours/wearables/shoes.h"
#include "core/script.h"

const BodySockets* BodyAround(const KTSocket* socket) {
    if (auto character = socket->Above<KTECharacterController>()) return &character->socketData;
    auto mannequin = socket->Above<KTECharacterMannequin>();
    return mannequin ? &mannequin->socketData : nullptr;
}

// Without flags the hat (500) is before the mask (400). maskInFront lifts the mask to 600, but a
// hat with forceMaskBack gets 700 and wins when both are set.
void BodySockets::SortHead(const KTEHat* wornHat, const KTEMask* wornMask) const {
    bool isHatInFront = wornHat && wornHat->forceMaskBack;
    bool isMaskInFront = wornMask && wornMask->maskInFront;
    if (hat) hat->SetSortingOrder(isHatInFront ? BodyOrder::kHatInFrontOfMask : BodyOrder::kHat);
    if (mask) mask->SetSortingOrder(isMaskInFront ? BodyOrder::kMaskInFrontOfHat : BodyOrder::kMask);
    SetShown(mouth, !wornMask || !wornMask->blockMouth);
}

void BodySockets::SortShoesAndGloves(KTEClothing* clothing, KTEShoes* shoe, KTEGloves* gloveL,
                                     KTEGloves* gloveR) const {
    clothing = GivenOrWorn(clothing, outfit);
    if (!clothing) return;
    shoe = GivenOrWorn(shoe, shoes);
    gloveL = GivenOrWorn(gloveL, gloveLeft);
    gloveR = GivenOrWorn(gloveR, gloveRight);
    // The socket's group would sort its content as one, so it is switched off and the shoe's own
    // order counts.
    if (shoes) shoes->SortingGroup()->SetEnabled(false);
    if (shoe) {
        bool isBehind = clothing->forceShoesBack || shoe->behindClothing;
        shoe->Draggable()->UpdateSorting(isBehind ? BodyOrder::kBehindOutfit : BodyOrder::kShoes,
                                         SpriteLayer::S_INTERACTIVE);
    }
    auto sortGlove = [&](const Ref<KTSocket>& socket, KTEGloves* glove) {
        // The outfit can send the socket back even when it holds no glove. The glove's own flag
        // works for its side alone.
        bool isBehind = clothing->forceGlovesBack || (glove && glove->behindClothing);
        if (socket) socket->SetSortingOrder(isBehind ? BodyOrder::kBehindOutfit : BodyOrder::kGloves);
    };
    sortGlove(gloveRight, gloveR);
    sortGlove(gloveLeft, gloveL);
}
