#include "behaviours/food/plate.h"

#include "behaviours/food/vessels.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/camera_manager.h"
#include "core/objects/hovering.h"

DESCRIBE(KTEPlate, canTakeWith, canPutWith, canDropToTrash, soupPortions, _consumedPortions);
DESCRIBE(KTESilverware, type, foodSprite, consumeDelay, dipDelay);
DESCRIBE(KTESoupLaddleSpawner, soupSprite, laddlePrefab, soupSpriteScale);
DESCRIBE(KTESoupLaddle)
.NotSaved();

static const Vector3 kSoupBelow{0, -0.075f, 0};

static KTSocketTag TagOf(KTSocket* socket) {
    KTSocketTag tag;
    tag.socketTag = socket->socketTag;
    return tag;
}

// -------------------------------------------------------------------------------------------------------------- plate

void KTEPlate::Start() {
    auto socket = PlateSocket();
    Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggable);
    for (auto* child : transform->Children())  // soup from a saved room
    {
        if (NameContains(child->gameObject, "soup", Letters::AnyCase) && !child->gameObject->Get<KTDraggableObject>())
            Destroy(child->gameObject);
    }
    dish = Above<KTDraggableObject>();
    if (!dish) return;
    Listen(dish->OnOverSocketHold, &Self::HandleHold);
    Listen(dish->OnDestroyEvent, &Self::HandleReturned);
}

bool KTEPlate::CheckType(CulteryType type, bool take) const {
    auto& types = take ? canTakeWith : canPutWith;
    return IsListed(types, type);
}

bool KTEPlate::IgnoreDraggable(KTDraggableObject* draggable, Vector2) {
    if (draggable->Get<KTESilverware>()) return false;
    if (HasSoup()) return !draggable->Get<KTESoupLaddle>();
    auto first = PlateSocket()->FirstChild();
    auto food = GetFrom<KTEFoodItem>(first);
    return food && food->isOnlyFood;
}

void KTEPlate::HandleRecieve(Object*, KTDraggableObject* draggable) {
    auto ladle = draggable->Get<KTESoupLaddle>();
    if (!ladle) return;
    if (!ladle->isEmpty()) PourSoup(ladle->soupSprite);
    PlateSocket()->ForceRemove(draggable);
    Destroy(ladle->gameObject);
}

void KTEPlate::PourSoup(const Ref<GameObject>& soup) {
    RemoveSoup();
    soupInstance = Instantiate(soup.get(), transform);
    soupInstance->hideFlags |= GameObject::DontSave;
    soupInstance->transform->SetLocalScale({0.8f, 0.7f, 1});
    soupInstance->transform->SetPosition(WorldPosition3() + kSoupBelow);
}

void KTEPlate::scaleSoup() {
    if (!soupInstance) return;
    if (++_consumedPortions >= soupPortions) {
        RemoveSoup();
        return;
    }
    auto* soup = soupInstance->transform;
    soup->SetLocalScale(soup->LocalScale() * (1 - 1 / float(soupPortions)));
}

void KTEPlate::RemoveSoup() {
    _consumedPortions = 0;
    if (soupInstance) Destroy(soupInstance);
    soupInstance = nullptr;
}

void KTEPlate::HandleHold(Object*, KTSocket* socket) {
    if (socket->socketTag != Food::kTrash || !PlateSocket()->Count() || !WasHeldFor(dish, 1.5f)) return;
    throwing.Stop();
    throwing = StartRoutine(YThrowFood(socket));
}

Routine KTEPlate::YThrowFood(Ref<KTSocket> bin) {
    while (bin && PlateSocket()->Count()) {
        auto food = PlateSocket()->FirstChild();
        PlateSocket()->Remove(food);
        auto tag = TagOf(bin);
        bin->Receive(food, &tag);
        co_await Seconds(0.5f);
    }
}

// ------------------------------------------------------------------------------------------------------------ cutlery

void KTESilverware::Start() {
    biteSize = foodSprite->transform->LocalScale();
    Listen(Draggable()->OnDestroyEvent, &Self::HandleReturned);
}

