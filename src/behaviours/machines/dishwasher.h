#pragma once
#include "core/script.h"

// A rack behind a door, which takes dishes only: what isn't one falls out, and so does a whole stack. Derive a machine
// from it, and tell it when the door opens and shuts, and when the dishes are washed.
class Dishwasher : public KTBehaviour {
    COMPONENT(Dishwasher, KTBehaviour)
    Ref<KTSocket> socket;                   // the rack
    std::vector<std::string> allowedNames;  // parts of the names of dishes; none: their tag says it
    bool isOpen = false;

    void Start() override;
    static void Clean(const KTSocket& rack);  // what the dishes held is gone

  protected:
    Dishwasher() = default;
    virtual void Arrange(KTDraggableObject* /*dish*/) {}  // has just come in
    void LetIn(bool open);                                // nobody reaches through a shut door

  private:
    void HandleOnBeforeReceiveObject(Object*, KTDraggableObject* dish);
    void HandleOnRemovedObject(Object*, KTDraggableObject* dish);
    bool CanEnter(KTDraggableObject* thing) const;
};
