#pragma once
#include "behaviours/wearables/cloth_item.h"

// How something looks on a body, lying about, and on a rack.
struct WornSprites {
    Ref<Sprite> normal, folded, hanged;
    Ref<Sprite>& Of(KTEClothItem::BaseClothState state);
};

// What looks different on a body than elsewhere. It can be picked off the body again.
class PicturedClothItem : public KTEClothItem {
    COMPONENT(PicturedClothItem, KTEClothItem)

    void ChangeState(BaseClothState state);  // a missing look is the one on a body

    void Awake() override;
    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;

  protected:
    PicturedClothItem() = default;
    virtual Ref<Sprite>& Look(BaseClothState state) = 0;
    // Makes room for it on the wearer's head, or, when it isn't there, for what is.
    virtual void ShowHideHeadStuff(KTSocket* /*socket*/, bool /*isThere*/) {}
    // Around what is given and, beside it, what is worn.
    static void SortHead(const KTSocket* socket, const KTEHat* hat, const KTEMask* mask, const KTEWig* wig);
    bool IsWornIn(const KTSocket* socket) const { return CheckSocket(socket->socketTag.name); }

  private:
    void HandleGrownBack(Object* place, KTDraggableObject*) { ShowHideHeadStuff(As<KTSocket>(place), false); }
};

class KTEHat : public PicturedClothItem {
    COMPONENT(KTEHat, PicturedClothItem)
    using HatEffect = HairEffect;
    struct HatState : WornSprites {
        RECORD(HatState)
    };

    HatState hatStates;
    HatEffect effect{};
    bool forceMaskBack = false;       // in front of every mask
    bool discardWhenSleeping = true;  // falls off when the wearer lies down

    void Awake() override;

  protected:
    Ref<Sprite>& Look(BaseClothState state) override { return hatStates.Of(state); }
    void ShowHideHeadStuff(KTSocket* socket, bool isThere) override;
};

class KTEMask : public PicturedClothItem {
    COMPONENT(KTEMask, PicturedClothItem)
    struct MaskState : WornSprites {
        RECORD(MaskState)
    };

    bool blockMouth = false;  // nothing can be eaten
    MaskState maskStates;
    bool maskInFront = false;  // of most hats
    bool singleState = false;  // it always looks as if worn
    bool keepHairAndWig = true;
    bool discardGlasses = true;          // and none can be put on
    bool disabledGlassesSocket = false;  // it has closed one

    void Awake() override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;

  protected:
    Ref<Sprite>& Look(BaseClothState state) override {
        return maskStates.Of(singleState ? BaseClothState::NORMAL : state);
    }
    void ShowHideHeadStuff(KTSocket* socket, bool isThere) override;
};

class KTEWig : public PicturedClothItem {
    COMPONENT(KTEWig, PicturedClothItem)
    using WigEffect = HairEffect;

    Ref<Sprite> headSprite, holdSprite, idleSprite;  // worn, in the finger, lying about
    bool actAsHairExtension = false;                 // in the colour of the wearer's hair, also below a hat
    bool goBehindHair = true;                        // an extension
    WigEffect effect{};

    void Awake() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;

  protected:
    Ref<Sprite>& Look(BaseClothState state) override;
    void ShowHideHeadStuff(KTSocket* socket, bool isThere) override;
    bool ShowsUnderHat() const override { return actAsHairExtension; }

  private:
    void JoinHair(KTSocket* socket);  // null: it belongs to no hair
    Ref<SpriteRenderer> decoration;   // of an extension, "sprite_decor": seen on a head alone
};
