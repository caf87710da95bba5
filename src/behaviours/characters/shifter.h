#pragma once
#include "behaviours/characters/character.h"

// A thing that shares a socket with others of its kind, like a hair clip. Each has a place of its own there: see
// KTEShifterDataHolder. When its wearer sits down or goes to sleep, it stays, hides or falls off.
class KTEDraggableShifter : public KTInteractive {
    COMPONENT(KTEDraggableShifter, KTInteractive)
    enum class CharacterBehavior : int32_t { None, Hide, Discard };

    Delegate OnAdded, OnRemoved, OnBehaviour;  // it got a place; lost it; reacted to the wearer's new pose
    List<int> shifterIDs;                      // the rows that it can use; the first that fits a socket counts
    CharacterBehavior behaveSit{}, behaveStand{}, behaveSleep = CharacterBehavior::Hide;
    Ref<KTSocket> selectedSocket;       // null while it has no place
    int inShifter = -1, inModule = -1;  // the row and the number of its place

    void Awake() override;
    void WhenLoaded() override;
    void BeforeSave() override;
    void OnDestroy() override { GiveBack(); }
    void OnPointerDown(Vector2 position) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;

  private:
    int GetShifter(const KTSocket* socket) const;
    bool ShouldIgnoreSocket(KTSocket* socket);
    void GiveBack();
    void FollowCharacter();
    void OnCharacterStateChange(CharState state);
    CharacterBehavior BehaviourFor(CharState state) const;
    void Fall();

    Ref<KTDraggableObject> draggable;
    Ref<KTECharacterController> character;
    std::optional<Vector2> letGoAt;  // where the finger let go of it, in world units
};
