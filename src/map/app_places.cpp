/*
 * Turns taps on the map into a switch to another app, or into a screen for grown-ups when that app
 * isn't installed. A tap reaches a GPSMapGameHandler's button directly or through
 * GPSForwardClickableTap, and the handler then presses the place of one edition, which raises
 * onPressed. GoToThisGame does the leaving through GPSAppHandler, which saves, pauses the game and
 * resumes it if the switch fails. Which apps count as installed depends on one list shared by the
 * places, empty until GetInstalledApplications has run.
 */
#include "map/app_places.h"

#include "core/basics/named_events.h"
#include "core/game/game_manager.h"
#include "core/game/save_manager.h"
#include "core/persistence/sharing.h"
#include "engine/device/http.h"
#include "engine/device/services.h"
#include "engine/draw/text_mesh.h"
#include "engine/object/unused_fields.h"
#include "engine/scene/frame.h"
#include "engine/ui/text.h"
#include "map/map_slider.h"
#include "shell/main_canvas.h"

DESCRIBE_WITH_UNUSED(GPSMapGame, androidIdentifier, UNUSED_FIELD(std::string, iosIdentifier), gameName, button,
                     textGameObject, closestPoint)
    .Order(-1);  // the map hides labels when it starts, so they must be there
METHODS(GPSMapGame, GoToThisGame);
METHOD_AS(GPSMapGame, ActivateText, [](GPSMapGame& place) { place.SetTextVisible(true); });
METHOD_AS(GPSMapGame, DisableText, [](GPSMapGame& place) { place.SetTextVisible(false); });
EVENTS(GPSMapGame, onPressed);
DESCRIBE_WITH_UNUSED(GPSMapGameHandler, gameButton, paidGame, freeGame, UNUSED_FIELD(Ref<GPSMapGame>, huaweiGame));

// ---- the apps

static List<std::string> installedApplications;

// The list is a snapshot, so an app installed or removed later is noticed only after the next
// call.
void GPSAppHandler::GetInstalledApplications() { installedApplications = Apps::Installed(); }

bool GPSAppHandler::CheckIfGameIsInstalled(const std::string& package) {
    return std::find(installedApplications.begin(), installedApplications.end(), package) !=
           installedApplications.end();
}

bool GPSAppHandler::OpenApplication(const std::string& package) {
    if (Apps::Launch(package)) return true;
    LogInfo("Can't open application.\n" + package);
    return false;
}

// Goes on in this app, because the other app hasn't opened.
static void StayHere() {
    auto& game = *KTGameManager::Instance();
    // SaveAndOpenApp sets IsPaused before it leads here, so a cleared flag means that play already
    // goes on and nothing is left to undo.
    if (!game.IsPaused) return;
    // The save made before leaving still holds showCarInFront, so the cleared value has to be
    // saved again.
    KTSaveManager::Instance()->commonData.showCarInFront.clear();
    KTSaveManager::Instance()->Save();
    game.ApplicationUnpause();
}

// Usually the other app soon asks this one to end. Play goes on here when the other app has ended, or hangs.
static Routine AwaitOtherApp() {
    constexpr float kMostSeconds = 20;
    double end = Time::Now() + kMostSeconds;
    co_await Until([end] { return Apps::HasEnded() || Time::IsPast(end); });
    StayHere();
}

void GPSAppHandler::SaveAndOpenApp(const std::string& package) {
    auto& game = *KTGameManager::Instance();
    game.ShowCoverNow();
    KTSaveManager::Instance()->Save();
    bool isSaved = KTSharing::Instance()->Save();
    game.IsPaused = true;  // all is saved, so the pause that follows has nothing left to do
    if (auto& canvas = UICanvasMainScene::Instance(); canvas && !isSaved) canvas->ShowPopup(UIPopup::Type::NoSpace);
    // A failed save ends the condition before OpenApplication runs, so the other app never starts
    // while progress is unsaved.
    if (!isSaved || !OpenApplication(package)) {
        StayHere();
        return;
    }
    game.StartRoutine(AwaitOtherApp());
}

// ---- the places

void GPSMapGame::Start() {
    // The label is copied at each start, so the copy is kept out of the saves. It has to exist
    // before the search for a TextMesh below.
    if (textGameObject) Instantiate(textGameObject.get(), transform)->hideFlags |= GameObject::DontSave;
    auto text = Within<TextMesh>();
    auto group = Get<SortingGroup>();
    if (text && group) {
        text->SetSortingLayer(group->SortingLayer());
        // One step above the place's own group, so with a group at order 4 the text is drawn at 5.
        text->SetSortingOrder(group->SortingOrder() + 1);
    }
    if (button) Listen(button->OnPointerDown, &Self::ClickedOnButton);
}

