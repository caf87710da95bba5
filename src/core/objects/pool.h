#pragma once
#include <map>

#include "core/game/singletons.h"
#include "core/objects/draggable.h"

class KTIdentifier;

// Knows the objects of the scene that have an identifier, and decides what happens to an object after DestroyMe. A
// draggable grows back at its home after half a minute. A thing of a sibling app goes home to that app. Any other
// object waits, switched off, until a script needs one of its kind.
class KTPoolManager : public ManagerSingleton<KTPoolManager> {
    ASSET(KTPoolManager, ManagerSingleton<KTPoolManager>)
    static constexpr float kGrowBackTime = 30;  // seconds until a draggable is seen again

    Ref<GameObject> foodParticle, cookParticle;
    Ref<AudioClip> sleepAudioGeneral, sleepAudioGirl, sleepAudioBaby;
    bool spawnersNeverRunOut = false;  // except for those with runsOut

    // A KTIdentifier joins when it wakes up, or when a saved town is loaded, and leaves when it is destroyed.
    void AddItem(KTIdentifier* identifier);
    void RemoveItem(KTIdentifier* identifier);

    // A switched-off object with that identifier, or null.
    Ref<GameObject> GetObject(int objID);
    // All active objects with these identifiers.
    List<GameObject*> GetActiveObjects(const List<int>& objectsID);
    // One switched-off object for each identifier, if there is one. maxCount 0 means no limit.
    List<GameObject*> GetObjectsFromList(const List<int>& objectsID, int maxCount = 0,
                                         const std::function<bool(GameObject*)>& shouldAccept = {});
    // The same for the children of a transform, active or not. No child is returned twice.
    List<GameObject*> GetObjectsFromChild(const List<int>& objectsID, const Ref<Transform>& transform, int maxCount = 0,
                                          const std::function<bool(KTIdentifier*)>& shouldAccept = {});
    Ref<GameObject> GetObjectFromChild(int objectID, const Ref<Transform>& transform);

    // Listeners return false when they took the object themselves.
    template <class C, class B>
    void StartListenToDestroy(C* owner, bool (B::*method)(KTBehaviour*)) {
        onDestroyDraggable.emplace_back(owner, method);
    }

    template <class C, class B>
    void StopListenToDestroy(C* owner, bool (B::*method)(KTBehaviour*)) {
        auto first = std::ranges::find(onDestroyDraggable, DestroyListener(owner, method));
        if (first != onDestroyDraggable.end()) onDestroyDraggable.erase(first);
    }

    void DestroyGameObject(KTBehaviour* object);

    void HandleAwake() override;
    void HandleUpdate() override;

  private:
    using DestroyListener = Handler<bool(KTBehaviour*)>;
    // A draggable that is hidden for a while and then grows.
    struct ObjectIntroAnimation {
        Ref<KTDraggableObject> draggable;
        List<Ref<Collider2D>> disabledColliders;
        List<Ref<Renderer>> disabledRenderers;  // those beside its pictures, like a balloon's string
        double instanceCreationTime = 0;
        float speed = 0;
        Vector2 finalScale{1, 1};  // of its pictures; smaller in a doll house

        void SwitchOn() {
            for (auto& collider : disabledColliders)
                if (collider) collider->SetEnabled(true);
            for (auto& renderer : disabledRenderers)
                if (renderer) renderer->SetEnabled(true);
        }
    };
    void DisposeOfCarriedThings(KTDraggableObject* carrier);
    void Hide(KTDraggableObject* thing);
    void Show(KTDraggableObject& thing);
    bool UpdateAnimation(ObjectIntroAnimation& animation);
    void Complete(ObjectIntroAnimation& animation);
    void CompleteAll();

    List<DestroyListener> onDestroyDraggable;
    std::multimap<int, Ref<KTIdentifier>> objects;
    List<ObjectIntroAnimation> objectAnimations;
};
