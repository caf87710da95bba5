/*
 * Fastens a sticker to the face under the finger that lets it go. OnPointerUp finds the face;
 * Execute picks the cheek, has RemoveLast clear the place and makes the sticker a child of the
 * face. WhenLoaded later recognises a worn sticker by that parent.
 */
#include "behaviours/play/sticker.h"

#include "behaviours/characters/character.h"

DESCRIBE(KTESticker, myTag, offset, scale, rotation, state, reserveBothSide, effect, sound);
METHODS(KTESticker, KillMe);

void KTESticker::Start() {
    if (!Within<KTSprites>()) {
        LogWarning(GetName() + "has no KTSprites! Script KTESticker stop working.", this);
        SetEnabled(false);
        return;
    }
    if (!effect) effect = Get<KTEInstantiateParticleSystem>();
}

// After a restart, fingers still can't reach a sticker on a face.
void KTESticker::WhenLoaded() {
    auto wearer = Above<KTECharacterController>();
    auto face = wearer ? wearer->visualData.makeupRenderer : nullptr;
    // Only a direct child of the face counts, so a sticker that the character merely carries stays
    // touchable.
    if (face && transform->Parent() == face->transform)
        After(0, [this] { Draggable()->Physics()->SetSimulated(false); });
}

void KTESticker::OnPointerUp(Vector2 position) {
    for (auto* region : Draggable()->Physics()->GetSensitivesUnderMe(position)) {
        auto socket = As<KTSocket>(region);
        auto character = socket && socket->socketTag == myTag ? socket->Above<KTECharacterController>() : nullptr;
        if (character && character->visualData.makeupRenderer) {
            Execute(character->visualData.makeupRenderer->transform);
            return;
        }
    }
}

void KTESticker::Execute(Transform* face) {
    // The state is also the sign for mirroring: with offset.x 0.3 and rotation 10, the left cheek
    // (-1) gets -0.3 and -10. It is set first because RemoveLast compares it and the move to the
    // face changes the world position.
    state = face->Position().x > WorldPosition().x ? State::left : State::right;
    RemoveLast(face);
    if (auto socket = Draggable()->CurrentSocketParent()) socket->ForceRemove(Draggable());
    Draggable()->StopFalling();
    auto side = float(state);
    transform->SetParent(face);
    transform->SetLocalPosition({std::abs(offset.x) * side, offset.y, offset.z});
    SetLocalRotation(rotation * side);
    SetScale({scale.x * side, scale.y});
    Draggable()->Physics()->SetKinematic(true);
    Draggable()->Physics()->SetSimulated(false);
    Draggable()->UpdateSorting(110, SpriteLayer::S_INTERACTIVE);
    effect.Play();
    PlaySound(sound);
    OnStickerApplied();
}

void KTESticker::RemoveLast(Transform* face) {
    for (auto* sticker : face->gameObject->AllWithin<KTESticker>()) {
        // A new sticker on the left replaces one on the left or one that reserves both sides;
        // another on the right stays, unless the new one reserves both sides.
        bool isInTheWay = reserveBothSide || sticker->reserveBothSide || sticker->state == state;
        if (sticker != this && isInTheWay) sticker->DestroyMe();
    }
}
