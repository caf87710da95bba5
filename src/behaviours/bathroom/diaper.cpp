#include "behaviours/characters/character.h"
#include "behaviours/things/fade_object.h"

namespace {

// A diaper. On a baby it is used at once, and falls off. From the trash it comes back clean.
class KTEDiaper : public KTInteractive {
    COMPONENT(KTEDiaper, KTInteractive)
    using DefaultSocketTags = KTTagsDefinitions::DefaultSocketTags;
    DefaultSocketTags mySocketTag = DefaultSocketTags::CharOutfit;
    Ref<SpriteRenderer> mySpriteRenderer;
    Ref<Sprite> usedSprite;
    bool disableScriptAfterUse = true;  // a used diaper does nothing until it is clean again

    void Start() override {
        if (!mySpriteRenderer) mySpriteRenderer = Within<SpriteRenderer>();
        if (!usedSprite || !mySpriteRenderer) {
            LogError(gameObject->GetName() + " KTEDiaper missing sprite");
            SetEnabled(false);
            return;
        }
        defaultSprite = mySpriteRenderer->GetSprite();
        Listen(Draggable()->OnDestroyEvent, &Self::Clean);
    }

    void BeforeSave() override {  // a used diaper is thrown away, or it would stay dirty
        if (defaultSprite && mySpriteRenderer->GetSprite() == usedSprite) Draggable()->DestroyMe();
    }

    void OnOverSocketEnter(KTSocket* socket) override { currentSocket = socket; }
    void OnPointerUp(Vector2) override {
        if (!currentSocket || !Fits(currentSocket->socketTag)) return;
        auto baby = currentSocket->Above<KTECharacterController>();
        if (!baby || baby->bodyType != CharacterBodyType::Baby || !baby->Draggable()->IsVisibleByCamera()) return;
        UpdateSprite(usedSprite);
        if (auto fade = Get<KTEFadeObject>()) fade->StartFade();
        if (disableScriptAfterUse) SetEnabled(false);
        if (Draggable()->CurrentSocketParent() == currentSocket) currentSocket->DiscardAll();
        SetWorldPosition(baby->WorldPosition());
        Draggable()->BeginDrop();
    }

  private:
    bool Fits(const SensitiveType& socket) const {
        return socket.IsEqual(mySocketTag) || socket.IsEqual(DefaultSocketTags::CharLeftHand) ||
               socket.IsEqual(DefaultSocketTags::CharRightHand);
    }

    void UpdateSprite(const Ref<Sprite>& sprite) {
        mySpriteRenderer->SetSprite(sprite);
        Draggable()->Physics()->UpdateColliders();
    }

    void Clean() {
        UpdateSprite(defaultSprite);
        if (disableScriptAfterUse) SetEnabled(true);
    }

    Ref<KTSocket> currentSocket;  // the last socket over which a finger held it
    Ref<Sprite> defaultSprite;
};
DESCRIBE(KTEDiaper, mySocketTag, mySpriteRenderer, usedSprite, disableScriptAfterUse);

}  // namespace
