/*
 * Shows the saved heart count as a row of sprites, glows when a gift is due, and slides the panel
 * in and out at the view's corner. New counts come from the save data's event, from Start or from
 * the load in OpenHeartBar, and ShowHearts drops repeats. Slides start in SetOpen, which keeps
 * them from overlapping. Hiding parks the bar out of view instead of switching it off, and
 * LateUpdate brings it back.
 */
#include "ui/hearts_bar.h"

#include "core/basics/surroundings.h"
#include "core/game/save_manager.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "core/persistence/sharing.h"
#include "engine/scene/frame.h"
#include "ui/gift_system.h"

DESCRIBE(KTHeartsUI, showOffset, leastWidth, boundsRenderer, Hearts, glow).NotSaved();
METHODS(KTHeartsUI, OpenHeartBar, CloseHeartBar);

static int HeartCount() { return KTSaveManager::Instance()->commonData.Hearts(); }
static bool IsStartRoom(const RoomInformations* room) { return KTGeneralGameManager::Instance()->IsStartRoom(room); }

void KTHeartsUI::Awake() {
    Instance = this;
    gameCamera = Above<Camera>();
    if (auto button = Within<KTClickableObject>(Inactive::Include)) Listen(button->OnPointerDown, &Self::HandleClicked);
    SetBarShown(false);
}

void KTHeartsUI::OnEnable() { CloseHeartBar(); }

void KTHeartsUI::Start() {
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
    Listen(KTSaveManager::Instance()->commonData.OnHeartsChaged, &Self::HandleOnHeartsChaged);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::onAfterLoad);
    ShowHearts(HeartCount());
}

void KTHeartsUI::HandleOnHeartsChaged(int value) {
    if (lastHeartCount == value) return;
    ShowHearts(value);
    if (KTGiftsManager::Instance()->GetRandomGift()) return;
    SetScale({});  // the player has won everything
    SetBarShown(false);
    ISurroundings::Tell(&ISurroundings::EndHearts);
}

void KTHeartsUI::ShowHearts(int value) {
    // lastHeartCount begins at -1, so the call from Start gets through even with 0 hearts.
    if (lastHeartCount == value) return;
    lastHeartCount = value;
    for (int i = 0; i < int(Hearts.size()); ++i)
        if (Hearts[i]) Hearts[i]->SetEnabled(i < value);
    SetGlowing(value >= heartsRequiredForGift);
    // The glow lasts from 7 hearts up, but the sound needs exactly 7: a step from 7 to 8 stays
    // silent.
    if (value == heartsRequiredForGift && !IsStartRoom(KTCameraManager::Instance()->CurrentRoom()))
        KTSoundManager::Instance()->PlayGiftSound("WinGift");
}

void KTHeartsUI::SetGlowing(bool on) {
    if (glow && on != glow->IsInState("Glow")) glow->Play(on ? "Glow" : "Rest");
    if (auto animation = Get<IGlow>()) animation->SetGlowing(on);
}

Ref<Transform> KTHeartsUI::GetNextPosition() const {
    // 3 hearts give index 2, none gives 0, and more hearts than sprites give the last sprite.
    // Hearts must have at least one entry.
    return Hearts.at(Clamp(HeartCount() - 1, 0, int(Hearts.size()) - 1))->transform;
}

void KTHeartsUI::HandleClicked() {
    if (IsStartRoom(KTCameraManager::Instance()->CurrentRoom())) return;
    KTSoundManager::Instance()->PlayGiftSound("ButtonPress");
    if (HeartCount() >= heartsRequiredForGift) {
        KTGiftSystem::Instance()->ShowGiftScreen(3);
    } else if (isBarOpened) {
        // The delayed close of this opening would otherwise cut the next one short, if the bar is
        // opened again within the 4 seconds.
        CancelAfter(&Self::CloseHeartBar);
        CloseHeartBar();
    } else {
        OpenHeartBar();
    }
}

void KTHeartsUI::OpenHeartBar() {
    KTSaveManager::Instance()->Load();  // a sibling app may have found some hearts
    ShowHearts(HeartCount());
    SetOpen(true);
    // Must follow ShowHearts, which can turn the glow on for the count just loaded.
    SetGlowing(false);
    Postpone(4, &Self::CloseHeartBar);
}

void KTHeartsUI::CloseHeartBar() { SetOpen(false); }

void KTHeartsUI::SetOpen(bool open) {
    sliding.Stop();
    sliding = StartRoutine(YSlide(open));
}

Routine KTHeartsUI::YSlide(bool open) {
    // True from the start of opening, but false only when closing has ended, so a tap during the
    // opening slide closes the bar.
    if (open) isBarOpened = true;
    if (!boundsRenderer) co_return;
    float width = boundsRenderer->GetBounds().Size().x, scale = Scale().x;
    // The scale is 0 once all gifts are won, and the closed place is found by dividing by it.
    if (!open && (scale == 0 || width == 0)) co_return;
    auto* panel = boundsRenderer->transform;
    float from = panel->LocalPosition().x;
    // The world width becomes local units: 3 wide at scale 0.5 gives 6, so the closed panel lies
    // its own width beyond the corner.
    float to = open ? -showOffset : width / scale;
    co_await Over(0.5f, [=](float part) {
        panel->SetLocalPosition({Lerp(from, to, part), panel->LocalPosition().y, panel->LocalPosition().z});
    });
    isBarOpened = open;
}

void KTHeartsUI::RoomChanged(RoomInformations* room) {
    SetBarShown(!IsStartRoom(room) && KTGiftsManager::Instance()->GetRandomGift());
}

void KTHeartsUI::SetBarShown(bool value) {
    constexpr float kOutOfView = 999;
    isBarShown = value;
    // Showing needs no move here: LateUpdate finds that the place differs from the corner and
    // corrects it.
    if (!isBarShown) SetLocalPositionY(kOutOfView);
}

// The corner moves when the window changes its shape.
void KTHeartsUI::LateUpdate() {
    if (!isBarShown) return;
    Vector2 corner = gameCamera->ViewportToWorld({1, 1}) - gameCamera->transform->Position();
    if (corner != LocalPosition()) transform->SetLocalPosition({corner, 1});
    if (leastWidth <= 0) return;
    constexpr float kHeight = 720;  // of the screen, as a Canvas measures it
    // With a leastWidth of 1280, a 4:3 view is 960 wide and gives 0.75; a 16:9 view is 1280 wide
    // and gives 1.
    float size = std::min(1.f, kHeight * gameCamera->Aspect() / leastWidth);
    if (size != Scale().x) SetScale({size, size});
}

void KTHeartsUI::onAfterLoad() {
    KTSaveManager::Instance()->Load();
    SetGlowing(HeartCount() >= int(Hearts.size()));
}
