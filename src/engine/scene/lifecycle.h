#pragma once
#include "engine/scene/game_object.h"

// Which hook runs when. Only for the files of this folder, and for the few others that must know what runs or ends.
struct Lifecycle {
    static inline const Component* running = nullptr;  // whose hook is called just now

    // Brings the object's state, and that of all below it, in line with its own flags, its parent's and its scene's.
    static void Refresh(GameObject* object) { Refresh(std::vector{object}); }
    static void Refresh(const std::vector<GameObject*>& objects);
    static bool MayBeActive(const GameObject* object);
    static void Mark(GameObject* object, bool active, std::vector<Component*>& components);
    static void Enable(Component* component);
    static void Disable(Component* component);
    static void DestroyNow(GameObject* object);
    static void DestroyNow(Component* component);
    static bool IsEnding(const Component* component);  // it is being destroyed, alone or with its object
    static void DestroyLater(Object* object, float delay);

    static void Wake(Component* component);
    static void Bury(Object* dead);  // its memory goes when no game code runs

    static void RunStarts();
    static void TellLoaded();
    static void TellBeforeSave();
    static void TellLoaded(const std::vector<Ref<Component>>& listeners);
    static std::vector<Ref<Component>> StartedWith(Hook hook);
    static void RunHook(Hook hook);
    static void RunDelayed();
    static void RunDestruction();  // what is due, then the memory of all that died
    static void Clear();

    static void Adopt(GameObject* object, Component* component);  // a new component joins its object
    static void Replace(Component* old, Component* successor);    // which already stands in its place
};
