#pragma once

class KTDraggableObject;

// Marks the component that makes a draggable a character. Characters can wait in the menu strip, where a finger lets
// them go, and they travel between sibling apps.
struct ICharacter {
    virtual ~ICharacter() = default;

    // Puts a character that waits in the menu into a room. Called before each save, so that it is saved in that room.
    virtual void PullOutFromMenu() {}
    // Called when a thing that the character wore or held has left it. The thing may fall now.
    virtual void HandleLostThing(KTDraggableObject*) {}
    virtual bool StaysInThisApp() const { return false; }
    virtual void RemoveFromMenu() {}  // called before a character of another app leaves the scene
    // Called when the character comes from the apps' shared files, because no room here has it (visiting), or when
    // another app sends it home. It then waits in the menu.
    virtual void HandleArrival([[maybe_unused]] bool visiting) {}
    virtual void OnTownLoaded() {}
};

// Marks what characters wear.
struct IWearable {
    virtual ~IWearable() = default;
};
