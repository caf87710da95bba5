/*
 * Offers the day's present on a screen of cards and hands it over. BeginDailyGift, called after
 * the first wait or on a room change, starts BeginDay, which waits for idle fingers, prepares the
 * cards, locks the other canvases and opens the screen. GetDayReward then starts YGetDay, which
 * gives hearts or a thing, collects the day, saves and closes. Going to the start room stops the
 * routines and unlocks the canvases at any point.
 */
#include "ui/daily_reward.h"

#include "core/basics/named_events.h"
#include "core/game/game_manager.h"
#include "core/game/identifier.h"
#include "core/game/save_manager.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/pool.h"
#include "core/persistence/sharing.h"
#include "engine/device/device.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"
#include "shell/translation.h"
#include "ui/bottom_menu.h"
#include "ui/button_list_popup.h"
#include "ui/rating.h"

DESCRIBE(KTDayGiftItem, hideGiftOnStart, particleSystemPrefab, startPositon, RoomTag);
METHODS(KTDayGiftItem, AllocateGift);
EVENTS(KTDayGiftItem, onGiftAllocated);
DESCRIBE(KTDayReward::DayGift, checkedObject, coverObject, prize, currentDayText, dayImage, heartsCount, item);
DESCRIBE(KTDayReward, gifts, collectButton, Day, todayTextKey, particle, heart).NotSaved();
METHODS(KTDayReward, BeginDailyGift, GetDayReward);

// ---- the thing of a day

void KTDayGiftItem::Awake() {
    if (startPositon == Vector3()) startPositon = WorldPosition3();
}

void KTDayGiftItem::Start() {
    if (!hideGiftOnStart) return;
    hideGiftOnStart = false;
    SetActive(false);
}

std::string KTDayGiftItem::GetPrefsId() const { return Gifts::IdOf(this); }

// GiftOf searches for this component, so its destruction at the end marks the present as handed
// over. The thing itself stays.
void KTDayGiftItem::AllocateGift() {
    Gifts::SaveWon(PREFS_KEY, GetPrefsId());
    auto effect = Gifts::PlayEffect(particleSystemPrefab, startPositon, 4);
    auto group = GetFrom<SortingGroup>(effect), own = Get<SortingGroup>();
    if (group && own) {
        group->SetSortingLayer(own->SortingLayer());
        group->SetSortingOrder(own->SortingOrder());
    }
    Gifts::MoveCameraTo(RoomTag, startPositon.x);
    SetWorldPosition(startPositon);
    onGiftAllocated(effect);
    Destroy(this);
}

// ---- the popup

constexpr float showDelay = 120;             // seconds until the very first present is offered
constexpr auto kHeartsGiven = "cDayHearts";  // how many hearts of an interrupted present were given

// Scale and widgets hide the screen while its object stays active. On an inactive object
// BeginDailyGift would give up with its warning.
void KTDayReward::Start() {
    SetScale({});
    widgets.SetVisible(this, false);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::HandOverThingsOfPastDays);
    StartRoutine(WaitForFirstDay());
}

// A thing with the present's number isn't enough, because a guest from another app may have brought one.
static Ref<KTDayGiftItem> GiftOf(const KTDayReward::DayGift& day) {
    if (!day.item.ID()) return nullptr;
    for (auto* gift : GameObject::FindAll<KTDayGiftItem>(Inactive::Include))
        if (gift->IdentifierID() == day.item.ID()) return gift;
    return nullptr;
}

// A day is saved at once, but its present only with the room. The present may have been lost in between.
void KTDayReward::HandOverThingsOfPastDays() {
    // With currentWeekDay 3 this checks days 0 to 2. A thing that was handed over has lost its
    // KTDayGiftItem, so GiftOf finds only those still waiting.
    for (int day = 0; day < std::min(Progress().currentWeekDay, int(gifts.size())); ++day) {
        if (auto gift = GiftOf(gifts[day])) {
            // Destroy works with a delay, unlike DestroyNow, so the next line can still use gift.
            Destroy(gift);
            gift->SetActive(true);
        }
    }
}

Routine KTDayReward::WaitForFirstDay() {
    co_await Until(&KTGameManager::GameStarted);
    if (Progress().currentWeekDay == 0) {
        co_await Seconds(showDelay);
        if (!KTGeneralGameManager::Instance()->IsStartRoom(KTCameraManager::Instance()->CurrentRoom()))
            BeginDailyGift();
    }
    // Listening starts last: during the wait, a visit to the start room would otherwise run
    // StopAllRoutines and end this very routine.
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged);
}

