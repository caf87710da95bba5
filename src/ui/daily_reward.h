#pragma once
#include "core/persistence/identifier.h"
#include "core/persistence/save_manager.h"
#include "engine/ui/canvas.h"
#include "ui/gift_system.h"

class Button;
class Image;
class Text;

// A thing of the town that one of the days gives. It hides until then.
class KTDayGiftItem : public KTBehaviour {
    COMPONENT(KTDayGiftItem, KTBehaviour)
    static constexpr auto PREFS_KEY = "DGifts";

    Delegate onGiftAllocated;  // the sender is the effect, if there is one

    bool hideGiftOnStart = true;
    Ref<GameObject> particleSystemPrefab;
    Vector3 startPositon;  // where it belongs in the world; taken from its place unless set
    RoomInformations RoomTag;

    void AllocateGift();
    std::string GetPrefsId() const;

    void Awake() override;
    void Start() override;
};

// Seven days have a card each, with some hearts or a thing. One card can be opened a day.
class KTDayReward : public KTBehaviour {
    COMPONENT(KTDayReward, KTBehaviour)

    struct DayGift {
        RECORD(DayGift)
        Ref<GameObject> checkedObject;  // the tick, on days that are over
        Ref<GameObject> coverObject;    // over a card whose day is still to come
        Ref<GameObject> prize;          // its picture, from which the hearts fly
        Ref<Text> currentDayText;
        Ref<Image> dayImage;
        int heartsCount = 0;  // 0: the day gives the item
        KTIdentifierHolder item;
    };
    std::vector<DayGift> gifts;
    Ref<Button> collectButton;
    Ref<Sprite> Day;           // of today's card, but for the last one
    std::string todayTextKey;  // for the translation
    Ref<GameObject> particle;  // behind today's card
    Ref<GameObject> heart;     // flies to the hearts bar by itself

    ObjectInterogation<> shouldNotShow;  // who refuses keeps it away

    void BeginDailyGift();  // if there is one today, and nothing is in its way
    void GetDayReward();

    void Start() override;

  private:
    static KTSaveManager::DailyGifts& Progress();
    void HandleRoomChanged(RoomInformations* room);
    bool CanBegin();
    void HandOverThingsOfPastDays();
    void SelectCurrentDay();
    void LetOthersBeTouched(bool on);
    Routine YWaitForFirstDay();
    Routine BeginDay();
    Routine YGetDay();

    int currentDay = 0;
    RoutineHandle dayBegin, getDay;
    std::function<void()> restore;  // the card of the day that was shown last
    std::vector<Ref<Canvas>> untouchable;
    HiddenGraphics widgets;
};