void GPSMapGame::ClickedOnButton() { onPressed(this); }

// Matches by gameName, not by androidIdentifier. The result is null without a manager or a
// matching item, so callers check it.
const MapDataItem* GPSMapGame::FindMapData() const {
    if (MapDataManager::Instance)
        for (auto& game : MapDataManager::Instance->GetMapDataItems())
            if (game.game_name == gameName) return &game;
    return nullptr;
}

bool GPSMapGame::IsThisGame() const { return androidIdentifier == Apps::thisApp; }

bool GPSMapGame::IsGameLaunched() const {
    auto* data = FindMapData();
    // The running app counts as launched even when the map data doesn't list it.
    return IsThisGame() || (data && data->is_published_googleplay);
}

void GPSMapGame::SetTextVisible(bool visible) {
    if (auto text = Within<TextMesh>()) text->SetEnabled(visible);
    if (auto text = Within<Text>()) text->SetEnabled(visible);
}

Ref<GPSPathPoint> GPSMapGame::ClosestPoint() {
    // The result of the search is kept in this field, so a place that moves later keeps its first
    // point.
    if (closestPoint) return closestPoint;
    auto distance = [&](GPSPathPoint* point) {
        return Distance(Vector2(point->transform->Position()), WorldPosition());
    };
    for (auto* point : Above<GPSPathFinder>()->Points())
        if (!closestPoint || distance(point) < distance(closestPoint)) closestPoint = point;
    return closestPoint;
}

void GPSMapGame::GoToThisGame() {
    if (IsGameInstalled()) {
        GPSAppHandler::SaveAndOpenApp(androidIdentifier);
        return;
    }
    LogInfo("Game not installed:" + androidIdentifier);
    auto& canvas = UICanvasMainScene::Instance();
    if (!canvas) return;
    auto* data = FindMapData();
    if (!data || Network::Reachable() == Reachability::None) {
        canvas->ConnectionError();
        return;
    }
    // The item is set before the screen is shown, so that the screen can already find it.
    canvas->SelectedItemOnMap = *data;
    canvas->ShowScreen(UIScreen::Type::ParentalControl);
}

void GPSMapGameHandler::Start() { Listen(gameButton->OnPointerDown, &Self::HandleGameButtonOnPointerDown); }

void GPSMapGameHandler::HandleGameButtonOnPointerDown() {
    bool hasFree = freeGame && freeGame->IsGameInstalled();
    bool hasPaid = paidGame && paidGame->IsGameInstalled();
    bool isFreeOffered = freeGame && freeGame->IsGameLaunched();
    // An installed free edition wins, even beside an installed paid one. If only the paid one is
    // installed, it is taken although the free one is offered. With neither installed, an offered
    // free edition comes first.
    auto edition = hasFree || (!hasPaid && isFreeOffered) ? freeGame : paidGame;
    edition->button->SimulatePointerDown({});
}

namespace {

// A quick tap anywhere on the map presses the nearest place.
class GPSForwardClickableTap : public KTInteractive {
    COMPONENT(GPSForwardClickableTap, KTInteractive)
    float minRadius = 1;  // in world units; a tap doesn't press places farther away

    void OnPointerDown(Vector2 position) override {
        initial = position;
        downTime = Time::Now();
    }

    void OnPointerUp(Vector2 position) override {
        // Both limits must hold, so that dragging the map opens nothing: a touch of 0.15 seconds
        // that moved 0.3 units is no tap.
        bool isTap = Time::Now() - downTime < 0.2f && Distance(position, initial) < 0.25f;
        if (!isTap) return;
        auto distance = [&](GPSMapGameHandler* place) { return Distance(place->WorldPosition(), position); };
        GPSMapGameHandler* nearest = nullptr;
        // The radius limits only the first find; after that a place must be nearer than the best
        // so far. With radius 1 and places at 1.4, 0.8 and 0.5, the first is passed over, the
        // second taken, then replaced by the third.
        for (auto* place : Places())
            if (distance(place) < (nearest ? distance(nearest) : minRadius)) nearest = place;
        if (!nearest) return;
        // The finger is already up, so the button gets both halves of the press here.
        nearest->gameButton->PointerDown(position);
        nearest->gameButton->PointerUp(position);
    }

  private:
    // Those below this object, or else those that its slider moves.
    List<GPSMapGameHandler*> Places() const {
        auto places = gameObject->AllWithin<GPSMapGameHandler>();
        auto slider = Get<GPSMapSlider>();
        if (places.empty() && slider && slider->content)
            places = slider->content->gameObject->AllWithin<GPSMapGameHandler>();
        return places;
    }

    double downTime = 0;
    Vector2 initial;
};
DESCRIBE(GPSForwardClickableTap, minRadius);

}  // namespace
