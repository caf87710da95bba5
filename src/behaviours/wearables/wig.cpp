#include "behaviours/wearables/head_items.h"
#include "core/script.h"

DESCRIBE(KTEWig, headSprite, holdSprite, idleSprite, actAsHairExtension, goBehindHair, effect, resetColor)
    .ContentOnly({"resetColor"});

void KTEWig::Awake() {
    type = ClothType::WIG;
    for (auto* part : gameObject->AllWithin<SpriteRenderer>(Inactive::Include))
        if (actAsHairExtension && part->gameObject->name == "sprite_decor") decoration = part;
    auto socket = Above<KTSocket>();
    SetShown(decoration, socket && IsWornIn(socket));
}

Ref<Sprite>& KTEWig::Look(BaseClothState state) {
    if (state == BaseClothState::FOLDED) return idleSprite;
    return state == BaseClothState::HANGED ? holdSprite : headSprite;
}

// A wig without a preview, because the head has a hat, changes nothing yet.
void KTEWig::AdjustHead(KTSocket* socket, Wearing wearing) {
    SortHead(socket, nullptr, nullptr, wearing == Wearing::AlsoThis && temporaryCloth ? this : nullptr);
}

// A hair extension gets the colour of the wearer's hair, and goes behind the head. Mannequins have no hair.
void KTEWig::JoinHair(KTSocket* socket) {
    if (!actAsHairExtension) return;
    constexpr int kBehindHead = 50;
    auto wearer = GetAbove<KTECharacterController>(socket);
    auto hair = wearer ? wearer->visualData.hairRenderer : nullptr;
    if (spriteRenderer) spriteRenderer->SetColor(hair ? hair->GetColor() : resetColor);
    SetShown(decoration, socket);
    if (hair && goBehindHair) socket->SetSortingOrder(kBehindHead);
}

// Puts an empty wig socket in front of the hair again, where wigs need it.
static void ComeForward(KTSocket* socket) {
    constexpr int kOnHead = 250;
    if (socket->Count() == 0) socket->SetSortingOrder(kOnHead);
}

void KTEWig::OnPointerDown(Vector2 position) {
    Super::OnPointerDown(position);
    if (actAsHairExtension) SetLocalRotation(90);
}

void KTEWig::OnPointerUp(Vector2 position) {
    Super::OnPointerUp(position);
    if (actAsHairExtension) SetLocalRotation(0);
}

void KTEWig::OnOverSocketEnter(KTSocket* socket) {
    if (!IsWornIn(socket) || !socket->Above<KTECharacterController>()) return;
    if (actAsHairExtension && socket->Count() > 0) return;
    JoinHair(socket);
    Super::OnOverSocketEnter(socket);
    SetShown(decoration, false);
    ChangeState(BaseClothState::HANGED);
}

void KTEWig::OnOverSocketExit(KTSocket* socket) {
    if (!IsWornIn(socket)) return;
    JoinHair(nullptr);
    Super::OnOverSocketExit(socket);
    if (actAsHairExtension) ComeForward(socket);
}

void KTEWig::OnOverSocketRecieve(KTSocket* socket) {
    JoinHair(IsWornIn(socket) ? socket : nullptr);
    Super::OnOverSocketRecieve(socket);
    auto grip = GetFrom<Collider2D>(decoration);
    if (!grip || !IsWornIn(socket)) return;
    grip->SetEnabled(true);
    if (currentCharacter)  // only this part can be touched: the picture covers the whole face
        Draggable()->Physics()->DraggableCollider()->SetEnabled(false);
}

void KTEWig::OnRemovedFromSocket(KTSocket* socket) {
    JoinHair(nullptr);
    Super::OnRemovedFromSocket(socket);
    Draggable()->Physics()->DraggableCollider()->SetEnabled(true);
    if (actAsHairExtension && IsWornIn(socket)) ComeForward(socket);
}
