#pragma once
#include "core/script.h"

// The base of dishwashers: a rack behind a door. Things that aren't dishes fall out, and so does a whole stack. A
// subclass calls SetOpen when the door opens and shuts, and Clean when the dishes are washed.
class Dishwasher : public KTBehaviour {
    COMPONENT(Dishwasher, KTBehaviour)
    Ref<KTSocket> socket;            // the rack
    List<std::string> allowedNames;  // parts of the names of dishes; if empty, their tag decides
    bool isOpen = false;

    void Start() override;
    static void Clean(const KTSocket& rack);  // empties the dishes

  protected:
    Dishwasher() = default;
    virtual void Arrange(KTDraggableObject* /*dish*/) {}  // called when a dish comes in
    void SetOpen(bool open);                              // a shut door keeps fingers out

  private:
    void HandleOnBeforeReceiveObject(KTDraggableObject* dish);
    void HandleOnRemovedObject(KTDraggableObject* dish);
    bool CanEnter(KTDraggableObject* thing) const;
};
