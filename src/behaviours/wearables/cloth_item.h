#pragma once
#include "behaviours/characters/character.h"

class KTECharacterMannequin;
class KTEClothing;
class KTEStackable;

// What hats and wigs do to the hair below them. Without HideNothing it lies flat; HideAllHair also takes the hair
// behind the body away.
enum class HairEffect : uint8_t { HideMainHair = 2, HideAllHair = 4, HideNothing = 8 };
ENUM(HairEffect, HideMainHair, HideAllHair, HideNothing)
inline bool Has(HairEffect effect, HairEffect bit) { return int(effect) & int(bit); }

// The base of what is worn in the outfit, hat, wig, neck, mask, glasses and glove sockets of people and mannequins.
// Held over such a socket it fades, and a copy shows how it would look.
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
    enum class BaseClothState : int32_t { NORMAL, FOLDED, HANGED };  // worn, lying about, on a rack

    ClothType type{};                                   // subclasses set their own in Awake
    BaseClothState dragState = BaseClothState::HANGED;  // how it looks while it is carried
    bool overrideSocketTagCheck = false;                // shows itself over every socket

    Ref<KTEClothItem> temporaryCloth;  // the copy that shows how it would look
    Ref<KTECharacterController> currentCharacter;
    Ref<KTECharacterMannequin> currentMannequin;

    Ref<KTDraggableObject> DraggableObject() { return Draggable(); }
    Ref<KTEStackable> Stackable() const;  // null: it doesn't pile up
    Ref<SpriteRenderer> GetSpriteRenderer() const { return spriteRenderer; }
    void SetSpriteRenderer(Ref<SpriteRenderer> renderer) { spriteRenderer = std::move(renderer); }

    bool CheckSocket(std::string_view socketTagName) const;  // whether it is worn there
    void SetFullOpaque();
    void StartFadeOut();  // both stop every other routine of the item
    void StartFadeIn();
    virtual void GeneratePreview(KTSocket* socket);
    // For a copy inside a thing that can be worn in several ways: behave as if worn there, or no more.
    virtual void ActAsPreview(KTSocket* /*socket*/, bool /*active*/) {}
    static void ClearSocketOfPreviews(KTSocket* socket);
    void ActivateOriginalRenderers();  // shows again what the socket held

    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;
    void OnEnable() override { SetFullOpaque(); }

  protected:
    void Prepare() override;

    virtual bool ShowsUnderHat() const { return type != ClothType::WIG; }
    void DestroyPreview();
    void LetPileUp(bool on);
    void TurnColliders(bool on);  // both: what is worn isn't touched
    void FallPastWearer();        // down to its feet, not onto what stands around it

    std::vector<Ref<SpriteRenderer>> originalRenderers;
    Ref<KTEClothing> cloth;  // the outfit on the same object, if it is one, too
    Ref<SpriteRenderer> spriteRenderer;

  private:
    bool CarriesPile(KTSocket*);
    void RemovedFromSocket(Object* sender, KTDraggableObject* draggable);
};
// What is pushed off somebody on the floor lies beside them: before their feet it would be in the way of shoes.
void StepAside(KTDraggableObject* thing, const KTDraggableObject* wearer);
ENUM(KTEClothItem::ClothType, NONE, SHOE, CLOTH, WIG, HAT, NECK, MASK, GLOVE, GLASSES, ACCESORY)
ENUM(KTEClothItem::BaseClothState, NORMAL, FOLDED, HANGED)
