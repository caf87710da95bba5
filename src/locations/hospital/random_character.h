#pragma once
#include "behaviours/characters/character.h"

// Looks for active people in the whole town, by their age and gender. With removeSocket, whoever is found leaves their
// socket. The first three return null when they find nobody, and so does GetRandomDraggable.
class KTCGetRandomCharacter : public KTBehaviour {
    COMPONENT(KTCGetRandomCharacter, KTBehaviour)
    using Type = CharacterBodyType;
    enum Gender { Any, Male, Female };

    static Ref<KTECharacterController> GetAllCharacter(Type type, int gender = Any, bool removeSocket = false);
    static Ref<GameObject> GetAllGameObject(Type type, int gender = Any, bool removeSocket = false);
    static Ref<KTDraggableObject> GetAllDraggable(Type type, int gender = Any, bool removeSocket = false);
    static List<Ref<KTECharacterController>> GetAllCharacters(Type type, int gender = Any, bool removeSocket = false);
    static List<Ref<GameObject>> GetAllGameObjects(Type type, int gender = Any, bool removeSocket = false);
    static List<Ref<KTDraggableObject>> GetAllDraggables(Type type, int gender = Any, bool removeSocket = false);
    static Ref<KTDraggableObject> GetRandomDraggable(Type type, int gender = Any, bool removeSocket = false);
};
