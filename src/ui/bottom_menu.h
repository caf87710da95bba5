#pragma once
#include <map>

#include "core/basics/menu.h"
#include "core/game/singletons.h"
#include "engine/draw/sprite_renderer.h"

struct RoomInformations;
class KTPhysics;

// The strip below the rooms, where people wait who aren't in a room. They wait in groups, and the strip shows one
// group. To show the strip, the camera goes down and the strip comes up. It closes by itself as soon as the player
// turns to the room again. The start room has no strip.
class BottomMenu : public MonoSingleton<BottomMenu>, public IMenu {
    COMPONENT(BottomMenu, MonoSingleton<BottomMenu>)

    using MonoSingleton<BottomMenu>::Instance;
    // A group that keeps nobody. People who were made during play are deleted when a player drops them into it. All
    // others return to their own group, which then opens.
    static constexpr auto kDelete = "DELETE";

    // The places of the objects in the strip, from left to right.
    struct MenuLayout {
        struct MenuEntry {
            float localOffset = 0;  // x from the strip's middle, in world units
            Ref<GameObject> gameObject;
        };
        List<MenuEntry> Entrys;

        // Returns where one more object would stand. That is half the width of the whole row.
        float Update(const Transform& parent, float spacing, int maxNumberOfObjects);
        const MenuEntry* GetMenuEntry(const GameObject* object) const;  // null when the object has no place
    };

    Event<bool> hideMenu;                 // true: the strip hides at once; false: it begins to hide
    Ref<Sprite> wall;                     // the strip consists of copies of this picture, and is as high
    float maxOffset = 1.6f;               // how far the strip's end may slide into the view
    float yOffset = 0;                    // height at which objects stand in the strip
    Vector3 hidePosition{-999, -100, 0};  // objects of hidden groups wait from here on to the left
    float spaceBetwenObjects = 2;
    std::map<std::string, List<Ref<GameObject>>> menuObjects;  // by group

    // ---- groups
    const MenuLayout& Layout() const { return layout; }
    std::string GetActiveGroup() const override { return currentMenuGroup; }
    void SetActiveMenuGroup(const std::string& group);
    bool HasGroup(const std::string& group) const { return menuObjects.count(group); }
    void AddMenuGroup(const std::string& group) override { menuObjects[group]; }
    void AddObjectToMenu(const std::string& group, GameObject* object, bool toClosest, bool snap) override;
    bool ContainsObject(const std::string& group, const GameObject* object) const override;
    void RemoveObjectFromMenu(const std::string& group, GameObject* object) override;
    bool RemoveIfInMenu(const std::string& group, GameObject* object) override;
    float GetLocalOffset(const GameObject* object) const override;

    bool IsPutAway(const GameObject* object) const {  // whether it waits in a hidden group
        constexpr float kShoes = 1;                   // shoes that come back to somebody there may lift them
        return std::abs(object->transform->Position().y - hidePosition.y) < kShoes;
    }

    // ---- showing
    bool IsVisible() const override { return isVisible; }
    void ShowMenu();  // the active group; nothing in the start room
    void HideMenu(bool instant = false) override;
    void SwapGroups(const std::string& group);  // closes the strip, and opens it again with this group

    void Awake() override;
    void Start() override;
    void LateUpdate() override;

  private:
    static constexpr int numberOfWalls = 56;             // pieces at the start
    static constexpr int kInFront = 32000;               // sorting order before all things of the rooms
    static constexpr float kHiddenDepth = 2.5f;          // the hidden strip lies so many times its height below 0
    static constexpr float menuAnimationSpeed = 3;       // how many times the strip could open in a second
    static constexpr float characterAnimationSpeed = 8;  // units a second

    float Height() const { return wall ? wall->Size().y : 0; }
    void SetupWalls();
    void LengthenWalls(int pieces);
    List<Ref<GameObject>>* GroupOf(const std::string& group, const GameObject* object);
    void AddObjectToCurrentMenu(GameObject* object, int index);  // as the one of this number from the left
    int IndexBesideClosest(const GameObject* object) const;
    void AddToGroupInternal(GameObject* object, const std::string& group);
    static void Delete(GameObject* madeInPlay);
    void RebuildMenu();
    void EnableDisableMenuItemPhysics(GameObject* object, bool enable);
    void Hide(GameObject* object);
    void PutAway(GameObject* object);
    void SwitchPhysicsOff(GameObject* object);
    float UpdateLayout() { return layout.Update(*objects, spaceBetwenObjects, maxNumberOfChars); }
    Vector2 PlaceOf(int index) const;
    void SnapToPlaces();  // all objects of the strip, at once
    void GlideItems();

    bool ShouldHideMenu() const;
    void RoomChanged(RoomInformations* room);
    void CameraMoved();
    void HideAtOnce();
    void HandleUnfocused() { HideAtOnce(); }
    void HideMenuClick() { HideMenu(); }
    void Slide(Vector2 delta);
    void MoveStrip();
    void SlideTo(const GameObject* guest);   // brings the guest into the view, at once
    void StartAnimation(Routine animation);  // ends the running animation first
    void SetSorting(const char* layer, int order);
    void PlaceCamera(float height);
    Routine YShowMenu();
    Routine YHideMenu();
    Routine YSwapMenu(std::string group, Ref<GameObject> guest = nullptr);  // guest: who shall be in the view

    Ref<Transform> walls, objects;
    int maxNumberOfChars = 0;
    float width = 0, wallsWidth = 0;  // half of the row's width, half of the strip's width
    float offsetX = 0;                // by which the strip slides in a frame
    bool justSet = false;             // whether a finger has set offsetX in this frame
    bool isVisible = false, isClosing = false;
    MenuLayout layout;
    Ref<SortingGroup> sortingGroup;
    std::string currentMenuGroup = "none";
    std::map<Ref<GameObject>, List<Ref<KTPhysics>>> disabledPhysicsList;  // things that rest with each person
};
