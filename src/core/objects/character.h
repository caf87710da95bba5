#pragma once

class KTDraggableObject;

// Marks the component that makes a draggable a character: those stay where they are let go in the menu strip, and
// travel between sibling apps.
struct ICharacter {
    virtual ~ICharacter() = default;

    // For saves. A character that waits in the menu is put into a room, so that it is saved there.
    virtual void PullOutFromMenu() {}
    // What it wore or held has left it, and may fall now.
    virtual void Lose(KTDraggableObject*) {}
    virtual bool ForcedHidden() const { return false; }  // it stays in this app
    virtual void RemoveFromMenu() {}                     // it belongs to another app and is about to go
    // It came from another app (visiting) or back from one, and shall wait in the menu.
    virtual void Arrive([[maybe_unused]] bool visiting) {}
    virtual void OnTownLoaded() {}
};

// Marks what characters wear.
struct IWearable {
    virtual ~IWearable() = default;
};
