#pragma once
#include "core/basics/user_interface.h"
#include "engine/ui/layout.h"
#include "ui/gifts.h"
#include "ui/hidden_graphics.h"
#include "ui/interface_button.h"

// The screen on which a player chooses a gift: up to three bubbles. A first touch shows what is inside, a second one
// takes it and costs the hearts.
class KTGiftSystem : public MonoSingleton<KTGiftSystem> {
    COMPONENT(KTGiftSystem, MonoSingleton<KTGiftSystem>)
    static constexpr auto PREFS_COLLECTED_FIRST = "FIRST_GIFT_COLLECTED";

    Ref<GameObject> UIGiftPrefab;  // a bubble, with an interface button and a layout element
    int sizeUI = 200;              // width and height of a bubble
    float scaleSpeed = 4;

    bool IsVisible() const { return !spawnedObjects.empty(); }
    bool ShowGiftScreen(int itemsCount);  // false when no gift is left, or when today's present comes first
    void HideGiftScreen();
    void PressedButton(KTInterfaceButton* button, int buttonIndex);

    void Awake() override;
    void Start() override;

    struct Prize {
        Ref<GameObject> object;
        int presses = 0;  // how often its bubble was pressed
        Ref<Transform> parent;
    };
    List<Prize> spawnedObjects;  // the gifts in the bubbles

  private:
    Routine ShowBubbles(List<Ref<KTGiftItem>> gifts);
    void AddButonListener(KTInterfaceButton* button, int buttonIndex);
    void ShowInBubble(Prize& prize, KTInterfaceButton* button);
    void TakePrize(int index, KTInterfaceButton* button);
    void PutAway(Prize& prize);
    void CloseScreen();
    Routine GiveBackHearts();
    void OnBeforeSave() { HideGiftScreen(); }
    void Instance_onRoomChanged(RoomInformations* room);

    int seed = 0;
    List<Ref<KTUserInterface>> disabledInterfaces;
    List<Ref<LayoutElement>> elements;
    HiddenGraphics widgets;
};
