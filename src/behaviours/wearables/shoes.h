#pragma once
#include "behaviours/characters/character.h"

class KTECharacterMannequin;

bool IsShoesSocket(const KTSocket* socket);

// A pair of shoes, with one picture for each foot. The layout of the wearer's body places them. A finger can take them
// off a mannequin, but on people it can only replace them by other shoes.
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

    Delegate OnEquip, OnUnequip;  // the shoes were put on; were taken off
    ShoesStates shoesStates;
    bool behindClothing = false;

    Ref<KTECharacterController> Character() const { return character; }
    Ref<KTECharacterMannequin> Mannequin() const { return mannequin; }

    virtual float Lift() const { return 0; }           // how much higher the wearer stands than on the soles
    void ToCharacterState();                           // fits the shoes to the feet in the present pose
    void ActAsPreview(KTSocket* socket, bool active);  // as if the shoes were worn there
    void AddToSocket(KTSocket* socket) {
        if (socket) OnOverSocketRecieve(socket);
    }

    void Awake() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;

  private:
    void EndPreview();
    void HandleOnRemovedObject(Object* sender, KTDraggableObject* thing);
    void HandleOnStateChangedCharacter() { ToCharacterState(); }

    Ref<KTECharacterController> character;
    Ref<KTECharacterMannequin> mannequin;
    Ref<KTEShoes> preview;
    List<Ref<SpriteRenderer>> originalRenderers;  // what the preview hides
    RoutineHandle fade;
};

// Corrects the place and the angle of these shoes for some bodies and poses, in addition to the layout.
class KTEShoesPositionHandler : public Component {
    COMPONENT(KTEShoesPositionHandler, Component)
    struct ShoeModule {
        RECORD(ShoeModule)
        CharacterBodyType bodyType{};
        CharacterGender gender{};  // only checked for adults
        CharState state{};
        Vector2 rightOffset, leftOffset;
        float rightRotation = 0, leftRotation = 0;
    };
    List<ShoeModule> shoeModules;  // all that fit add up

    void SetProperties(const KTEShoes& shoes) const;
};
