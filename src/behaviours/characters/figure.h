#pragma once
#include <map>
#include <optional>

#include "core/basics/menu.h"
#include "core/objects/interactive.h"

enum class CharState : int32_t { Standing, Sitting, Sleeping, None };

// What people and pets have in common: a pose, eyes that blink, and a group in the menu strip. The town only puts
// people there.
class Figure : public KTInteractive {
    COMPONENT(Figure, KTInteractive)

    using State = Event<CharState>;
    State OnStateChanged;              // after the figure has taken a pose
    Delegate OnSit, OnSleep, OnStand;  // while the figure takes the pose, before OnStateChanged

    Delegate OnPointerDownEvent, OnPointerUpEvent;
    Delegate OnDoubleClickEvent;   // two taps within 0.3 s
    Delegate OnHoldNotMovedEvent;  // held still for 0.75 s; at most once in each press

    CharState charState() const { return _charState; }
    Ref<KTDraggableObject> DraggableObject();

    // Without a lock the next blink changes the eyes again. While the eyes are locked, these only change the lock.
    void OpenCharacterEyes(bool lockEyesState = false);
    void CloseCharacterEyes(bool lockEyesState = false);
    void OpenEyes();  // the two halves of a blink; each calls the other after a while
    void CloseEyes();

    // A collider of the figure's own object that scripts of partners share by name; made on first use.
    template <class T>
    Ref<T> GetColliderFromIdentifier(const std::string& identifier) {
        auto [entry, isNew] = colliders.try_emplace(identifier);
        if (isNew) entry->second = gameObject->Add<T>();
        return As<T>(entry->second);
    }

    virtual std::string GetGroupString() const = 0;  // its group in the menu strip
    bool IsInMenu() const;
    bool IsReadyToGoInMenu() const;  // a finger holds the figure over the strip, which shows a gap for it
    bool FeetsBelowGround();
    void CheckMenu();  // opens, moves and closes the gap in the strip

  protected:
    Figure() = default;
    virtual void ShowEyes(bool open) = 0;

    // Subclasses call these from their pointer events.
    void BeginHold();
    void CountHold();
    void CountTap();
    void CountReleaseAsTap();  // so that a quick second tap is a double click
    void CloseGap();

    void MakeMenuGap();
    void TakeOutlineCollider();       // fingers find the figure by its outline, not by a box; it changes with the pose
    void SpreadOver(KTSocket* seat);  // gives everybody on a wide seat a place of their own

    CharState _charState = CharState::Standing;

  private:
    static constexpr float clickInterval = 0.3f, holdNotMoveTime = 0.75f;  // seconds

    Ref<GameObject> menuGap;  // keeps a gap for the figure in the strip
    double lastClick = 0;
    float holdNotMoved = 0;
    std::optional<Vector2> startPosition;  // of the figure when the press began; none after OnHoldNotMovedEvent
    bool lockEyesState = false;
    std::map<std::string, Ref<Collider2D>> colliders;
};
