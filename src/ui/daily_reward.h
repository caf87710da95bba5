#pragma once
#include "core/game/identifier.h"
#include "core/game/save_manager.h"
#include "engine/ui/canvas.h"
#include "ui/gift_system.h"

class Button;
class Image;
class Text;

// A thing of the town that the player gets as the present of one of the days. It is hidden until then.
class KTDayGiftItem : public KTBehaviour {
    COMPONENT(KTDayGiftItem, KTBehaviour)
    static constexpr auto PREFS_KEY = "DGifts";

    Delegate onGiftAllocated;  // the sender is the particle effect, or null without one

    bool hideGiftOnStart = true;
    Ref<GameObject> particleSystemPrefab;
    Vector3 startPositon;  // the thing's place in the world; unset: its place at the start
    RoomInformations RoomTag;

    void AllocateGift();
    std::string GetPrefsId() const;

    void Awake() override;
    void Start() override;
};

// The screen with the daily presents. Each of seven days has a card with some hearts or a thing. A player can open one
// card a day.
class KTDayReward : public KTBehaviour {
    COMPONENT(KTDayReward, KTBehaviour)

    struct DayGift {
        RECORD(DayGift)
        Ref<GameObject> checkedObject;  // the tick, on days that are over
        Ref<GameObject> coverObject;    // over a card whose day is still to come
        Ref<GameObject> prize;          // the card's picture, from which the hearts fly
        Ref<Text> currentDayText;
        Ref<Image> dayImage;
        int heartsCount = 0;  // 0: the day gives the item
        KTIdentifierHolder item;
    };
    List<DayGift> gifts;
    Ref<Button> collectButton;
    Ref<Sprite> Day;           // picture of today's card, except on the last day
    std::string todayTextKey;  // finds the translation of the word on today's card
    Ref<GameObject> particle;  // behind today's card
    Ref<GameObject> heart;     // flies to the hearts bar by itself

    ObjectInterogation<> shouldNotShow;  // a listener that returns true keeps the screen away

    void BeginDailyGift();  // shows today's present, if there is one and nothing is in the way
    void GetDayReward();

    void Start() override;

  private:
    static KTSaveManager::DailyGifts& Progress();
    void HandleRoomChanged(RoomInformations* room);
    bool CanBegin();
    void HandOverThingsOfPastDays();
    void SelectCurrentDay();
    void LockOtherScreens();  // fingers don't reach them while today's present is in view
    void UnlockOtherScreens();
    Routine WaitForFirstDay();
    Routine BeginDay();
    Routine PresentCard(Transform* card);
    Routine GiveHearts(int count, const Transform* from);
    Routine YGetDay();

    int currentDay = 0;
    RoutineHandle dayBegin, getDay;
    std::function<void()> restore;  // gives the card that was shown last its usual look
    List<Ref<Canvas>> untouchable;
    HiddenGraphics widgets;
};
