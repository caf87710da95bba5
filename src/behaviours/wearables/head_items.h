#pragma once
#include "behaviours/wearables/cloth_item.h"

// How something looks on a body, lying about, and in a finger.
struct WornSprites {
    Ref<Sprite> normal, folded, hanged;
    Ref<Sprite>& Of(KTEClothItem::BaseClothState state);
};

// The base of hats, glasses and other clothes that look different on a body. A finger can take them off again.
class PicturedClothItem : public KTEClothItem {
    COMPONENT(PicturedClothItem, KTEClothItem)

    // Without a picture for the state: the one for a body, which is at first the one that content shows.
    void ChangeState(BaseClothState state);
    void SetBase() { ChangeState(BaseClothState::NORMAL); }
    void SetFolded() { ChangeState(BaseClothState::FOLDED); }
    void SetHanged() { ChangeState(BaseClothState::HANGED); }

    void Start() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnGroundPlaced(Collider2D*) override { SetFolded(); }  // first, because furniture hides small things sooner
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;

  protected:
    PicturedClothItem() = default;
    virtual Ref<Sprite>& Look(BaseClothState state) = 0;
    enum class Wearing { ThingsInSockets, AlsoThis };
    // Adjusts hair, wig and mouth of the wearer. AlsoThis: as if this item was in its socket already.
    virtual void AdjustHead(KTSocket* /*socket*/, Wearing) {}
    // Adjusts the wearer's head to these items. null: the one in its socket.
    static void SortHead(const KTSocket* socket, const KTEHat* hat, const KTEMask* mask, const KTEWig* wig);
    virtual bool IsWornIn(const KTSocket* socket) const { return CheckSocket(socket->socketTag.name); }
    // How it looks if it isn't worn when the game begins. socket: in which it is, or null.
    virtual BaseClothState StateAtStart(const KTSocket* /*socket*/) const { return BaseClothState::FOLDED; }
    virtual void ShowCarried() { ChangeState(dragState); }

  private:
    void HandleGrownBack(Object* socket) { AdjustHead(As<KTSocket>(socket), Wearing::ThingsInSockets); }
};

// A hat. It can flatten or hide the hair below.
class KTEHat : public PicturedClothItem {
    COMPONENT(KTEHat, PicturedClothItem)
    using HatEffect = HairEffect;
    struct HatState : WornSprites {
        RECORD(HatState)
    };

    HatState hatStates;
    HatEffect effect{};
    bool forceMaskBack = false;       // the hat is in front of every mask
    bool discardWhenSleeping = true;  // falls off when the wearer lies down

    void Awake() override { type = ClothType::HAT; }
    void Start() override {}  // until somebody takes it, it looks as content shows it
    void OnOverSocketEnter(KTSocket* socket) override;

  protected:
    Ref<Sprite>& Look(BaseClothState state) override { return hatStates.Of(state); }
    void ShowCarried() override;  // as on a head
    void AdjustHead(KTSocket* socket, Wearing wearing) override;
};

// A mask for the whole face, or for a part of it.
class KTEMask : public PicturedClothItem {
    COMPONENT(KTEMask, PicturedClothItem)
    struct MaskState : WornSprites {
        RECORD(MaskState)
    };

    bool blockMouth = false;  // the wearer can't eat
    MaskState maskStates;
    bool maskInFront = false;  // of most hats
    bool singleState = false;  // true: the same look in every state
    bool keepHairAndWig = true;
    bool discardGlasses = true;                    // they fall off, and no others can be put on
    bool disabledGlassesSocket = false;            // this mask has closed that socket
    std::string charSocket = "Default\\CharMask";  // where it is worn

    void Awake() override { type = ClothType::MASK; }
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;

  protected:
    Ref<Sprite>& Look(BaseClothState state) override {
        return maskStates.Of(singleState ? BaseClothState::NORMAL : state);
    }

    void AdjustHead(KTSocket* socket, Wearing wearing) override;
    bool IsWornIn(const KTSocket* socket) const override { return socket->socketTag.name == charSocket; }
    BaseClothState StateAtStart(const KTSocket* socket) const override {
        return socket ? BaseClothState::HANGED : BaseClothState::FOLDED;
    }
};

// A wig, or an extension for the wearer's own hair.
class KTEWig : public PicturedClothItem {
    COMPONENT(KTEWig, PicturedClothItem)
    using WigEffect = HairEffect;

    Ref<Sprite> headSprite, holdSprite, idleSprite;  // worn, in the finger, lying about
    bool actAsHairExtension = false;                 // has the colour of the hair, and shows below a hat
    bool goBehindHair = true;                        // only for extensions
    WigEffect effect{};
    Color resetColor = kWhite;  // its own colour, if it is an extension

    void Awake() override;
    void Start() override {}  // like a hat
    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;

  protected:
    Ref<Sprite>& Look(BaseClothState state) override;
    void AdjustHead(KTSocket* socket, Wearing wearing) override;
    bool ShowsUnderHat() const override { return actAsHairExtension; }
    void ShowCarried() override {
        if (holdSprite) ChangeState(BaseClothState::HANGED);
    }

  private:
    void JoinHair(KTSocket* socket);  // null: back to its own colour
    Ref<SpriteRenderer> decoration;   // child "sprite_decor" of an extension: only seen on a head
};
