/*
 * Joins the places of the map to their apps and lets a finger scroll the map. A press on a
 * GPSMapGameHandler goes on to the button of the edition it chooses, and that place then raises
 * onPressed for its listeners. GoToThisGame either leaves through GPSAppHandler::GoTo, which saves
 * first, or shows the parental screen. Whether another app is installed is read from one shared
 * list, which is as old as the last call of GetInstalledApplications. GPSForwardClickableTap works
 * beside the slider on the same object and turns quick taps into presses.
 */
#include "map/places.h"

#include "core/game/game_manager.h"
#include "core/persistence/save_manager.h"
#include "core/persistence/sharing.h"
#include "engine/device/http.h"
#include "engine/device/services.h"
#include "engine/draw/text_mesh.h"
#include "engine/scene/frame.h"
#include "shell/main_canvas.h"

DESCRIBE(GPSMapGame, androidIdentifier, iosIdentifier, gameName, button, textGameObject, closestPoint);
DESCRIBE(GPSMapGameHandler, gameButton, paidGame, freeGame, huaweiGame);
DESCRIBE(GPSMapSlider, _bounds, localBoundsTo, contentSize, content);

// ------------------------------------------------------------------------------------------------------------ the apps

static std::vector<std::string> installedApplications;

// Until this has run, the list is empty and CheckIfGameIsInstalled says no to every app.
void GPSAppHandler::GetInstalledApplications() { installedApplications = Apps::Installed(); }

bool GPSAppHandler::CheckIfGameIsInstalled(const std::string& package) {
    return std::find(installedApplications.begin(), installedApplications.end(), package) !=
           installedApplications.end();
}

bool GPSAppHandler::OpenApplication(const std::string& package) { return Apps::Launch(package); }

// Goes on in this app, because the other app hasn't opened. People who left their car for the save get in again.
static void StayHere() {
    auto& game = *KTGameManager::Instance();
    // This runs at once when the way out fails, or later from the timer in GoTo. By then the game
    // may go on already, and in that case nothing may be cleared.
    if (!game.IsPaused) return;
    KTSaveManager::Instance()->commonData.showCarInFront.clear();
    // GoTo saved before this change, so the emptied value has to be written again.
    KTSaveManager::Instance()->Save();
    game.ApplicationUnpause();
}

void GPSAppHandler::GoTo(const std::string& package) {
    KTSaveManager::Instance()->Save();
    KTSharing::Instance()->Save(nullptr);
    auto& game = *KTGameManager::Instance();
    game.IsPaused = true;  // all is saved, so the pause that follows has nothing left to do
    if (auto& canvas = UICanvasMainScene::Instance(); canvas && !game.isSaved)
        canvas->ShowPopup(UIPopup::Type::NoSpace);
    // The order counts: when isSaved is false, the other app isn't even asked to open.
    if (!game.isSaved || !OpenApplication(package)) {
        StayHere();
        return;
    }
    constexpr float kMostlyThere = 20;  // seconds until the other app is usually open
    game.After(kMostlyThere, StayHere);
}

// ---------------------------------------------------------------------------------------------------------- the places

void GPSMapGame::Start() {
    // Each Start makes a new label, so a saved copy would come back as a second one.
    if (textGameObject) Instantiate(textGameObject.get(), transform, false)->hideFlags |= GameObject::DontSave;
    if (auto text = Below<TextMesh>())
        if (auto group = Get<SortingGroup>()) {
            // The label is made before this search, so it can be the text that is found. In a
            // group of order 5 the text gets 6 and is drawn in front of it.
            text->SetSortingLayer(group->SortingLayer());
            text->SetSortingOrder(group->SortingOrder() + 1);
        }
    if (button) Listen(button->OnPointerDown, &Self::ClickedOnButton);
}

void GPSMapGame::ClickedOnButton(Object*, Vector2) { onPressed(this); }

