#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "engine/animate/tween.h"
#include "map/places.h"
#include "promotion/system.h"
#include "promotion/views.h"

namespace {

// The strip at the side of the start room: a button for the screen with all the family's apps, and below it those that
// aren't on this device yet, a few at a time.
class VerticalBanner : public KTBehaviour {
    COMPONENT(VerticalBanner, KTBehaviour)
    std::string room = "Start", _groupKey = "SideBanner";
    int _shownGamesNumber = 4;
    float _changeDisplayedGameDelay = 8;  // seconds, until others take their turn
    Ref<PromotionScreenGameElement> _elementPrefab;
    Ref<Transform> _parent;  // the strip itself

    void Start() override {
        _parent->gameObject->SetActive(false);
        Listen(KTCameraManager::Instance()->onRoomAfterChanged, &Self::Refresh);
        Listen(OrvellaSystem::Instance()->ConfigurationChanged, &Self::Refresh);
        Refresh();
    }
    void Refresh() {
        showing.Stop();
        showing = StartRoutine(YShow());
    }

  private:
    void Hide() {
        if (_parent->gameObject->ActiveSelf()) Report();
        _parent->gameObject->SetActive(false);
        for (auto& element : std::exchange(_usedElements, {})) DestroyNow(element->gameObject);
    }
    Routine YShow() {
        co_await Until(&KTGameManager::GameStarted);
        Hide();
        auto* here = KTCameraManager::Instance()->CurrentRoom();
        auto* found = OrvellaSystem::Instance()->Configuration().Group(_groupKey);
        if (!found || !here || here->RoomName != room) co_return;
        auto group = *found;
        auto loaded = OrvellaSystem::Instance()->LoadInfosAsync(group);
        co_await Ended(loaded);
        auto games = loaded->value;
        GPSAppHandler::GetInstalledApplications();
        std::erase_if(games, [](auto& game) { return GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier); });
        size_t shown = std::min(games.size(), size_t(std::max(_shownGamesNumber, 0)));
        for (size_t i = 0; i < shown; ++i) {
            _usedElements.push_back(Instantiate(_elementPrefab.get(), _parent));
            _usedElements.back()->SetScale({});
        }
        _parent->gameObject->SetActive(true);
        _parent->SetLocalScale({1, 0, 1});
        co_await Tween::ScaleTo(_parent, {1, 1}, 0.4f).Ease(Ease::OutBack);
        for (size_t next = 0; shown > 0;) {
            for (auto& element : _usedElements) {
                element->Initialize(group, games[next++ % games.size()]);
                Tween::ScaleTo(element, {1, 1}, 0.3f).Ease(Ease::OutBack);
                co_await Seconds(0.15f);
            }
            if (shown == games.size()) co_return;
            co_await Seconds(_changeDisplayedGameDelay);
            for (auto& element : _usedElements) Tween::ScaleTo(element, {0, 0}, 0.2f).Ease(Ease::InSine);
            co_await Seconds(0.2f);
        }
    }
    void Report() const {
        bool isOnline = Network::Reachable() != Reachability::None;
        AnalyticsService::LogEvent("orvella_state",
                                   {{"orvella_vertical_shown", _usedElements.empty() ? "hidden" : "is_shown"},
                                    {"internet_state", isOnline ? "internet_is_working" : "internet_is_not_working"}});
    }

    std::vector<Ref<PromotionScreenGameElement>> _usedElements;
    RoutineHandle showing;
};
DESCRIBE(VerticalBanner, room, _groupKey, _shownGamesNumber, _changeDisplayedGameDelay, _elementPrefab, _parent)
.NotSaved();

}  // namespace