KTSaveManager::DailyGifts& KTDayReward::Progress() { return KTSaveManager::Instance()->dailyGifts; }

// Stopping can interrupt YGetDay halfway, so the unlocking it would have done at its end happens
// here.
void KTDayReward::HandleRoomChanged(RoomInformations* room) {
    if (!KTGeneralGameManager::Instance()->IsStartRoom(room)) {
        BeginDailyGift();
        return;
    }
    StopAllRoutines();
    SetScale({});
    widgets.SetVisible(this, false);
    UnlockOtherScreens();
}

void KTDayReward::LockOtherScreens() {
    for (auto* canvas : GameObject::FindAll<Canvas>(Inactive::Include)) {
        // Canvases that are untouchable already aren't noted, so UnlockOtherScreens leaves them as
        // they were, and a second call keeps the first list.
        if (canvas == Above<Canvas>() || !canvas->touchable) continue;
        canvas->touchable = false;
        untouchable.push_back(canvas);
    }
}

void KTDayReward::UnlockOtherScreens() {
    for (auto& canvas : untouchable)
        if (canvas) canvas->touchable = true;
    untouchable.clear();
}

bool KTDayReward::CanBegin() {
    auto& screen = KTGiftSystem::Instance();
    return !(screen && screen->IsVisible()) && !shouldNotShow.Invoke() && Progress().IsNewDay();
}

void KTDayReward::BeginDailyGift() {
    if (!gameObject->ActiveInHierarchy()) {
        LogWarning("Day rewards are inactive!!", this);
        return;
    }
    if (dayBegin || getDay || !CanBegin()) return;
    currentDay = Progress().currentWeekDay;
    if (currentDay < int(gifts.size())) dayBegin = StartRoutine(BeginDay());
}

// Waits until no finger touches the screen, so that it takes nothing away from a finger.
Routine KTDayReward::BeginDay() {
    auto isFree = [] { return KTCameraManager::Instance()->GetNumberOfInputs() == 0; };
    co_await Until(isFree);
    if (auto& menu = BottomMenu::Instance()) menu->HideMenu();
    if (auto popup = GameObject::FindAny<KTButtonListPopup>()) popup->HideInstant();
    co_await Seconds(1);
    co_await Until(isFree);
    // A gift screen may have opened during the waits, or a listener may object now.
    if (!CanBegin()) co_return;
    // One may have opened meanwhile, and would cover the presents.
    for (auto* popup : GameObject::FindAll<KTButtonListPopup>()) popup->HideInstant();
    SelectCurrentDay();
    collectButton->SetInteractable(true);
    LockOtherScreens();
    KTSoundManager::Instance()->PlayGiftSound("DailyWindow");
    widgets.SetVisible(this, true);
    // The part grows by a factor, so it can't start at 0. At 60 frames a second the factor is
    // 1.167, and 0.01 passes 1 after 30 frames, half a second.
    for (float part = 0.01f; part < 1;) {
        part *= 1 + 10 * Time::Delta();
        SetScale(Lerp(Scale(), {1, 1}, part));
        co_await NextFrame();
    }
    if (auto& picture = gifts[currentDay].dayImage) co_await PresentCard(picture->transform);
}

// Today's card grows while it turns around once, and shrinks when a pencil has ticked it off.
Routine KTDayReward::PresentCard(Transform* card) {
    constexpr float kLarge = 2, kUsual = 1;
    Gifts::PlayEffect(particle, card->Position() + Vector3(0, 0, 0.1f), 3);
    card->SetSiblingIndex(card->Parent()->ChildCount() - 1);  // in front of the other cards
    auto resize = [card](float size, float part) {
        card->SetLocalScale(Lerp(card->LocalScale(), Vector3(size, size, size), part));
    };
    for (float part = 0; part < 1;) {
        // Each frame adds its time and a fifth of the part, so the turn speeds up; at 60 frames a
        // second it takes 15 frames. The cap at 1 makes it end at exactly 360 degrees, upright.
        part = std::min(part + Time::Delta() + part / 5, 1.f);
        resize(kLarge, part);
        card->SetLocalEuler({0, 0, part * 360});
        co_await NextFrame();
    }
    KTCameraManager::Instance()->DropAllObjects();
    co_await Seconds(1.4f);
    KTSoundManager::Instance()->PlayGiftSound("PencilWrite");
    for (float part = 0; part < 1;) {
        part += 5 * Time::Delta();
        resize(kUsual, part);
        co_await NextFrame();
    }
}

