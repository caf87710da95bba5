#pragma once
#include "behaviours/wearables/cloth_item.h"

// A glove. Its picture is for the right hand, and is mirrored on the left hand. Its size is that of the hand.
class KTEGloves : public KTEClothItem {
    COMPONENT(KTEGloves, KTEClothItem)

    bool twoHanded = false;          // one glove dresses both hands
    bool disableHandSocket = false;  // the hand can't hold anything meanwhile
    bool behindClothing = false;
    Ref<AudioClip> soundOnPlacementOnChar;

    void Awake() override { type = ClothType::GLOVE; }
    void GeneratePreview(KTSocket* socket) override;
    void ActAsPreview(KTSocket* socket, bool active) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;

  private:
    void DressOtherHand(KTSocket* otherHand);
    void TurnWithArm(KTSocket* hand);
    void HandleOnStateChanged() { TurnWithArm(Draggable()->CurrentSocketParent()); }
    bool RefusesAll() { return true; }

    bool isCopy = false;  // the glove on the other hand, which isn't saved
    Ref<KTEGloves> twin;  // on the other hand
    Ref<KTEClothItem> otherPreview;
    Ref<KTSocket> takenHand;
};
