#pragma once
#include "core/script.h"

// A thing that piles up with others of its kind when they are dropped onto each other. The lowest thing carries the
// pile, and the others can be taken off.
class KTEStackable : public KTInteractive {
    COMPONENT(KTEStackable, KTInteractive)

    Delegate OnStack, OnUnstack;              // events of the lowest thing; the sender has joined it, or left it
    Delegate OnStackParent, OnUnstackParent;  // sent after these; the sender is the lowest thing

    std::string ID;  // only things with the same ID pile up
    bool canStack = true;
    bool canStackOnTopOfThis = true;
    bool unstackWhenDestroyed = false;  // the whole pile is thrown away with its lowest thing
    int stackLimit = -1;                // of the whole pile; below 0: no limit
    Ref<AudioClip> stackingSound;
    bool precisePlacement = false;  // on the upper edge of the thing below, not in even steps
    float stackHeightOffset = 0.3f, stackDepthOffset = -0.01f;  // from one thing to the next
    float stackCheckDistance = 0.1f;                            // how far to the side a held thing can join
    Color selectedColor{0, 1, 0, 1};                            // tint of a held thing that would join
    List<Ref<KTEStackable>> stack;  // only of the lowest thing: all things on it, from below

    KTEStackable* GetFirstMember() { return stackParent ? stackParent.get() : this; }
    KTEStackable* GetLastMember();
    bool IsMember() const { return bool(stackParent); }  // lies on another one

    // Returns the lowest thing of the pile that it joined; null if it can't join.
    KTEStackable* AddToStackParent(KTEStackable* parent, KTSocket* socket = nullptr, bool playSound = false);
    bool CheckStackability(KTEStackable* onto, KTSocket* socket = nullptr);
    List<Ref<KTEStackable>> UnStack(KTEStackable* onlyThis = nullptr);  // null: all above the lowest
    void Select(bool isSelected);  // tints the thing and its pile, or ends the tint

    void Awake() override;
    void Start() override;
    void OnDisable() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnAir() override;
    bool RefusesSocket(KTSocket* socket) override { return pileBelowFinger || !FitsInto(socket, 0); }

  private:
    std::string SetupError() const;  // empty when it has all that it needs
    bool IsBuried();
    bool FitsInto(KTSocket* socket, float extraHeight);  // with the pile on it, if that gets higher by extraHeight
    KTEStackable* FindBelow();
    void AimAt(KTEStackable* pile);  // null: no pile
    void Join(KTEStackable* lowest);
    void LeaveParent();
    void Leave();  // without OnUnstackParent
    void Arrange();
    void HandleReturned();

    Ref<KTEStackable> stackParent;
    Ref<KTEStackable> pileBelowFinger;  // which it joins if the finger lets go now
};
