#pragma once
#include "engine/scene/game_object.h"

// The strip below the rooms, under the world line y = 0, in which people wait, in groups by their kind. Scripts of
// partners can put pets there, too.
struct IMenu {
    static inline Ref<IMenu> Instance;  // set by the strip when it is created; null in a town without a strip
    virtual ~IMenu() = default;

    virtual bool IsVisible() const = 0;
    virtual void HideMenu(bool instant = false) = 0;
    virtual std::string GetActiveGroup() const = 0;  // the group that the strip shows
    virtual void AddMenuGroup(const std::string& group) = 0;
    // An empty group means the one shown now. toClosest: beside the nearest one who waits; snap: at once in its place.
    virtual void AddObjectToMenu(const std::string& group, GameObject* object, bool toClosest, bool snap) = 0;
    // Look in the named group first, then in all others.
    virtual bool ContainsObject(const std::string& group, const GameObject* object) const = 0;
    virtual void RemoveObjectFromMenu(const std::string& group, GameObject* object) = 0;
    virtual bool RemoveIfInMenu(const std::string& group, GameObject* object) = 0;  // then the object can fall again
    virtual float GetLocalOffset(const GameObject* object) const = 0;  // x of its place, from the row's middle
};

// The questions that the strip asks the people who wait in it.
struct IMenuLayoutElement {
    virtual ~IMenuLayoutElement() = default;
    virtual Vector2 GetOffsetInMenu() = 0;  // from its place in the row
    virtual std::string GetGroupString() const = 0;
};
