#pragma once
#include "behaviours/characters/figure.h"
#include "core/objects/character.h"

class KTEVisibility;

// The base of people, because they wait in the menu strip while the camera doesn't show them. Meanwhile their probe, a
// KTEVisibility, keeps their place in the room. A finger can also put people into the strip. Then the strip owns them:
// they stay there until a finger takes them out.
class MenuGuest : public Figure, public ICharacter, public IMenuLayoutElement {
    COMPONENT(MenuGuest, Figure)

    // A subclass lists these fields in its DESCRIBE.
    bool addToMenu = true;      // false: the person stays in the room when the camera leaves
    bool forcedHidden = false;  // HideCharacter has hidden the person

    Delegate OnBecameVisible, OnBecameInvisible;  // the person has come back from the strip; waits there now
    Delegate onManualAddToMenu;                   // the player has put the person into the strip

    std::string GetGroupString() const override = 0;
    Ref<KTEVisibility> Visibility();
    void ForceAddToMenu(bool toClosest = true, bool snap = false, bool putInAnyCategory = false);
    void PullOutFromMenu() override { VisibilityStatusChanged(true, true); }
    // Moves the thing into the room, if the person is hidden in the strip.
    void HandleLostThing(KTDraggableObject* thing) override;
    // status: the camera shows the person's place. pull: moves a person whom the strip owns into a room, because only
    // rooms are saved.
    void VisibilityStatusChanged(bool status, bool pull = false);
    void ComeBack();  // for a second, to a place that is out of sight, because something moves the person there
    void SaveState();
    void RestoreState(bool fullRestore = true);  // false: a finger has just taken the person out of the strip
    bool OwnedByMenu();
    Vector2 PlaceInRoom();  // where the person stands, or will stand again after the time in the strip

    // For the town's saves.
    bool StaysInThisApp() const override { return forcedHidden; }
    void RemoveFromMenu() override;
    void OnTownLoaded() override;

  protected:
    MenuGuest() = default;
    virtual void TakePose(CharState pose) = 0;
    virtual void HandleSeen() = 0;    // the camera shows the person's place again
    virtual void HandleUnseen() = 0;  // the person has gone into the strip

    void BeginWatch();
    void PlaceProbe();           // in the middle of the person's pictures
    void SetVisibilityParent();  // brings the probe back to the person
    void SocketUpdated();

  private:
    bool IsParked();  // the person is away, and the probe keeps their place
    bool IsAwayUnseen();
    void HandleVisibility(bool isSeen) { VisibilityStatusChanged(isSeen); }
    void Park();
    void PullIntoRoom();
    void PrepareForMenu();
    void DestroyVisibility();

    struct Place {  // the person's place in the room, while they wait in the strip
        Ref<Transform> parent;
        Vector3 position, scale;
        Quaternion rotation;
        CharState state = CharState::Standing;
        bool kinematic = false;
        int order = 0;
    } saved;
    Ref<KTEVisibility> visibility;
};
