#pragma once
#include "behaviours/characters/character.h"

class KTECharacterMannequin;

// A pair of shoes. Each is a picture of its own, which the layout of the wearer's body puts on a foot.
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

    Delegate OnEquip, OnUnequip;
    ShoesStates shoesStates;
    bool behindClothing = false;

    Ref<KTECharacterController> Character() const { return character; }
    Ref<KTECharacterMannequin> Mannequin() const { return mannequin; }

  private:
    Ref<KTECharacterController> character;
    Ref<KTECharacterMannequin> mannequin;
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
};
