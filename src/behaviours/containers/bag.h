#pragma once
#include "core/script.h"

namespace Packing {
// True for things that no container takes: people, pets, piles, other containers and the like.
bool IsRefused(const KTDraggableObject* thing);
// Turns the physics of a thing's parts on or off. They are off while the thing is packed.
void SetComponents(KTDraggableObject* thing, bool enabled);
// Puts a thing in front of its container, where it is seen. Different numbers give places side by side.
void PutInFront(KTDraggableObject* thing, const KTBehaviour* container, int number);
}  // namespace Packing

// A bag, basket or box. Things that are dropped in shrink until they fit, and get their size back when they are taken
// out. When the bag is full, a new thing jumps out again.
class KTEBag : public KTBehaviour {
    COMPONENT(KTEBag, KTBehaviour)

    float socketOffset = 0;  // the height at which things lie in the bag
    Ref<AudioClip> fullSound, recieveSound;
    int itemNum = 0;              // how many things have room
    float width = 0, height = 0;  // of the inside; 0: those of the socket's collider
    float speed = 7.7f;           // steps each second on a thing's way into the bag

    Ref<KTSocket> Socket() const { return Within<KTSocket>(Inactive::Include); }

    void Awake() override;
    void Start() override;

  private:
    bool Refuses(KTDraggableObject* thing);
    void HandleRecieve(Object* sender, KTDraggableObject* thing);
    void HandleRemove(KTDraggableObject* thing);
    void HandleDestroy();
    void StopPacking(KTDraggableObject* thing);  // ends the thing's way into the bag
    void PackSavedThings();
    void SetDestroyable();
    Routine YFull(Ref<KTDraggableObject> thing);
    Routine YRecieve(Ref<KTDraggableObject> thing);

    Ref<KTDraggableObject> bag;
    List<std::pair<Ref<KTDraggableObject>, RoutineHandle>> onTheWay;
};
