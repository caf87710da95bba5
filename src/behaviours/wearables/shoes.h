#pragma once
#include "behaviours/characters/character.h"

class KTECharacterMannequin;

bool IsShoesSocket(const KTSocket* socket);

// A pair of shoes. Each is a picture of its own, which the layout of the wearer's body puts on a foot. People lose them
// only to others; stands can be undressed.
class KTEShoes : public KTInteractive, public IWearable {
    COMPONENT(KTEShoes, KTInteractive)

    struct ShoesStates {
        RECORD(ShoesStates)
        Ref<SpriteRenderer> LeftRenderer, RightRenderer;
        void DragSetup() const;  // side by side, as they are carried
        void NormalSetup() const;
        void SleepSetup() const;
        bool IsDragSetup() const;
    };

    Delegate OnEquip, OnUnequip;  // they are on somebody's feet, and no more
    ShoesStates shoesStates;
    bool behindClothing = false;

    Ref<KTECharacterController> Character() const { return character; }
    Ref<KTECharacterMannequin> Mannequin() const { return mannequin; }

    void ToCharacterState();                           // onto the feet, as they are now
    void ActAsPreview(KTSocket* socket, bool active);  // as if it were worn there

    void Awake() override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;

  private:
    void StartFade(float alpha);
    void EndPreview();
    void UpdateColliders();
    void HandleOnRemovedObject(Object* sender, KTDraggableObject* draggable);
    void HandleOnStateChangedCharacter(CharState) { ToCharacterState(); }

    Ref<KTECharacterController> character;
    Ref<KTECharacterMannequin> mannequin;
    Ref<KTEShoes> preview;
    std::vector<Ref<SpriteRenderer>> originalRenderers;  // what the preview hides
    RoutineHandle fade;
};

// Moves and turns the shoes on its object for single bodies and poses, on top of their layout.
class KTEShoesPositionHandler : public Component {
    COMPONENT(KTEShoesPositionHandler, Component)
    struct ShoeModule {
        RECORD(ShoeModule)
        CharacterBodyType bodyType{};
        CharacterGender gender{};  // counts for grown-ups alone
        CharState state{};
        Vector2 rightOffset, leftOffset;
        float rightRotation = 0, leftRotation = 0;
    };
    std::vector<ShoeModule> shoeModules;  // all that fit add up

    void SetProperties(const KTEShoes& shoes) const;
};