// With currentDay 2, cards 0 to 2 lose their cover and cards 0 and 1 get the tick. The same day
// can be shown twice, so restore runs first: otherwise the replaced picture and word would be kept
// as the usual ones.
void KTDayReward::SelectCurrentDay() {
    auto setShown = [](const Ref<GameObject>& part, bool on) {  // a card may lack some of its parts
        if (part) part->SetActive(on);
    };
    if (restore) restore();
    for (int day = 0; day <= currentDay; ++day) {
        auto& card = gifts[day];
        setShown(card.coverObject, false);
        setShown(card.prize, true);
        if (day < currentDay) setShown(card.checkedObject, true);
    }
    auto& today = gifts[currentDay];
    auto label = today.currentDayText;
    auto image = today.dayImage;
    restore = [image, picture = image ? image->GetSprite() : nullptr, label, text = label ? label->GetText() : ""] {
        if (image) image->SetSprite(picture);
        if (label) label->SetText(text);
    };
    if (currentDay < int(gifts.size()) - 1 && Day && image) image->SetSprite(Day);
    auto* text = TranslationManager::GetDataFromKey(todayTextKey);
    if (label && text) label->SetText(*text);
}

// The button stays off from the first press until BeginDay turns it on again, so a double tap
// can't collect twice.
void KTDayReward::GetDayReward() {
    if (currentDay >= int(gifts.size()) || !collectButton->IsInteractable() || getDay) return;
    KTSoundManager::Instance()->PlayGiftSound("DailyButton");
    collectButton->SetInteractable(false);
    getDay = StartRoutine(YGetDay());
}

// Gives the hearts one by one. If the town is closed meanwhile, the next call gives only those that are missing.
Routine KTDayReward::GiveHearts(int count, const Transform* from) {
    // With a count of 5 and a stop after 2 hearts, the next call starts at 2 and gives 3.
    for (int heartsGiven = Preferences::GetInt(kHeartsGiven); heartsGiven < count;) {
        if (heart) Instantiate(heart.get())->transform->SetPosition(from->Position());  // the card may still move
        co_await Seconds(0.7f);
        KTSaveManager::Instance()->AddHearts(1);
        ++heartsGiven;
        Preferences::Set(kHeartsGiven, heartsGiven);
    }
    // Without this the next day with hearts would start from the old count.
    Preferences::Delete(kHeartsGiven);
}

// A thing waiting in the town goes first and gets the full handover with camera and effect;
// otherwise the pool is asked for the number. Number 0 gives nothing.
static void GiveItem(const KTDayReward::DayGift& day) {
    if (auto gift = GiftOf(day)) {
        gift->SetActive(true);
        gift->AllocateGift();
    } else if (auto thing = day.item.ID() ? KTPoolManager::Instance()->GetObject(day.item.ID()) : nullptr) {
        thing->SetActive(true);  // it only appears at its place
    }
}

Routine KTDayReward::YGetDay() {
    auto& today = gifts[currentDay];
    if (today.heartsCount)
        co_await GiveHearts(today.heartsCount, today.prize ? today.prize->transform : transform);
    else
        GiveItem(today);
    // The day is collected and saved before the closing animation, so a room change that stops the
    // animation doesn't undo it. A stop before this line leaves the day open, to be shown again.
    Progress().CollectDay();
    KTSaveManager::Instance()->Save();
    for (float part = 0; part <= 1;) {
        part += 3 * Time::Delta();
        SetScale(Lerp(Scale(), {}, part));
        co_await NextFrame();
    }
    widgets.SetVisible(this, false);
    UnlockOtherScreens();
    auto& rating = KTNativeInAppRating::Instance();
    if (!rating) co_return;
    // The present of day 0 doesn't allow the rating by itself, but the gift screen may have done
    // so with a single prize.
    if (currentDay > 0) rating->CanShowWindow = true;
    if (rating->CanShowWindow) rating->Request();
}
