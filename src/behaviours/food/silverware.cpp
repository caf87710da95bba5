/*
 * Fills a piece of cutlery with food and empties it again. Food comes in through two handlers,
 * OnOverHoverHold for food itself and OnOverSocketHold for dishes, and both take something only
 * while isEmpty is true. The load is either a bite, which is just the sprite, colour and size of
 * foodSprite, or a whole piece, which is a child of foodSprite. Taste uses up a bite, PutPieceInto
 * lays a piece on an empty plate, and ThrowFoodAway clears both.
 */
#include "behaviours/food/silverware.h"

#include "behaviours/food/plate.h"
#include "behaviours/food/soup.h"
#include "behaviours/food/vessels.h"
#include "behaviours/toolkit/fill_in.h"
#include "core/objects/hovering.h"

DESCRIBE(KTESilverware, type, foodSprite, consumeDelay, dipDelay).Ignores({"socket", "bowl"});

void KTESilverware::Start() {
    FillIn(foodSprite, this);
    // Has to be read before the first ShowSoup, which sets the scale to (0.1, 0.2, 1). RemoveBite
    // and ordinary bites go back to this size.
    biteSize = foodSprite->transform->LocalScale();
    Listen(Draggable()->OnDestroyEvent, &Self::HandleReturned);
}

void KTESilverware::HandleReturned() { ThrowFoodAway(nullptr); }

bool KTESilverware::IsSpoon() const {
    return type == CulteryType::SPOON || type == CulteryType::BIGSPOON || type == CulteryType::SMALLSPOON;
}

bool KTESilverware::IsIceCreamSpoon() const { return NameContains(this, "spoon_icecream"); }

Ref<KTDraggableObject> KTESilverware::Piece() const { return foodSprite->Within<KTDraggableObject>(); }

bool KTESilverware::isEmpty() const {
    auto bite = foodSprite->GetSprite();
    bool isBiteSeen = bite && !NameContains(bite, "transparent");
    return !Piece() && !isBiteSeen;
}

// Also resets the sound and hasSoup, so callers set theirs after this call.
void KTESilverware::ShowBite(const Ref<Sprite>& bite, Color color, Vector3 size) {
    foodSprite->SetSprite(bite);
    foodSprite->SetColor(color);
    foodSprite->SetEnabled(true);
    foodSprite->transform->SetLocalScale(size);
    eatingSound = nullptr;
    hasSoup = false;
}

void KTESilverware::ShowSoup(const SpriteRenderer* soup) {
    ShowBite(soup->GetSprite(), soup->GetColor(), {0.1f, 0.2f, 1});
    hasSoup = true;
}

// Takes a bite, or a whole piece.
void KTESilverware::TakeFood(KTEIFoodItem& food) {
    auto* item = As<KTEFoodItem>(&food);
    if (item && !item->IsEatable()) return;
    // A bite is tried first. SpawnFood is reached only if CheckTypeFood accepts this cutlery, and
    // GetPrefab is read after it.
    if (food.CheckType(type)) {
        ShowBite(food.GetItem(true), kWhite, biteSize);
        eatingSound = food.GetFoodSound();
    } else if (food.CheckTypeFood(type) && food.SpawnFood()) {
        auto piece = food.GetPrefab();
        if (!piece) return;
        piece->transform->SetParent(foodSprite->transform);
        piece->transform->SetLocalPosition({});
    }
}

void KTESilverware::ThrowFoodAway(KTSocket* bin) {
    RemoveBite();
    auto piece = Piece();
    if (!piece) return;
    KTSocketTag tag;
    if (bin) tag.socketTag = bin->socketTag;
    // A piece that the bin refuses is destroyed, too, so that it doesn't stay on the cutlery.
    if (!bin || !bin->Receive(piece, &tag)) piece->DestroyMe();
}

void KTESilverware::PutPieceInto(KTSocket* socket) {
    KTSocketTag tag{socket->socketTag};
    auto piece = Piece();
    if (!piece || !socket->Receive(piece, &tag)) return;
    constexpr float kUntilItLeaves = -1000;  // so that it takes nothing from this dish again
    // OnOverSocketHold waits until this time is above dipDelay, so from -1000 it has to climb past
    // 0.5 by default.
    Draggable()->SetTimeHoverSocket(kUntilItLeaves);
}

void KTESilverware::OnOverHoverHold(KTHovering* hover) {
    Super::OnOverHoverHold(hover);
    if (!isEmpty() || Food::IsMouth(hover)) return;
    if (auto food = hover->Get<KTEIFoodItem>()) TakeFood(*food);
}

void KTESilverware::Taste(KTHovering* mouth) {
    if (isEmpty() || Piece()) return;
    PlaySound(eatingSound ? eatingSound : Food::SoundOf({}));
    auto cutlery = Draggable();  // the crumbs are seen in front of it
    KTEFoodParticle::ShowFoodParticle(mouth->WorldPosition(), cutlery->SortingLayerID(), cutlery->SortingOrder() + 1,
                                      foodSprite->GetColor());
    // Comes last, because it sets the colour that the crumbs need back to white.
    RemoveBite();
}

void KTESilverware::OnOverSocketHold(KTSocket* socket) {
    if (Draggable()->TimeHoverSocket() <= dipDelay) return;
    if (socket->socketTag == Food::kTrash) {
        ThrowFoodAway(socket);
        return;
    }
    if (isEmpty()) {
        TakeFrom(socket);
        return;
    }
    auto plate = socket->Get<KTEPlate>();
    bool canPutHere = plate && plate->CheckType(type, false);
    // A mere bite stays on the cutlery, as PutPieceInto finds no piece.
    if (canPutHere && socket->Count() == 0) PutPieceInto(socket);
}

// Takes something from a pot of soup, a bowl or a plate.
void KTESilverware::TakeFrom(KTSocket* dish) {
    // Tries pot, bowl and plate in this order. Cutlery that is no spoon passes the pot by, while a
    // bowl ends the search even if it gives nothing. On a plate, food that suits the cutlery comes
    // before soup.
    auto pot = dish->socketTag == Food::kPot ? KTESoupLaddleSpawner::Of(dish) : nullptr;
    if (pot && IsSpoon()) {
        if (pot->isEmpty()) return;
        ShowSoup(pot->Soup());
        pot->ScaleSoup();
        return;
    }
    auto owner = dish->DraggableParent();
    if (auto bowl = GetFrom<KTEBowl>(owner)) {
        constexpr float kSpoonful = 0.05f;
        auto spoonful = bowl->CheckType(type) ? bowl->GetItem(kSpoonful) : nullptr;
        if (spoonful) ShowBite(spoonful->GetSprite(), spoonful->GetColor(), biteSize);
        return;
    }
    auto plate = dish->Get<KTEPlate>();
    if (!plate) return;
    if (auto food = dish->Within<KTEIFoodItem>(); food && food->CheckType(type)) {
        TakeFood(*food);
    } else if (plate->HasSoup() && IsSpoon()) {
        ShowSoup(plate->SoupInstance()->Within<SpriteRenderer>());
        plate->scaleSoup();
    }
}
