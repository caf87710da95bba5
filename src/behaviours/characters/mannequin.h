#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/wearables/clothing.h"

// What a place on a body holds, as far as it is a T, unless something is given.
template <class T>
T* Worn(T* given, const Ref<KTSocket>& place, decltype(&KTSocket::FirstChild) first = &KTSocket::FirstChild) {
    auto thing = given || !place ? nullptr : ((*place).*first)();
    return thing ? thing->template Below<std::remove_const_t<T>>(Inactive::Include).get() : given;
}
// The same without what still grows back.
template <class T>
T* Seen(T* given, const Ref<KTSocket>& place) {
    return Worn(given, place, &KTSocket::FirstPresent);
}

// The places on the person, or on the stand, to whom a socket belongs; null when it is nobody's.
const KTECharacterController::CharacterSocketData* BodyAround(const KTSocket* socket);

// A stand that wears clothes like a person.
class KTECharacterMannequin : public KTBehaviour {
    COMPONENT(KTECharacterMannequin, KTBehaviour)

    CharacterBodyType bodyType{};
    KTEClothing::ClothStateType outfitState{};
    KTECharacterController::CharacterSocketData socketData;
    KTECharacterController::CharacterVisualData visualData;

    Vector2 rightShoePos, leftShoePos;  // from the shoes socket
    float rightShoeRot = 0, leftShoeRot = 0;

    void HideWig() { ShowWig(false); }
    void ShowWig(bool show = true);
    // What isn't given is looked for in its socket.
    void SortHatAndMask(const KTEHat* hat = nullptr, const KTEMask* mask = nullptr, const KTEWig* wig = nullptr);
    void SortHead(const KTEHat* hat, const KTEMask* mask) const { socketData.SortHead(hat, mask); }
    void SortShoesAndGloves(KTEClothing* clothing = nullptr, KTEShoes* shoe = nullptr, KTEGloves* gloveL = nullptr,
                            KTEGloves* gloveR = nullptr) const;

    void Awake() override;

  private:
    void SetupShoes();
    void SocketsSetup();
    void RemoveItem(Object* sender, KTDraggableObject* draggable);
};

// Marks a plain stand with the age that it is shaped for.
class KTEMannequin : public KTBehaviour {
    COMPONENT(KTEMannequin, KTBehaviour)
    CharacterBodyType bodyType{};
};
