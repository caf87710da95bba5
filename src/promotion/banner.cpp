/*
 * Shows the apps of one group while the camera is in the banner's room. Follow ties Refresh to
 * room changes and new configurations, and each Refresh replaces the running routine with a new
 * Show. Show empties the banner, checks room and group, then goes on to Present, which loads and
 * filters the apps and hands them to the derived class through Activate.
 */
#include "promotion/banner.h"

#include "behaviours/toolkit/lists.h"
#include "core/basics/named_events.h"
#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "map/app_places.h"
#include "promotion/system.h"
#include "promotion/views.h"

DESCRIBE(BaseBanner, room, _groupKey, _shownGamesNumber, showsAll, _changeDisplayedGameDelay, _newGamePropertyKey,
         _enabledPropertyKey, _randomizeItemsPropertyKey, _orderNewGames)
    .NotSaved()
    .Ignores({"_urlSchemeKey"});  // of other devices
EVENTS(BaseBanner, Display);

namespace {

// Names scenes in which the start room shows no other apps. Without this component, all scenes show them.
class OrvellaEnabler : public KTBehaviour {
    COMPONENT(OrvellaEnabler, KTBehaviour)
    List<std::string> ignoredScenes;
    Ref<GameObject> menuOrvellaIcon;  // is hidden; may be null

    void Start() override {
        if (menuOrvellaIcon) menuOrvellaIcon->SetActive(false);
    }

    static bool ShouldBeIgnored(const std::string& scene) {
        auto enabler = GameObject::FindAny<OrvellaEnabler>();
        return enabler && IsListed(enabler->ignoredScenes, scene);
    }
};
DESCRIBE(OrvellaEnabler, ignoredScenes, menuOrvellaIcon).NotSaved();

}  // namespace

void BaseBanner::Follow(const std::string& ofKind) {
    kind = ofKind;
    Deactivate();
    if (_groupKey.empty()) throw std::runtime_error("_groupKey");
    Listen(KTCameraManager::Instance()->onRoomAfterChanged, &Self::Refresh);
    Listen(OrvellaSystem::Instance()->ConfigurationChanged, &Self::Refresh);
    Refresh();
}

void BaseBanner::Refresh() {
    // The earlier routine may still be waiting for loading; once stopped, it can't call Activate
    // with outdated apps. The new one runs on the system, not on the banner, so OnDestroy has to
    // stop it.
    showing.Stop();
    showing = OrvellaSystem::Instance()->StartRoutine(Show());  // goes on while a film hides the banner
}

bool BaseBanner::IsInItsRoom() const {
    auto present = KTCameraManager::Instance()->CurrentRoom();
    if (!present || OrvellaEnabler::ShouldBeIgnored(Scene::Active()->name)) return false;
    return room.empty() ? KTGeneralGameManager::Instance()->IsStartRoom(present) : present->RoomName == room;
}

Routine BaseBanner::Show() {
    co_await Until(&KTGameManager::GameStarted);
    Deactivate();
    if (!IsInItsRoom()) co_return;
    auto* group = OrvellaSystem::Instance()->Configuration().Group(_groupKey, _enabledPropertyKey);
    if (group && ShouldShow(*group)) co_await Present(*group);
}

// group is a copy, so it outlasts the waits even if the configuration it came from is replaced.
Routine BaseBanner::Present(GamesGroup group) {
    auto loaded = OrvellaSystem::Instance()->LoadInfosAsync(
        group, {_randomizeItemsPropertyKey, _orderNewGames, _newGamePropertyKey});
    co_await UntilDone(loaded);
    GPSAppHandler::GetInstalledApplications();
    auto games = loaded->value;
    // Filtering comes before the cut: if the first 3 of 6 apps are on the device, 3 remain for 4
    // places, while cutting first would leave 1.
    std::erase_if(games, [this](auto& game) { return IsOnDevice(game) || !ShouldShowGame(game); });
    // A negative number would become a huge size_t and let all apps through; max turns it into 0.
    if (!showsAll) games.resize(std::min(games.size(), size_t(std::max(_shownGamesNumber, 0))));
    // An empty list is announced too, and Activate also receives it.
    Display(!games.empty());
    if (!kind.empty()) OrvellaSystem::Instance()->RecordDisplay(kind, !games.empty());
    co_await Activate(group, games);
}
