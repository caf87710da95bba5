#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/wearables/clothing.h"

// A mannequin: a stand that wears clothes like a person.
class KTECharacterMannequin : public KTBehaviour {
    COMPONENT(KTECharacterMannequin, KTBehaviour)

    CharacterBodyType bodyType{};
    KTEClothing::ClothStateType outfitState{};
    KTECharacterController::CharacterSocketData socketData;
    KTECharacterController::CharacterVisualData visualData;

    Vector2 rightShoePos, leftShoePos;  // seen from the shoes socket
    float rightShoeRot = 0, leftShoeRot = 0;

    void HideWig() { SetWigActive(false); }
    void ShowWig() { SetWigActive(true); }
    // null: the one in its socket.
    void SortHatAndMask(const KTEHat* hat = nullptr, const KTEMask* mask = nullptr, const KTEWig* wig = nullptr);
    void SortHead(const KTEHat* hat, const KTEMask* mask) const { socketData.SortHead(hat, mask); }
    // For content that calls it. Unlike that of BodySockets, which clothes call, it sorts the socket of the shoes.
    void SortShoesAndGloves(KTEClothing* clothing = nullptr, KTEShoes* shoe = nullptr, KTEGloves* gloveL = nullptr,
                            KTEGloves* gloveR = nullptr) const;

    void Awake() override;

  private:
    void SetWigActive(bool isActive);
    void SetupShoes();
    void SocketsSetup();
    void RemoveItem(KTDraggableObject* thing);
};

// Marks a plain stand and tells the age of its shape.
class KTEMannequin : public KTBehaviour {
    COMPONENT(KTEMannequin, KTBehaviour)
    CharacterBodyType bodyType{};
};
