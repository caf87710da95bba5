#pragma once
#include "behaviours/characters/character.h"

// Something that looks or lies differently depending on where it is put, and on who has it: a towel hangs on a hook,
// and is wound around a head.
class KTEDraggableTransformer : public KTBehaviour {
    COMPONENT(KTEDraggableTransformer, KTBehaviour)

    struct DT_TransformModule {  // one way of being; the first that fits counts
        RECORD(DT_TransformModule)
        bool checkCharacterBodyType = false;
        CharacterBodyType bodyType{};
        bool checkCharacterGender = false;
        CharacterGender characterGender{};
        bool checkCharacterState = false;
        CharState characterState{};
        SensitiveType socketTag;
        Vector2 position;
        float rotation = 0, scale = 1;
        KTSocketTag::FlipDirection flip{};  // only kept
        bool ignoreThisSocket = false;      // it doesn't go there
        Ref<GameObject> go;                 // its look, instead of defaultGO
    };

    bool applyAsOverride = false;  // moves the thing itself instead of its pictures
    std::vector<DT_TransformModule> transformators;
    Vector2 oPosition, oPosition2;  // of the thing and of its pictures, as they are otherwise
    Ref<GameObject> defaultGO;

    void Apply(KTSocket* socket);  // for those who put it there by hand

    void Start() override;
    void WhenLoaded() override;

  private:
    const DT_TransformModule* CheckBeforeTransform(const KTSocket* socket) const;
    bool IgnoreInterogation(KTSocket* socket);
    void OnReceived(Object* sender, KTSocket* socket);
    void OnRemoved();
    void CharacterStateChanged();
    void Transform(const DT_TransformModule* module);
    void SetLook(GameObject* look);

    Ref<KTDraggableObject> draggable;
    Ref<KTECharacterController> character;
};