void KTESilverware::HandleReturned(Object*) { ThrowAway(nullptr); }

bool KTESilverware::IsSpoon() const {
    return type == CulteryType::SPOON || type == CulteryType::BIGSPOON || type == CulteryType::SMALLSPOON;
}

Ref<KTDraggableObject> KTESilverware::Piece() const { return foodSprite->Below<KTDraggableObject>(); }

bool KTESilverware::isEmpty() const {
    auto bite = foodSprite->GetSprite();
    return !Piece() && (!bite || NameContains(bite, "transparent"));
}

void KTESilverware::Carry(const Ref<Sprite>& bite, Color color, Vector3 size) {
    foodSprite->SetSprite(bite);
    foodSprite->SetColor(color);
    foodSprite->SetEnabled(true);
    foodSprite->transform->SetLocalScale(size);
    eatingSound = nullptr;
}

void KTESilverware::CarrySoup(const SpriteRenderer* soup) {
    Carry(soup->GetSprite(), soup->GetColor(), {0.1f, 0.2f, 1});
}

void KTESilverware::Take(KTEIFoodItem& food) {
    auto* item = As<KTEFoodItem>(&food);
    if (item && !item->IsEatable()) return;
    if (food.CheckType(type)) {
        Carry(food.GetItem(true), kWhite, biteSize);
        eatingSound = food.GetFoodSound();
    } else if (food.CheckTypeFood(type) && food.SpawnFood()) {
        auto piece = food.GetPrefab();
        if (!piece) return;
        piece->transform->SetParent(foodSprite->transform);
        piece->transform->SetLocalPosition({});
    }
}

void KTESilverware::ThrowAway(KTSocket* bin) {
    foodSprite->SetSprite(nullptr);
    auto piece = Piece();
    if (!piece) return;
    auto tag = bin ? TagOf(bin) : KTSocketTag();
    if (!bin || !bin->Receive(piece, &tag)) piece->DestroyMe();
}

void KTESilverware::PutPieceInto(KTSocket* socket) {
    auto tag = TagOf(socket);
    auto piece = Piece();
    if (!piece || !socket->Receive(piece, &tag)) return;
    Draggable()->SetTimeHoverSocket(-1000);  // so that it takes nothing from this dish before it has left
}

void KTESilverware::OnOverHoverHold(Object* sender, KTHovering* hover) {
    Super::OnOverHoverHold(sender, hover);
    auto food = isEmpty() && !Food::IsMouth(hover) ? hover->Get<KTEIFoodItem>() : nullptr;
    if (food) Take(*food);
}

void KTESilverware::Taste(KTHovering* mouth) {
    if (isEmpty() || Piece()) return;
    PlaySound(eatingSound ? eatingSound : Food::SoundOf({}));
    KTEFoodParticle::ShowAt(mouth, foodSprite->GetColor());
    foodSprite->SetSprite(nullptr);
    eatingSound = nullptr;
}

void KTESilverware::OnOverSocketHold(Object*, KTSocket* socket) {
    if (Draggable()->TimeHoverSocket() <= dipDelay) return;
    if (socket->socketTag == Food::kTrash) {
        ThrowAway(socket);
        return;
    }
    if (!isEmpty()) {
        auto plate = socket->Get<KTEPlate>();
        if (plate && socket->Count() == 0 && plate->CheckType(type, false)) PutPieceInto(socket);
        return;
    }
    if (auto pot = IsSpoon() && socket->socketTag == Food::kPot ? KTESoupLaddleSpawner::Of(socket) : nullptr) {
        if (pot->isEmpty()) return;
        CarrySoup(pot->Soup());
        pot->ScaleSoup();
        return;
    }
    auto owner = socket->DraggableParent();
    if (auto bowl = GetFrom<KTEBowl>(owner)) {
        auto spoonful = bowl->CheckType(type) ? bowl->GetItem(0.05f) : nullptr;
        if (spoonful) Carry(spoonful->GetSprite(), spoonful->GetColor(), biteSize);
        return;
    }
    auto plate = socket->Get<KTEPlate>();
    if (!plate) return;
    if (auto food = socket->Below<KTEIFoodItem>(); food && food->CheckType(type)) {
        Take(*food);
    } else if (plate->HasSoup() && IsSpoon()) {
        CarrySoup(plate->SoupInstance()->Below<SpriteRenderer>());
        plate->scaleSoup();
    }
}

