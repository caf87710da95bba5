#pragma once
#include <map>

#include "core/game/singletons.h"
#include "core/objects/draggable.h"

class KTIdentifier;

// Knows every identified object of the scene, and decides what becomes of what DestroyMe disposes of: draggables grow
// back where they belong after half a minute, things of sibling apps go home, all else waits, switched off, for the
// next who needs one of its kind.
class KTPoolManager : public ManagerSingleton<KTPoolManager> {
    ASSET(KTPoolManager, ManagerSingleton<KTPoolManager>)

    Ref<GameObject> foodParticle, cookParticle;
    Ref<AudioClip> sleepAudioGeneral, sleepAudioGirl, sleepAudioBaby;

    // Every KTIdentifier joins when it is created and leaves when it is destroyed.
    void AddItem(KTIdentifier* identifier);
    void RemoveItem(KTIdentifier* identifier);

    // An object of that kind that is switched off, or null.
    Ref<GameObject> GetObject(int objID);
    // All of these kinds that are about, switched on.
    std::vector<GameObject*> GetPresent(const std::vector<int>& objectsID);
    // One for each number, as far as there are any; maxCount 0 is no limit.
    std::vector<GameObject*> GetObjectsFromList(const std::vector<int>& objectsID, int maxCount = 0,
                                                const std::function<bool(GameObject*)>& shouldAccept = {});
    // The same among the children of a transform, active or not, each of them once.
    std::vector<GameObject*> GetObjectsFromChild(const std::vector<int>& objectsID, const Ref<Transform>& transform,
                                                 int maxCount = 0,
                                                 const std::function<bool(KTIdentifier*)>& shouldAccept = {});
    Ref<GameObject> GetObjectFromChild(int objectID, const Ref<Transform>& transform);

    // Listeners answer false when they took the object themselves.
    template <class C, class B>
    void StartListenToDestroy(C* owner, bool (B::*method)(KTBehaviour*)) {
        onDestroyDraggable.emplace_back(owner, method);
    }
    template <class C, class B>
    void StopListenToDestroy(C* owner, bool (B::*method)(KTBehaviour*)) {
        auto found = std::find(onDestroyDraggable.begin(), onDestroyDraggable.end(), DestroyListener(owner, method));
        if (found != onDestroyDraggable.end()) onDestroyDraggable.erase(found);
    }
    void DestroyGameObject(KTBehaviour* object);

    void HandleAwake() override;
    void HandleUpdate() override;

  private:
    using DestroyListener = Handler<bool(KTBehaviour*)>;
    // A draggable that is hidden for a while and then grows.
    struct ObjectIntroAnimation {
        Ref<KTDraggableObject> draggable;
        std::vector<Ref<Collider2D>> colliders;  // switched off meanwhile
        std::vector<Ref<Renderer>> trimmings;    // beside its pictures, as a balloon on a string; switched off, too
        float instanceCreationTime = 0, speed = 0;
        Vector2 size{1, 1};  // of its pictures in the end; smaller in a doll house

        void SwitchOn() {
            for (auto& collider : colliders)
                if (collider) collider->SetEnabled(true);
            for (auto& trimming : trimmings)
                if (trimming) trimming->SetEnabled(true);
        }
    };
    void DisposeOfLoad(KTDraggableObject* carrier);
    void Hide(KTDraggableObject* draggable);
    void Show(KTDraggableObject& thing);
    bool UpdateAnimation(ObjectIntroAnimation& animation);
    void Complete(ObjectIntroAnimation& animation);
    void CompleteAll();

    std::vector<DestroyListener> onDestroyDraggable;
    std::multimap<int, Ref<KTIdentifier>> objects;
    std::vector<ObjectIntroAnimation> objectAnimations;
};
