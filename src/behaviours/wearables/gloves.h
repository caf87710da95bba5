#pragma once
#include "behaviours/wearables/cloth_item.h"

// A glove, drawn for the right hand and mirrored on the left one. How large hands are says the layout of each body.
class KTEGloves : public KTEClothItem {
    COMPONENT(KTEGloves, KTEClothItem)

    bool twoHanded = false;          // dresses both hands
    bool disableHandSocket = false;  // the hand can't hold anything meanwhile
    bool behindClothing = false;
    Ref<AudioClip> soundOnPlacementOnChar;

    void Awake() override { type = ClothType::GLOVE; }
    void GeneratePreview(KTSocket* socket) override;
    void ActAsPreview(KTSocket* socket, bool active) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;

  private:
    void DressOtherHand(KTSocket* other);
    bool IsHandTaken(KTDraggableObject*, Vector2) { return true; }

    bool isCopy = false;  // of a pair: a room is saved without it
    Ref<KTEGloves> twin;  // on the other hand
    Ref<KTEClothItem> otherPreview;
    Ref<KTSocket> takenHand;
};
