/*
 * Lets the player choose among hidden gifts. ShowGiftScreen draws the prizes and ShowBubbles gives
 * each a bubble with its index; PressedButton then leads to ShowInBubble and, on the second press,
 * to TakePrize, which charges the hearts and allocates the gift. spawnedObjects is the shared
 * state: while it has entries, the screen counts as visible. The gifts in it must be put away or
 * allocated before CloseScreen clears it, because it holds their parents. At the start
 * GiveBackHearts settles what an earlier run left open.
 */
#include "ui/gift_system.h"

#include <sstream>

#include "core/basics/saved_files.h"
#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "core/game/save_manager.h"
#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/draggable.h"
#include "core/persistence/sharing.h"
#include "engine/device/device.h"
#include "engine/ui/canvas.h"
#include "ui/bottom_menu.h"
#include "ui/hearts_bar.h"
#include "ui/rating.h"

DESCRIBE(KTGiftSystem, UIGiftPrefab, sizeUI, scaleSpeed).NotSaved();
METHODS(KTGiftSystem, ShowGiftScreen, HideGiftScreen);

constexpr auto kWon = "WonSinceStart";                    // numbers of the gifts that were won since the start
constexpr auto kSpentSinceSave = "HeartsSpentSinceSave";  // written by older builds
constexpr auto kWithoutInterface = "Aquarium";            // name of a room

static const struct : ISurroundings {
    bool IsGiftScreenVisible() const override {
        auto& screen = KTGiftSystem::Instance();
        return screen && screen->IsVisible();
    }
} surroundings;

void KTGiftSystem::Awake() {
    // A gift shown in a bubble is active and has no parent, so losing focus closes the screen and
    // puts it back in its room.
    Listen(KTGameManager::Instance()->unfocused, &Self::OnBeforeSave);
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::Instance_onRoomChanged);
    SetScale({});
    widgets.SetVisible(this, false);
    seed = 1 + Random::Index(9998);
}

void KTGiftSystem::Start() { StartRoutine(GiveBackHearts()); }

// Hearts are saved at once, but a gift only with its room. For a lost gift, which can be won again, the hearts come
// back.
Routine KTGiftSystem::GiveBackHearts() {
    // Before the town is read, a gift that was saved as won could still be found as a KTGiftItem,
    // and its hearts would come back too.
    co_await Until([] { return KTGameManager::GameStarted() && KTSharing::Instance()->IsTownRead(); });
    int hearts = Preferences::GetInt(kSpentSinceSave);
    std::istringstream won(Preferences::GetString(kWon));
    auto gifts = GameObject::FindAll<KTGiftItem>(Inactive::Include);
    // A won gift loses its KTGiftItem, so a number that is still found means a lost gift. With "12
    // 40 " and only 40 found, one price comes back.
    for (int id; won >> id;) {
        auto canBeWonAgain = [=](auto* gift) { return gift->IdentifierID() == id; };
        if (id && std::ranges::any_of(gifts, canBeWonAgain)) hearts += KTHeartsUI::heartsRequiredForGift;
    }
    if (hearts) KTSaveManager::Instance()->AddHearts(hearts);
    // Both entries go, or the next start would give the hearts again.
    Preferences::Delete(kSpentSinceSave);
    Preferences::Delete(kWon);
}

void KTGiftSystem::Instance_onRoomChanged(RoomInformations* room) {
    if (KTGeneralGameManager::Instance()->IsStartRoom(room)) HideGiftScreen();
    // Also shows the interfaces that CloseScreen left hidden in kWithoutInterface, once the player
    // goes to another room.
    if (!IsVisible() && room->RoomName != kWithoutInterface) KTUserInterface::Show(disabledInterfaces);
}

bool KTGiftSystem::ShowGiftScreen(int itemsCount) {
    auto* canvas = Canvas::Of(this);
    if (!canvas || !canvas->touchable) return false;  // today's present comes first
    auto prizes = KTGiftsManager::Instance()->GetRandomGifts(itemsCount, seed);
    if (prizes.empty()) return false;
    auto& rating = KTNativeInAppRating::Instance();
    if (prizes.size() == 1 && rating) rating->CanShowWindow = true;
    KTCameraManager::Instance()->DropAllObjects();
    KTUserInterface::HideOthers(disabledInterfaces, Above<KTUserInterface>());
    if (auto& menu = BottomMenu::Instance()) menu->HideMenu(true);
    SetScale({1, 1});
    widgets.SetVisible(this, true);
    StartRoutine(ShowBubbles(std::move(prizes)));
    return true;
}