// --------------------------------------------------------------------------------------------------------------- soup

void KTESoupLaddleSpawner::Start() {
    auto clickable = Get<KTClickableObject>();
    if (!laddlePrefab || !soupSprite || !clickable)
        LogError(Describe() + " needs a ladle, soup and a KTClickableObject");
    else
        Listen(clickable->OnPointerDown, &Self::Clickable_OnPointerDown);
}

Ref<KTESoupLaddleSpawner> KTESoupLaddleSpawner::Of(KTSocket* pot) {
    auto* parent = pot->transform->Parent();
    return GetBelow<KTESoupLaddleSpawner>(parent);
}

bool KTESoupLaddleSpawner::isEmpty() const { return !Soup(); }
Ref<SpriteRenderer> KTESoupLaddleSpawner::Soup() const { return soupSprite->Below<SpriteRenderer>(); }

void KTESoupLaddleSpawner::ScaleSoup() {
    auto* soup = soupSprite->transform;
    soup->SetLocalScale(soup->LocalScale() * (1 - 1 / float(soupSpriteScale)));
    if (soup->LocalScale().x >= 0.6f) return;
    for (auto* part : soup->Children()) part->gameObject->SetActive(false);
}

Ref<GameObject> KTESoupLaddleSpawner::PutSoupOnLaddle(Transform* laddle) {
    if (isEmpty()) return nullptr;
    Ref<GameObject> soup = Instantiate(soupSprite.get(), laddle, false);
    soup->transform->SetLocalPosition(kSoupBelow);
    soup->transform->SetLocalScale({0.12f, 0.5f, 1});
    ScaleSoup();
    return soup;
}

void KTESoupLaddleSpawner::Clickable_OnPointerDown(Object* sender, Vector2 position) {
    if (isEmpty()) return;
    auto* ladle = Instantiate(laddlePrefab.get());
    ladle->transform->SetPosition(position);
    ladle->Get<KTESoupLaddle>()->soupSprite = PutSoupOnLaddle(ladle->transform);
    ladle->transform->SetLocalEuler({0, 0, 285});
    auto draggable = ladle->Get<KTDraggableObject>();
    draggable->IgnoreThisTap();
    KTCameraManager::Instance()->SetDraggable(As<IInput>(sender), draggable, position);
}

void KTESoupLaddle::Start() {
    auto draggable = Get<KTDraggableObject>();
    Listen(draggable->OnPointerUp, &Self::Released);
    Listen(draggable->OnOverSocketHold, &Self::HandleOver);
    Listen(draggable->OnOverHoverHold, &Self::HandleMouth);
    Listen(draggable->OnOverHoverUp, &Self::HandleLetGo);
}

void KTESoupLaddle::Released(Object*, Vector2) { Destroy(gameObject); }

void KTESoupLaddle::HandleOver(Object*, KTSocket* socket) {
    if (!isEmpty() || socket->socketTag != Food::kPot ||
        !WasHeldFor(Get<KTDraggableObject>(), 0.5f * Food::kSocketSecond))
        return;
    if (auto pot = KTESoupLaddleSpawner::Of(socket)) soupSprite = pot->PutSoupOnLaddle(transform);
}

void KTESoupLaddle::HandleMouth(Object*, KTHovering* hover) {
    if (WasHeldFor(Get<KTDraggableObject>(), 1.5f)) HandleLetGo(nullptr, hover);
}

void KTESoupLaddle::HandleLetGo(Object*, KTHovering* hover) {
    if (isEmpty() || !Food::IsMouth(hover)) return;
    KTEFoodParticle::ShowAt(hover, soupSprite->Below<SpriteRenderer>()->GetColor());
    Destroy(std::exchange(soupSprite, nullptr));
    PlaySound(Food::SoundOf({}));
}
