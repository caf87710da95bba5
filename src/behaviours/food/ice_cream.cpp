#include "behaviours/food/silverware.h"
#include "behaviours/toolkit/work.h"
#include "core/basics/saving.h"
#include "core/objects/hovering.h"

namespace {

// An ice cream cone, with scoops from a spoon or with ice from a machine. The ice is eaten before the cone. The food of
// the cone may be a part of this object, or stand on the object itself.
class KTEIcecreamHandler : public Meal {
    COMPONENT(KTEIcecreamHandler, Meal)
    float scoopDelay = 1;  // seconds that a spoon is held over it
    Ref<KTEFoodItem> coneFoodItem, scoopsIcecreamFoodItem, spritesIcecreamFoodItem;  // an empty cone has no active ice
    bool growsBack = false;  // an eaten cone disappears, and later there is a new one

    // A new cone has no ice, even if content shows some. A saved cone keeps its ice, which is of one kind.
    void Awake() override {
        if (!Saving::IsLoading() || (IsShown(scoopsIcecreamFoodItem) && IsShown(spritesIcecreamFoodItem))) HideIce();
    }

    void Start() override {
        top = Within<KTHovering>();
        if (!coneFoodItem || !scoopsIcecreamFoodItem || !spritesIcecreamFoodItem || !top) {
            LogError("[KTEIcecreamHandler] Not setup properly. Component won't work!", this);
            SetEnabled(false);
            return;
        }
        for (auto& ice : {scoopsIcecreamFoodItem, spritesIcecreamFoodItem})
            Listen(ice->OnConsumed, &Self::HandleIceConsumed);
        Listen(coneFoodItem->OnConsumed, &Self::HandleConeConsumed);
        Listen(top->OnDraggableHoldHover, &Self::HandleHeldOver);
        Listen(top->OnDraggableDropOverRegion, &Self::AddScoop);
        Listen(Draggable()->OnDestroyEvent, &Self::Reset);
        ProtectCone();
    }

    void OnOverHoverHold(KTHovering* hover) override {
        if (!IsEatenByItself()) Super::OnOverHoverHold(hover);
    }

    void OnOverHoverUp(KTHovering* hover) override {
        if (!IsEatenByItself()) Super::OnOverHoverUp(hover);
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->socketTag == Food::kTrash) HideIce();
    }

    void FillIcecream(Color color) {
        auto& ice = spritesIcecreamFoodItem;
        if (!IsWholeCone() || IsShown(scoopsIcecreamFoodItem)) return;
        ice->SetActive(true);
        ice->Within<SpriteRenderer>()->SetColor(color);
        ice->eatParticleColor = color;
        ice->currentState = ice->StateCount() - 1;
        ice->UpdateSprite();
        ProtectCone();
    }

  protected:
    float BiteTime() const override { return NextToEat()->consumeDelay; }
    void Taste(KTHovering* mouth) override {
        auto& eaten = NextToEat();
        if (eaten->IsEatenUp()) return;
        KTEFoodParticle::ShowAt(mouth, eaten->eatParticleColor);
        eaten->ConsumeFood();
    }

  private:
    const Ref<KTEFoodItem>& NextToEat() const {
        if (IsShown(scoopsIcecreamFoodItem)) return scoopsIcecreamFoodItem;
        return IsShown(spritesIcecreamFoodItem) ? spritesIcecreamFoodItem : coneFoodItem;
    }

    static bool IsShown(const Ref<KTEFoodItem>& ice) { return ice && ice->Active(); }
    bool IsWholeCone() const { return coneFoodItem->currentState == 1; }
    void HandleIceConsumed(Object* sender) {
        As<KTEFoodItem>(sender)->SetActive(false);
        ProtectCone();
    }
    void HideIce() {
        for (auto& ice : {scoopsIcecreamFoodItem, spritesIcecreamFoodItem}) SetShown(ice, false);
        ProtectCone();
    }

    // Nobody can bite into the cone while there is ice on it.
    void ProtectCone() {
        if (coneFoodItem) coneFoodItem->SetEnabled(NextToEat() == coneFoodItem);
    }
    bool IsEatenByItself() const { return NextToEat()->gameObject == gameObject; }

    void HandleConeConsumed() {
        if (growsBack) Draggable()->DestroyMe();
    }
    void Reset() {  // a new cone grows back
        HideIce();
        coneFoodItem->Reset();
    }

    void HandleHeldOver(KTDraggableObject* thing) {
        if (top->GetHoverTime(thing) > scoopDelay) AddScoop(thing);
    }

    void AddScoop(KTDraggableObject* thing) {
        auto spoon = thing->Get<KTESilverware>();
        auto& ice = scoopsIcecreamFoodItem;
        if (!spoon || spoon->isEmpty() || !spoon->IsIceCreamSpoon()) return;
        if (IsShown(spritesIcecreamFoodItem) || !IsWholeCone()) return;
        int scoop = IsShown(ice) ? ice->currentState + 1 : 0;  // its index in foodGameObjects
        if (scoop >= ice->StateCount()) return;
        thing->ResetHoverTime();
        ice->SetActive(true);
        ProtectCone();
        ice->currentState = scoop;
        ice->UpdateSprite();
        ice->foodGameObjects.at(scoop)->Within<SpriteRenderer>()->SetColor(spoon->foodSprite->GetColor());
        spoon->foodSprite->SetSprite(nullptr);
        YFlipSpoon(spoon->Within<SpriteRenderer>());
    }

    void YFlipSpoon(Ref<SpriteRenderer> spoon) {
        emptying.Finish();
        spoon->SetFlip(spoon->FlipX(), true);
        emptying.Begin(this, 0.5f, [spoon] {
            if (spoon) spoon->SetFlip(spoon->FlipX(), false);
        });
    }

    Ref<KTHovering> top;
    TimedWork emptying;  // of a spoon, which is upside down meanwhile
};
DESCRIBE(KTEIcecreamHandler, scoopDelay, coneFoodItem, scoopsIcecreamFoodItem, spritesIcecreamFoodItem, growsBack)
    .NotSaved();
METHODS(KTEIcecreamHandler, FillIcecream);

}  // namespace