Routine KTGiftSystem::ShowBubbles(List<Ref<KTGiftItem>> gifts) {
    // CloseScreen leaves the bubbles in place, so the taken one can still play its sound on
    // pointerUp. They are destroyed here, at the next showing.
    for (auto& element : std::exchange(elements, {}))
        if (element) Destroy(element->gameObject);
    spawnedObjects.clear();
    for (auto& gift : gifts) {
        spawnedObjects.push_back({gift->gameObject, 0, gift->transform->Parent()});
        auto* bubble = Instantiate(UIGiftPrefab.get(), transform);
        bubble->transform->SetLocalScale({1, 1, 1});
        elements.push_back(bubble->Within<LayoutElement>());
        elements.back()->SetPreferredSize(0, 0);
        if (auto button = bubble->Within<KTInterfaceButton>()) AddButonListener(button, int(elements.size()) - 1);
    }
    // With scaleSpeed 4 and sizeUI 200 the bubbles grow from 0 to 200 in a quarter of a second.
    co_await Over(1 / scaleSpeed, [this](float part) {
        float size = part * float(sizeUI);
        for (auto& element : elements) element->SetPreferredSize(size, size);
    });
}

void KTGiftSystem::AddButonListener(KTInterfaceButton* button, int buttonIndex) {
    // It must be the press, not the release: TakePrize hands on the pointer while the finger is
    // still down, so that a draggable gift can follow it.
    button->pointerDown.Add(this, [=, this] {
        PressedButton(button, buttonIndex);
        KTSoundManager::Instance()->PlayGiftSound("Reveal" + std::to_string(buttonIndex));
    });
}

void KTGiftSystem::PressedButton(KTInterfaceButton* button, int buttonIndex) {
    constexpr int kPressesToTake = 2;
    // Old bubbles outlive the closed screen, whose list is empty; a press on one ends here.
    if (buttonIndex >= int(spawnedObjects.size())) return;
    auto& prize = spawnedObjects[buttonIndex];
    if (!prize.object) {
        HideGiftScreen();
        return;
    }
    ++prize.presses;
    if (prize.presses == kPressesToTake)
        TakePrize(buttonIndex, button);
    else
        ShowInBubble(prize, button);
}

// Makes the gift as large as its bubble.
void KTGiftSystem::ShowInBubble(Prize& prize, KTInterfaceButton* button) {
    auto* node = prize.object->transform;
    prize.object->SetActive(true);
    node->SetParent(nullptr);
    Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(prize.object);
    Vector2 offset = Vector2(node->Position()) - pictures.Center();
    // The larger side becomes 0.9: pictures of 3 by 1.5 get scale 0.3. The 0.01 prevents a
    // division by zero. Measuring relies on the scale of 1 that PutAway restores.
    float scale = 0.9f / std::max({pictures.width, pictures.height, 0.01f});
    node->SetLocalScale({scale, scale, scale});
    node->SetPosition(button->WorldPosition3() + Vector3(offset.x / 2, 0, 0));
    if (auto physics = prize.object->Get<KTPhysics>()) physics->SetKinematic(true);
    Gifts::SetSortingLayer(prize.object, SpriteLayer::S_DRAGGABLE);
}

// A gift that was shown keeps its position in the bubble, as startPositon remembers its place.
// Inactive again, it counts as available for the next choice.
void KTGiftSystem::PutAway(Prize& prize) {
    if (!prize.object) return;
    prize.object->transform->SetLocalScale({1, 1, 1});
    Gifts::SetSortingLayer(prize.object, SpriteLayer::S_INTERACTIVE);
    prize.object->transform->SetParent(prize.parent);
    prize.object->SetActive(false);
}

void KTGiftSystem::TakePrize(int index, KTInterfaceButton* button) {
    auto chosen = spawnedObjects[index];
    for (auto& prize : spawnedObjects)
        if (prize.object != chosen.object) PutAway(prize);
    // AllocateGift doesn't touch the scale, so the bubble's size must go first.
    chosen.object->transform->SetLocalScale({1, 1, 1});
    chosen.object->transform->SetPosition(button->WorldPosition3());  // the room may have changed since it was shown
    seed = 1 + Random::Index(9998);
    if (auto gift = chosen.object->Get<KTGiftItem>()) {
        // The number is read before AllocateGift, which can remove the KTGiftItem. The space
        // separates the numbers for GiveBackHearts.
        Preferences::Set(kWon, Preferences::GetString(kWon) + std::to_string(gift->IdentifierID()) + " ");
        KTSaveManager::Instance()->AddHearts(-KTHeartsUI::heartsRequiredForGift);
        gift->AllocateGift(button->PointerId(), chosen.parent);
    } else {
        LogError("Gift was null!!!!");
    }
    CloseScreen();
    button->pointerUp.Add(this, [] { KTSoundManager::Instance()->PlayGiftSound("SelectPrize"); });
    if (!Preferences::Has(PREFS_COLLECTED_FIRST)) Preferences::Set(PREFS_COLLECTED_FIRST, 1);
}

void KTGiftSystem::HideGiftScreen() {
    if (!IsVisible()) return;
    for (auto& prize : spawnedObjects) PutAway(prize);
    CloseScreen();
}

void KTGiftSystem::CloseScreen() {
    SetScale({});
    widgets.SetVisible(this, false);
    spawnedObjects.clear();
    if (KTCameraManager::Instance()->CurrentRoom()->RoomName == kWithoutInterface)
        LogInfo("Don't show UI, because we are in Aquarium room (Home");
    else
        KTUserInterface::Show(disabledInterfaces);
}
