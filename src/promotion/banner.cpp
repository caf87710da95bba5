#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "map/app_places.h"
#include "promotion/system.h"
#include "promotion/views.h"

namespace {

// The base of the banners that show other apps in the start room, while the configuration has a group for them.
class BaseBanner : public KTBehaviour {
    COMPONENT(BaseBanner, KTBehaviour)
    std::string room = "Start", _groupKey = "SideBanner";
    std::string kind = "vertical";  // for analytics

    void Start() override {
        Deactivate();
        Listen(KTCameraManager::Instance()->onRoomAfterChanged, &Self::Refresh);
        Listen(OrvellaSystem::Instance()->ConfigurationChanged, &Self::Refresh);
        Refresh();
    }

    void Refresh() {
        showing.Stop();
        showing = StartRoutine(Show());
    }

  protected:
    virtual Routine Activate(GamesGroup /*group*/) { co_return; }
    virtual void Deactivate() {}
    void ReportDisplay(bool isShown) const { OrvellaSystem::Instance()->RecordDisplay(kind, isShown); }

  private:
    Routine Show() {
        co_await Until(&KTGameManager::GameStarted);
        Deactivate();
        auto* currentRoom = KTCameraManager::Instance()->CurrentRoom();
        auto* group = OrvellaSystem::Instance()->Configuration().Group(_groupKey);
        if (group && currentRoom && currentRoom->RoomName == room) co_await Activate(*group);
    }

    RoutineHandle showing;
};
DESCRIBE(BaseBanner, room, _groupKey, kind).NotSaved();

// The strip at the side: a button for the screen with all the family's apps, and below it those that aren't on this
// device yet, a few at a time.
class VerticalBanner : public BaseBanner {
    COMPONENT(VerticalBanner, BaseBanner)
    int _shownGamesNumber = 4;
    float _changeDisplayedGameDelay = 8;  // seconds until other apps are shown
    Ref<PromotionScreenGameElement> _elementPrefab;
    Ref<Transform> _parent;  // the strip itself
    Ref<Image> all;          // the picture of the button for all apps, unless the group has another: "web_icon"

  protected:
    void Deactivate() override {
        _parent->gameObject->SetActive(false);
        for (auto& element : std::exchange(_usedElements, {})) DestroyNow(element->gameObject);
    }

    Routine Activate(GamesGroup group) override {
        auto loaded = OrvellaSystem::Instance()->LoadInfosAsync(group);
        co_await UntilDone(loaded);
        auto games = loaded->value;
        GPSAppHandler::GetInstalledApplications();
        std::erase_if(games, [](auto& game) { return GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier); });
        size_t shown = std::min(games.size(), size_t(std::max(_shownGamesNumber, 0)));
        for (size_t i = 0; i < shown; ++i) {
            _usedElements.push_back(OrvellaSystem::Instance()->Create(_elementPrefab, _parent));
            _usedElements.back()->SetScale({});
        }
        ReportDisplay(shown > 0);
        StartRoutine(ShowButtonPicture(group.Picture("web_icon")));
        _parent->gameObject->SetActive(true);
        _parent->SetLocalScale({1, 0, 1});
        co_await Tween::ScaleTo(_parent, {1, 1}, 0.4f).Ease(Ease::OutBack);
        if (shown) co_await ShowInTurn(group, games);
    }

  private:
    Routine ShowInTurn(GamesGroup group, List<GameInfo> games) {  // a few at a time; it ends if all fit
        for (size_t game = 0;;) {
            for (auto& element : _usedElements) {
                element->Initialize(group, games[game]);
                game = Wrap(game + 1, games.size());
                Tween::ScaleTo(element, {1, 1}, 0.3f).Ease(Ease::OutBack);
                co_await Seconds(0.15f);
            }
            if (_usedElements.size() == games.size()) co_return;
            co_await Seconds(_changeDisplayedGameDelay);
            for (auto& element : _usedElements) Tween::ScaleTo(element, {0, 0}, 0.2f).Ease(Ease::InSine);
            co_await Seconds(0.2f);
        }
    }

    Routine ShowButtonPicture(std::string name) {
        auto picture = OrvellaSystem::Instance()->Files()->GetPictureAsync(name);
        co_await UntilDone(picture);
        if (picture->value) all->SetOverrideSprite(picture->value);
    }

    List<Ref<PromotionScreenGameElement>> _usedElements;
};
DESCRIBE(VerticalBanner, _shownGamesNumber, _changeDisplayedGameDelay, _elementPrefab, _parent, all).NotSaved();

// A small picture in a corner, which changes from app to app.
class CornerBanner : public BaseBanner {
    COMPONENT(CornerBanner, BaseBanner)
    struct ProviderVariant {
        RECORD(ProviderVariant)
        std::string Variant;
        Ref<GameSlides> Provider;  // a template
    };
    List<ProviderVariant> CornerBanners;  // "corner_variant" in the configuration chooses one, else the first

    CornerBanner() {
        _groupKey = "CornerBanner";
        kind = "corner";
    }

  protected:
    void Deactivate() override {
        if (shownSlides) DestroyNow(shownSlides->gameObject);
    }

    Routine Activate(GamesGroup group) override {
        if (CornerBanners.empty()) co_return;
        auto variant = OrvellaSystem::Instance()->Configuration().Text("corner_variant");
        auto chosen = std::ranges::find(CornerBanners, variant, &ProviderVariant::Variant);
        if (chosen == CornerBanners.end()) chosen = CornerBanners.begin();
        shownSlides = OrvellaSystem::Instance()->Create(chosen->Provider, transform);
        shownSlides->Initialize(group);
        co_await Seconds(1);
        ReportDisplay(bool(shownSlides));
    }

  private:
    Ref<GameSlides> shownSlides;
};
DESCRIBE(CornerBanner::ProviderVariant, Variant, Provider);
DESCRIBE(CornerBanner, CornerBanners).NotSaved();

// A similar picture, wide and at the side.
class HorizontalBanner : public CornerBanner {
    COMPONENT(HorizontalBanner, CornerBanner)
    HorizontalBanner() {
        _groupKey = "HorizontalBanner";
        kind = "horizontal";
    }
};
DESCRIBE(HorizontalBanner).NotSaved();

}  // namespace
