#pragma once
#include <map>

#include "core/game/menu.h"
#include "core/objects/interactive.h"

enum class CharState : int32_t { Standing, Sitting, Sleeping, None };
ENUM(CharState, Standing, Sitting, Sleeping, None)

// What people and pets have in common: a pose, eyes that blink, and a place in the menu strip.
class Figure : public KTInteractive {
    COMPONENT(Figure, KTInteractive)

    using State = Event<CharState>;
    State OnStateChanged;              // it has taken the pose
    Delegate OnSit, OnSleep, OnStand;  // before it takes the pose

    Delegate OnPointerDownEvent, OnPointerUpEvent;
    Delegate OnDoubleClickEvent;   // let go twice within 0.3 s
    Delegate OnHoldNotMovedEvent;  // held still for 0.75 s; once a press

    CharState charState() const { return _charState; }
    Ref<KTDraggableObject> DraggableObject();

    // Without a lock the next blink undoes it. While the eyes are locked, these change the lock alone.
    void OpenCharacterEyes(bool lockEyesState = false);
    void CloseCharacterEyes(bool lockEyesState = false);
    void OpenEyes();  // the two halves of a blink; each calls the other after a while
    void CloseEyes();

    // A collider of the figure's own object that others share by name; made on first use.
    template <class T>
    Ref<T> GetColliderFromIdentifier(const std::string& identifier) {
        auto [found, isNew] = colliders.try_emplace(identifier);
        if (isNew) found->second = gameObject->Add<T>();
        return As<T>(found->second);
    }

    virtual std::string GetGroupString() const = 0;  // its group in the menu strip
    bool IsInMenu() const;
    bool IsReadyToGoInMenu() const;  // held over the strip, where a gap is open for it
    bool FeetsBelowGround();
    void CheckMenu();  // opens, moves and closes that gap

  protected:
    Figure() = default;
    virtual void ShowEyes(bool open) = 0;

    // For the hooks of the pointer.
    void BeginHold();
    void CountHold();
    void CountTap();
    void IgnoreNextTap();  // as if this release had been the first of two
    void CloseGap();

    void MakePlaceholder();           // "menuEmpty", which keeps the gap open
    void TakeOutlineCollider();       // by which fingers find it instead of by a box; it changes with the pose
    void SpreadOver(KTSocket* seat);  // together with whoever sits there

    CharState _charState = CharState::Standing;

  private:
    static constexpr float clickInterval = 0.3f, holdNotMoveTime = 0.75f;  // seconds

    Ref<GameObject> empty;
    float lastClick = 0, holdNotMoved = 0;
    Vector2 startPosition;  // at the press
    bool lockEyesState = false;
    std::map<std::string, Ref<Collider2D>> colliders;
};
