#pragma once
#include "core/objects/sensitive.h"

class KTSocket;
struct IInput;

// What a finger holds a thing over: a region, which may be a socket, and an input. Tells the region and the thing when
// that begins, goes on and ends. Listeners may take the thing out of the finger; then nothing more is told.
class HoverTracker {
  public:
    // Each is null when it must not react to the thing.
    struct Hovered {
        Ref<ISensitive> region;
        Ref<IInput> input;
    };

    explicit HoverTracker(KTDraggableObject& thing) : thing(thing) {}
    Hovered FindHovered(Vector2 finger);  // tells nobody
    void Update(Vector2 finger);
    void Drag(Vector2 finger);
    void Drop(Vector2 finger);  // the thing leaves the region

    Ref<ISensitive> currentSensitive;
    Ref<IInput> currentInput;

  private:
    void UpdateRegion(const Ref<ISensitive>& region, Vector2 finger);
    Ref<KTSocket> FindSocket(const Ref<ISensitive>& region);
    void UpdateSocket(Ref<KTSocket> socket, const Ref<KTSocket>& socketBefore, Vector2 finger);

    KTDraggableObject& thing;
};
