#pragma once
#include "engine/scene/game_object.h"

// Runs the hooks of components. Only for the files of this folder, and for the few others that must know which hook
// runs or which component is being destroyed.
struct Lifecycle {
    static inline const Component* running = nullptr;  // whose hook runs now, or null
    // How many copies, each made by a hook of the one before it, are waking up or starting.
    static inline int nestedCopies = 0;

    // After a change of the object, its parent or scene: activates or deactivates the object and all below it.
    static void UpdateActive(GameObject* object) { UpdateActive(List{object}); }
    static void UpdateActive(const List<GameObject*>& objects);
    static void Enable(Component* component);
    static void Disable(Component* component);
    static void DestroyNow(GameObject* object);
    static void DestroyNow(Component* component);
    static bool IsEnding(const Component* component);  // it is being destroyed, alone or with its object
    static void DestroyLater(Object* object, float delay);

    static void RunStarts();  // Start and WhenLoaded of new components
    static void TellLoaded();
    static void TellPaused();
    static void TellBeforeSave();
    static void LeaveOutVanishing();  // keeps out of the save what DestroyLater will destroy after it
    static void RunHook(Hook hook);   // one that runs in every frame
    static void RunDelayedCalls();
    static void RunDestruction();  // destroys what is due, then frees the memory of all that died
    static void Clear();

    static void AddComponent(GameObject* object, Component* component);  // a new component joins its object
    static void ReplaceComponent(Component* old, Component* successor);  // successor is already at old's place

  private:
    static bool MayBeActive(const GameObject* object);
    // Sets activeInHierarchy of the object and of all below it, and adds their components to the list.
    static void MarkActive(GameObject* object, bool active, List<Component*>& components);
    static void AwakeAndEnable(Component* component);
    static void CallAwake(Component* component);
    static List<Ref<Component>> StartedWith(Hook hook);
    static void FreeLater(Object* dead);  // all Refs to it become null now; its memory is freed at the end of the frame
};
