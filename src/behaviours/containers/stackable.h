#pragma once
#include "core/script.h"

// Things of one kind that pile up: dropped onto each other, pulled off from the top, carried from the bottom.
class KTEStackable : public KTInteractive {
    COMPONENT(KTEStackable, KTInteractive)

    Delegate OnStack, OnUnstack;              // of the lowest one: the sender has joined, has left
    Delegate OnStackParent, OnUnstackParent;  // after that; the sender is the lowest one

    std::string ID;  // its kind
    bool canStack = true;
    bool canStackOnTopOfThis = true;
    bool unstackWhenDestroyed = false;  // the others go with the lowest one
    int stackLimit = -1;                // of the whole pile; below 0: none
    Ref<AudioClip> stackingSound;
    bool precisePlacement = false;  // on the upper edge of the one below, in place of even steps
    float stackHeightOffset = 0.3f, stackDepthOffset = -0.01f;  // a step
    float stackCheckDistance = 0.1f;                            // sideways, as far as a held one is noticed
    Color selectedColor{0, 1, 0, 1};                            // of a held one that would join
    std::vector<Ref<KTEStackable>> stack;  // those on top of it, from below; only of the lowest one
    std::vector<Ref<Rigidbody2D>> disabledList;

    KTEStackable* GetFirstMember() { return stackParent ? stackParent.get() : this; }
    KTEStackable* GetLastMember() { return stack.empty() ? this : stack.back().get(); }
    bool IsMember() const { return bool(stackParent); }  // lies on another one

    // Answers the lowest one that it joined; null when it can't.
    KTEStackable* AddToStackParent(KTEStackable* parent, KTSocket* socket = nullptr, bool playSound = false);
    bool CheckStackability(KTEStackable* onto, KTSocket* socket = nullptr);
    std::vector<Ref<KTEStackable>> UnStack(KTEStackable* which = nullptr);  // null: all that lie on it

    void Awake() override;
    void Start() override;
    void OnDisable() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerHold(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnAir(Object* sender) override;
    bool RefusesSocket(KTSocket*) override { return bool(aim); }

  private:
    KTEStackable* FindBelow();
    void Aim(KTEStackable* onto);
    void Join(KTEStackable* lowest);
    void LeaveParent();
    void Arrange();
    void HandleReturned(Object* sender);

    Ref<KTEStackable> stackParent;
    Ref<KTEStackable> aim;  // what it would join, were it let go
};
