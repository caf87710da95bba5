#pragma once
#include <map>

#include "core/game/menu.h"
#include "core/game/singletons.h"
#include "engine/draw/renderer.h"

struct RoomInformations;
class KTPhysics;

// The strip below the rooms: whoever isn't in a room waits here, in groups, of which it shows one. To show it the
// camera goes down and the strip comes up; it closes by itself as soon as the player turns to the room again. The start
// room has none.
class BottomMenu : public MonoSingleton<BottomMenu>, public IMenu {
    COMPONENT(BottomMenu, MonoSingleton<BottomMenu>)

    using MonoSingleton<BottomMenu>::Instance;
    // A group that keeps nobody. Who was made while playing is gone when dropped into it; all others go back to their
    // own group, which opens.
    static constexpr auto kDelete = "DELETE";

    // The places of those who wait, from left to right.
    struct MenuLayout {
        struct MenuEntry {
            float localOffset = 0;  // x, from the middle
            Ref<GameObject> gameObject;
        };
        std::vector<MenuEntry> Entrys;

        // Answers where one more would stand, which is half the width of all.
        float Update(const Transform& parent, float spacing, int maxNumberOfObjects);
        const MenuEntry* GetMenuEntry(const GameObject* object) const;  // null when it has none
    };

    Event<bool> hideMenu;                 // at once (true), or beginning to
    Ref<Sprite> wall;                     // of which the strip is made; as high as the strip
    float maxOffset = 1.6f;               // how far it may be slid past the edge of the view
    float yOffset = 0;                    // of what stands in it
    Vector3 hidePosition{-999, -100, 0};  // of the groups that aren't shown: from there on to the left
    float spaceBetwenObjects = 2;
    std::map<std::string, std::vector<Ref<GameObject>>> menuObjects;  // by group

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

    bool IsPutAway(const GameObject* object) const {  // in a group that isn't shown
        constexpr float kShoes = 1;                   // which come back to somebody there may lift them
        return std::abs(object->transform->Position().y - hidePosition.y) < kShoes;
    }

    // ---- showing
    bool IsVisible() const override { return isVisible; }
    void ShowMenu();  // the active group; nothing in the start room
    void HideMenu(bool instant = false) override;
    void SwapGroups(const std::string& group);  // closes, and opens with that one

    void Awake() override;
    void Start() override;
    void LateUpdate() override;

  private:
    static constexpr int numberOfWalls = 56;             // at first
    static constexpr float menuAnimationSpeed = 3;       // of the way, a second
    static constexpr float characterAnimationSpeed = 8;  // units a second

    float Height() const { return wall ? wall->Size().y : 0; }
    void SetupWalls();
    void LengthenWalls(int pieces);
    std::vector<Ref<GameObject>>* GroupOf(const std::string& group, const GameObject* object);
    void AddObjectToCurrentMenu(GameObject* object, bool toClosest, bool snap);
    void AddToGroupInternal(GameObject* object, const std::string& group);
    void RebuildMenu();
    void EnableDisableMenuItemPhysics(GameObject* object, bool enable);
    void Hide(GameObject* object);
    void PutAway(GameObject* object);
    void KeepApart(GameObject* object);
    float UpdateLayout() { return layout.Update(*objects, spaceBetwenObjects, maxNumberOfChars); }
    Vector2 PlaceOf(int index) const;
    void GlideItems();

    bool ShouldHideMenu() const;
    void RoomChanged(RoomInformations* room);
    void CameraMoved(float x);
    void HandleUnfocused(Object*) { HideMenu(true); }
    void HideMenuClick(Vector2) { HideMenu(false); }
    void Slide(Vector2 delta);
    void MoveStrip();
    void Begin(Routine animation);  // in place of the running one
    void Sort(const char* layer, int order);
    void PlaceCamera(float height);
    Routine YShowMenu();
    Routine YHideMenu();
    Routine YSwapMenu(std::string group);

    Ref<Transform> walls, objects;
    int maxNumberOfChars = 0;
    float width = 0, wallsWidth = 0;  // halves: of what waits, of the strip
    float offsetX = 0;                // by which it is slid in a frame
    bool justSet = false;             // by a finger, in this frame
    bool isVisible = false, isClosing = false;
    MenuLayout layout;
    Ref<SortingGroup> sortingGroup;
    std::string currentMenuGroup = "none";
    std::map<Ref<GameObject>, std::vector<Ref<KTPhysics>>> disabledPhysicsList;  // what waits with somebody
};
