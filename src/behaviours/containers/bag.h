#pragma once
#include "core/script.h"

namespace Packing {
// What no container takes: people, pets, piles, other containers and the like.
bool IsRefused(const KTDraggableObject* draggable);
// While it is packed only the thing itself is a body, not what belongs to it.
void SetComponents(KTDraggableObject* draggable, bool enabled);
// What comes out lies before its container, where it can be seen; the next one beside it.
void PutBefore(KTDraggableObject* draggable, const KTBehaviour* container, int number);
}  // namespace Packing

// A bag, basket or box. What is dropped in is made to fit, and has its size again when it is taken out. One thing too
// many jumps out.
class KTEBag : public KTBehaviour {
    COMPONENT(KTEBag, KTBehaviour)

    float socketOffset = 0;  // at which height the things lie
    Ref<AudioClip> fullSound, recieveSound;
    int itemNum = 0;              // that have room
    float width = 0, height = 0;  // of the inside; 0: those of the socket's collider
    float speed = 7.7f;           // of each step on the way in, a second

    Ref<KTSocket> Socket() const { return Below<KTSocket>(Inactive::Include); }

    void Awake() override;
    void Start() override;

  private:
    bool Refuses(KTDraggableObject* draggable, Vector2 position);
    void HandleRecieve(Object* sender, KTDraggableObject* draggable);
    void HandleRemove(Object* sender, KTDraggableObject* draggable);
    void HandleDestroy(Object* sender);
    void Stop(KTDraggableObject* draggable);  // its way in
    void Settle();                            // what was in it already
    void SetDestroyable();
    Routine YFull(Ref<KTDraggableObject> draggable);
    Routine YRecieve(Ref<KTDraggableObject> draggable);

    Ref<KTDraggableObject> bag;
    std::vector<std::pair<Ref<KTDraggableObject>, RoutineHandle>> onTheWay;
};