// The result is null without a MapDataManager or without a matching name; of several matches the
// first counts. Callers read the record at once or copy it, and none keeps the pointer.
const MapDataItem* GPSMapGame::Record() const {
    if (MapDataManager::Instance)
        for (auto& game : MapDataManager::Instance->GetMapDataItems())
            if (game.game_name == gameName) return &game;
    return nullptr;
}

bool GPSMapGame::IsThisGame() const { return androidIdentifier == Apps::own; }

bool GPSMapGame::IsGameLaunched() const {
    auto* record = Record();
    return IsThisGame() || (record && record->is_published_googleplay);
}

void GPSMapGame::ShowText(bool shown) {
    if (auto text = Below<TextMesh>()) text->SetEnabled(shown);
}

// The search runs once and its result stays in closestPoint, even if the place moves later. The
// place has to lie below a GPSPathFinder. If that has no points, the result is null; of two
// equally near points the earlier one wins.
Ref<GPSPathPoint> GPSMapGame::ClosestPoint() {
    if (closestPoint) return closestPoint;
    auto distance = [&](GPSPathPoint* point) {
        return Distance(Vector2(point->transform->Position()), WorldPosition());
    };
    for (auto* point : Above<GPSPathFinder>()->Points())
        if (!closestPoint || distance(point) < distance(closestPoint)) closestPoint = point;
    return closestPoint;
}

void GPSMapGame::GoToThisGame() {
    if (!IsGameInstalled()) {
        auto& canvas = UICanvasMainScene::Instance();
        if (!canvas) return;
        auto* record = Record();
        // The store needs both a record and a network, and the player sees the same message
        // whichever is missing.
        if (!record || Network::Reachable() == Reachability::None) {
            canvas->ConnectionError();
            return;
        }
        // ShowScreen is told only the type of screen, so the chosen app has to be set before it.
        canvas->SelectedItemOnMap = *record;
        canvas->ShowScreen(UIScreen::Type::ParentalControl);
        return;
    }
    GPSAppHandler::GoTo(androidIdentifier);
}

void GPSMapGameHandler::Start() {
    Listen(gameButton->OnPointerDown, &GPSMapGameHandler::HandleGameButtonOnPointerDown);
}

void GPSMapGameHandler::HandleGameButtonOnPointerDown(Object*, Vector2) {
    // An installed edition goes before one that would have to be fetched, and within each pair the
    // free one is asked first. If only the paid one is installed, it is chosen even though a store
    // offers the free one. With neither installed and the free one not published, paidGame is the
    // fallback.
    auto chosen = freeGame && freeGame->IsGameInstalled()   ? freeGame
                  : paidGame && paidGame->IsGameInstalled() ? paidGame
                  : freeGame && freeGame->IsGameLaunched()  ? freeGame
                                                            : paidGame;
    chosen->button->SimulatePointerDown({});
}

// ------------------------------------------------------------------------------------------------------- the scrolling

Bounds GPSMapSlider::View() const {
    Bounds view = _bounds;
    if (localBoundsTo) view.center = view.center + localBoundsTo->Position();
    return view;
}

void GPSMapSlider::TryToMove(Vector2 position) {
    Vector2 low = View().Min();
    Vector2 high = View().Max();
    Vector2 half = contentSize / 2;
    auto within = [](float at, float half, float low, float high) {
        // Content 30 wide in a window from -5 to 5 may have its middle between 5 - 15 = -10 and -5
        // + 15 = 10, so a wish for 12 becomes 10. Content that fits into the window isn't held;
        // the first test also keeps the lower limit of clamp below the upper one.
        return 2 * half <= high - low ? at : std::clamp(at, high - half, low + half);
    };
    content->SetPosition({within(position.x, half.x, low.x, high.x), within(position.y, half.y, low.y, high.y), 0});
}

