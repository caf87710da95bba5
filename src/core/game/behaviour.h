#pragma once
#include "core/basics/veto.h"
#include "core/game/own_sound.h"
#include "engine/scene/game_object.h"

struct Collision2D;
class Collider2D;
class KTBehaviour;
class KTDraggableObject;
class KTHovering;
class KTIdentifier;
class KTSocket;

#define EVENTS_OF_THE_TOWN(EXTERN)                                     \
    EXTERN template class Event<Object*, Vector2>;                     \
    EXTERN template class Event<Object*, KTSocket*>;                   \
    EXTERN template class Event<Object*, KTHovering*>;                 \
    EXTERN template class Event<Object*, KTDraggableObject*>;          \
    EXTERN template class Event<Object*, KTBehaviour*>;                \
    EXTERN template class Event<Object*, const Collision2D&>;          \
    EXTERN template class Event<Object*, Collider2D*>;                 \
    EXTERN template class Event<Object*, KTDraggableObject*, Vector2>; \
    EXTERN template class ObjectInterogation<KTDraggableObject*, Vector2>;
EVENTS_OF_THE_TOWN(extern)

// The base of nearly every component of the town. A subclass overrides the hooks it needs. Its subscriptions, routines
// and sounds end together with the component, so it never unsubscribes.
class KTBehaviour : public Component {
    COMPONENT(KTBehaviour, Component)

    // The town's events. The first argument is the object that raises the event.
    using Delegate = Event<Object*>;
    using DelegatePosition = Event<Object*, Vector2>;
    using DelegateSocket = Event<Object*, KTSocket*>;
    using DelegateHovering = Event<Object*, KTHovering*>;
    using DelegateDraggable = Event<Object*, KTDraggableObject*>;
    using DelegateObject = Event<Object*, KTBehaviour*>;
    using DelegateCollision = Event<Object*, const Collision2D&>;
    using DelegateCollider = Event<Object*, Collider2D*>;
    using DelegatePositionedDraggable = Event<Object*, KTDraggableObject*, Vector2>;

    // True while things come into sockets without a finger, for example after a restart or when they grow back. Short
    // sounds are silent then, and scripts begin nothing: KTResponse::OnBroughtObject isn't called.
    static inline bool isQuiet = false;

    Delegate OnDestroyEvent;  // raised by DestroyMe, before the pool takes the object

    // Disposes of a thing: takes it out of fingers and sockets, and gives it to the pool. The pool hides it or lets it
    // grow back. Only a thing from a sibling app is really destroyed here, because it goes home to that app.
    void DestroyMe();  // beside the pool, in core/objects/pool.cpp

    // Called when the object's room comes into view or is left, and after each load.
    virtual void OnRoomShownOrHidden(bool /*shown*/) {}
    bool IsRoomShown() const;  // also true outside of all rooms

    bool Active() const { return gameObject->ActiveSelf(); }
    void SetActive(bool on) { gameObject->SetActive(on); }

    // Positions in the plane. Setting x or y keeps z, and setting z keeps x and y.
    Vector2 LocalPosition() const { return transform->LocalPosition(); }
    Vector3 LocalPosition3() const { return transform->LocalPosition(); }
    void SetLocalPosition(Vector2 position) { transform->SetLocalPosition({position, LocalPosition3().z}); }
    void SetLocalPositionX(float x) { SetLocalPosition({x, LocalPosition().y}); }
    void SetLocalPositionY(float y) { SetLocalPosition({LocalPosition().x, y}); }
    void SetLocalPositionZ(float z) { transform->SetLocalPosition({LocalPosition(), z}); }
    Vector2 WorldPosition() const { return transform->Position(); }
    Vector3 WorldPosition3() const { return transform->Position(); }
    void SetWorldPosition(Vector2 position);  // ignored when it isn't a number
    void SetWorldPositionX(float x) { transform->SetPosition({x, WorldPosition3().y, WorldPosition3().z}); }
    void SetWorldPositionY(float y) { transform->SetPosition({WorldPosition3().x, y, WorldPosition3().z}); }
    void SetWorldPositionZ(float z) { transform->SetPosition({WorldPosition(), z}); }
    Vector2 WorldToLocal(Vector2 position) const { return transform->InverseTransformPoint(position); }

    // In degrees. A rotation turns the object about z; the mirror angle flips it about y.
    float LocalRotation() const { return transform->LocalEuler().z; }
    void SetLocalRotation(float degrees);
    float MirrorAngle() const { return transform->LocalEuler().y; }
    void SetMirrorAngle(float degrees);
    float WorldRotation() const { return transform->Euler().z; }
    void SetWorldRotation(float degrees) { transform->SetEuler({0, 0, degrees}); }
    void RotateAround(Vector2 pivot, float angle);  // along the arc, until the local rotation is angle

    Vector2 Scale() const { return transform->LocalScale(); }
    void SetScale(Vector2 scale) { transform->SetLocalScale({scale, transform->LocalScale().z}); }
    int NumOfChilds() const { return transform->ChildCount(); }

    // Switch colliders of the object on or off: the first one, or all that wanted accepts. Without wanted: all of them.
    // SetCollider() switches off.
    void SetCollider(bool on = false);
    void SetColliders(bool on, const std::function<bool(Collider2D*)>& wanted = {});
    void LockFor(float seconds);  // no finger can touch the object meanwhile; a restart unlocks it

    void TellMachine(const char* event);  // the state machine of the object, if it has one

    Ref<KTIdentifier> Identifier() const;  // null, and a line in the log, when the object has none
    int IdentifierID() const;              // 0 when it has none

    // Sounds; all are silent without a clip.
    Ref<KTAudioController> PlaySound(const Ref<AudioClip>& clip, float volume = 1);      // equally loud everywhere
    Ref<KTAudioController> PlaySoundHere(const Ref<AudioClip>& clip, float volume = 1);  // from this object
    OwnSound KeepSound(const Ref<AudioClip>& clip, float volume = 1);  // for this object alone; not started
    OwnSound LoopSound(const Ref<AudioClip>& clip, float volume = 1);  // the same, over and over

  protected:
    KTBehaviour() = default;

    // While the component is enabled, the event calls its hook: Bind<&KTResponse::OnReceivedObject>(event).
    template <auto hook, class... Args>
    void Bind(Event<Args...>& event) {
        ListenWith<hook>(event, hook);
    }

  private:
    template <auto hook, class C, class... P, class... Args>
    void ListenWith(Event<Args...>& event, void (C::*)(P...)) {
        Listen(event, &Self::CallHook<hook, C, P...>);
    }
    template <auto hook, class C, class... P>
    void CallHook(P... args) {
        if (Enabled()) (static_cast<C*>(this)->*hook)(args...);
    }
};
