#pragma once
#include "behaviours/characters/character.h"

class KTECharacterMannequin;
class KTEClothing;
class KTEStackable;

// What hats and wigs do to the hair below them, as bits. Without HideNothing the hair lies flat. HideAllHair also hides
// the hair behind the body.
enum class HairEffect : uint8_t { HideMainHair = 2, HideAllHair = 4, HideNothing = 8 };
ENUM(HairEffect, HideMainHair, HideAllHair, HideNothing)
OPEN_ENUM(HairEffect)
inline bool HasEffect(HairEffect effect, HairEffect bit) { return int(effect) & int(bit); }

// The base of all clothes for people and mannequins except shoes: outfits, hats, wigs, masks, glasses, gloves, scarves.
// While a finger holds one over its socket, it fades, and a copy in the socket shows how it would look there.
class KTEClothItem : public KTInteractive, public IWearable {
    COMPONENT(KTEClothItem, KTInteractive)
    enum class ClothType : int32_t {
        NONE = 0,
        SHOE = 1,
        CLOTH = 2,
        WIG = 4,
        HAT = 8,
        NECK = 16,
        MASK = 32,
        GLOVE = 64,
        GLASSES = 128,
        ACCESORY = 256
    };
    enum class BaseClothState : int32_t { NORMAL, FOLDED, HANGED };  // worn, lying about, in a finger

    ClothType type{};                                   // subclasses set their own in Awake
    BaseClothState dragState = BaseClothState::HANGED;  // how it looks while it is carried
    bool overrideSocketTagCheck = false;                // true: shows a preview over every socket

    Ref<KTEClothItem> temporaryCloth;  // the preview in the socket; null without one
    Ref<KTECharacterController> currentCharacter;
    Ref<KTECharacterMannequin> currentMannequin;

    Ref<KTDraggableObject> DraggableObject() { return Draggable(); }
    Ref<KTEStackable> Stackable() const;  // null: it doesn't pile up
    Ref<SpriteRenderer> GetSpriteRenderer() const { return spriteRenderer; }
    void SetSpriteRenderer(Ref<SpriteRenderer> renderer) { spriteRenderer = std::move(renderer); }

    bool CheckSocket(std::string_view socketTagName) const;  // true if such clothes are worn there
    void SetFullOpaque();
    void StartFadeOut();  // both stop every other routine of the item
    void StartFadeIn();
    virtual void GeneratePreview(KTSocket* socket);
    // Makes a preview look as if it were worn in the socket; active = false: not any more.
    virtual void ActAsPreview(KTSocket* /*socket*/, bool /*active*/) {}
    static void ClearSocketOfPreviews(KTSocket* socket);
    void ActivateOriginalRenderers();  // shows the things that the preview has hidden

    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;
    void OnEnable() override { SetFullOpaque(); }

  protected:
    void Prepare() override;

    virtual bool ShowsUnderHat() const { return type != ClothType::WIG; }
    void DestroyPreview();
    void SetStackable(bool isStackable);
    void SetCollidersEnabled(bool areEnabled);  // both colliders; they are off while it is worn
    void FallPastWearer();                      // to the wearer's feet, not onto things beside them

    List<Ref<SpriteRenderer>> originalRenderers;
    Ref<KTEClothing> cloth;  // this item as an outfit; null: it is none
    Ref<SpriteRenderer> spriteRenderer;

  private:
    bool CarriesPile();
    void RemovedFromSocket(Object* sender, KTDraggableObject* thing);
};
// Moves a thing that was pushed off its wearer to the side, because shoes go in front of the wearer's feet.
void StepAside(KTDraggableObject* thing, const KTDraggableObject* wearer);
ENUM(KTEClothItem::ClothType, NONE, SHOE, CLOTH, WIG, HAT, NECK, MASK, GLOVE, GLASSES, ACCESORY)