void GPSMapSlider::Follow(Vector2 place, float part) {
    Vector2 middle = View().center;
    // Inside this small area around the middle a place counts as near enough. With extents of 8 it
    // reaches 1 to each side, so a place 4 to the right of the middle is missing 3.
    Vector2 half = View().extents / 8;
    auto missing = [](float at, float middle, float half) { return at - std::clamp(at, middle - half, middle + half); };
    Vector2 way{missing(place.x, middle.x, half.x), missing(place.y, middle.y, half.y)};
    // The content moves against the missing way, because the place moves along with it. The limit
    // of 1 keeps a large part from carrying the place past the middle.
    TryToMove(Vector2(content->Position()) - way * std::min(part, 1.f));
}

void GPSMapSlider::OnPointerDown(Object*, Vector2 position) {
    lastPosition = position;
    // If a finger was down already, the next hold may come from either of them, so it has to start
    // from a new position.
    isOtherFinger = std::exchange(pointerDown, true);
}

// Of several fingers the first one scrolls.
void GPSMapSlider::OnPointerHold(Object*, Vector2 position) {
    // Every held finger can call this in the same frame. Without this line the distance between
    // two fingers would count as movement.
    if (std::exchange(heldFrame, Time::Frame()) == Time::Frame()) return;
    // When the lead passes from a finger at 2 to one at 7, the content would otherwise jump by 5.
    if (std::exchange(isOtherFinger, false)) lastPosition = position;
    pointerDown = true;
    Vector2 size = View().Size();
    delta = position - std::exchange(lastPosition, position);
    // TryToMove doesn't limit content that is smaller than the window, so movement along that axis
    // is stopped here.
    if (contentSize.x < size.x) delta.x = 0;
    if (contentSize.y < size.y) delta.y = 0;
    TryToMove(Vector2(content->Position()) + delta);
}

void GPSMapSlider::OnPointerUp(Object*, Vector2) {
    pointerDown = false;
    // A finger that is still down takes over at its next hold, which also sets pointerDown again.
    isOtherFinger = true;
}

void GPSMapSlider::Update() {
    if (pointerDown || delta.Length() <= 0.1f) return;
    // After the release the last movement fades out. At 60 frames a second it loses a sixth each
    // frame: 0.6 becomes 0.5, and the content moves by 1. At a length of 0.1 it ends.
    delta = Lerp(delta, {}, Time::Delta() * 10);
    TryToMove(Vector2(content->Position()) + delta * 2);
}

// ------------------------------------------------------------------------------------------------------------ fittings

namespace {

// A quick tap anywhere on the map presses the nearest place.
class GPSForwardClickableTap : public KTInteractive {
    COMPONENT(GPSForwardClickableTap, KTInteractive)
    float minRadius = 1;  // in world units; a tap doesn't press places farther away

    void OnPointerDown(Object*, Vector2 position) override {
        initial = position;
        downTime = Time::Now();
    }

    void OnPointerUp(Object*, Vector2 position) override {
        // A longer touch or a longer way belongs to scrolling, which the slider handles.
        if (Time::Now() - downTime >= 0.2f || Distance(position, initial) >= 0.25f) return;
        auto distance = [&](GPSMapGameHandler* place) { return Distance(place->WorldPosition(), position); };
        GPSMapGameHandler* nearest = nullptr;
        // The first place has to beat minRadius and each later one the nearest so far, so a place
        // exactly at minRadius isn't pressed.
        for (auto* place : Get<GPSMapSlider>()->content->gameObject->AllBelow<GPSMapGameHandler>())
            if (distance(place) < (nearest ? distance(nearest) : minRadius)) nearest = place;
        if (!nearest) return;
        // The button gets both halves of a press, because the finger itself may have come down
        // beside it.
        nearest->gameButton->PointerDown(position);
        nearest->gameButton->PointerUp(position);
    }

  private:
    float downTime = 0;
    Vector2 initial;
};
DESCRIBE(GPSForwardClickableTap, minRadius);

}  // namespace
