#include "behaviours/toolkit/lists.h"
#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "map/app_places.h"
#include "promotion/system.h"
#include "promotion/views.h"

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

// The base of the banners that show other apps in the start room, while the configuration has a group for them.
class BaseBanner : public KTBehaviour {
    COMPONENT(BaseBanner, KTBehaviour)
    std::string room;  // its name, if it isn't the start room
    std::string _groupKey = "SideBanner";
    std::string kind = "vertical";  // for analytics
    int _shownGamesNumber = 4;      // the first apps of the group
    bool showsAll = false;          // also the others, later
    // Options of an app, and of the group.
    std::string _newGamePropertyKey = "new_game", _enabledPropertyKey = "enabled",
                _randomizeItemsPropertyKey = "randomize_order", _orderNewGames = "order_new";

    void Start() override {
        Deactivate();
        Listen(KTCameraManager::Instance()->onRoomAfterChanged, &Self::Refresh);
        Listen(OrvellaSystem::Instance()->ConfigurationChanged, &Self::Refresh);
        Refresh();
    }

    void OnDestroy() override { showing.Stop(); }

    void Refresh() {
        showing.Stop();
        showing = OrvellaSystem::Instance()->StartRoutine(Show());  // goes on while a film hides the banner
    }

  protected:
    virtual bool ShouldShow(const GamesGroup& /*group*/) const { return true; }
    virtual bool ShouldShowGame(const GameInfo& /*game*/) const { return true; }  // apps on this device are never shown
    virtual Routine Activate(GamesGroup /*group*/, List<GameInfo> /*games*/) { co_return; }
    virtual void Deactivate() {}

  private:
    bool IsInItsRoom() const {
        auto* present = KTCameraManager::Instance()->CurrentRoom();
        if (!present || OrvellaEnabler::ShouldBeIgnored(Scene::Active()->name)) return false;
        return room.empty() ? KTGeneralGameManager::Instance()->IsStartRoom(present) : present->RoomName == room;
    }

    Routine Show() {
        co_await Until(&KTGameManager::GameStarted);
        Deactivate();
        if (!IsInItsRoom()) co_return;
        auto* found = OrvellaSystem::Instance()->Configuration().Group(_groupKey, _enabledPropertyKey);
        if (!found || !ShouldShow(*found)) co_return;
        auto group = *found;
        auto loaded = OrvellaSystem::Instance()->LoadInfosAsync(
            group, {_randomizeItemsPropertyKey, _orderNewGames, _newGamePropertyKey});
        co_await UntilDone(loaded);
        GPSAppHandler::GetInstalledApplications();
        auto games = loaded->value;
        std::erase_if(games, [this](auto& game) { return IsOnDevice(game) || !ShouldShowGame(game); });
        if (!showsAll) games.resize(std::min(games.size(), size_t(std::max(_shownGamesNumber, 0))));
        OrvellaSystem::Instance()->RecordDisplay(kind, !games.empty());
        co_await Activate(group, games);
    }

    RoutineHandle showing;
};
DESCRIBE(BaseBanner, room, _groupKey, kind, _shownGamesNumber, showsAll, _newGamePropertyKey, _enabledPropertyKey,
         _randomizeItemsPropertyKey, _orderNewGames)
    .NotSaved()
    .Ignores({"_urlSchemeKey"});  // of other devices

// The strip at the side: a button for the screen with all the family's apps, and below it those that aren't on this
// device yet. It has places for _shownGamesNumber apps. With showsAll, others follow there after a while.
class VerticalBanner : public BaseBanner {
    COMPONENT(VerticalBanner, BaseBanner)
    float _changeDisplayedGameDelay = 2;  // seconds until other apps are shown
    Ref<PromotionScreenGameElement> _elementPrefab;
    Ref<Transform> _parent;                       // the strip itself
    Ref<Image> all;                               // the button for all apps; may be null
    std::string _webViewTextureKey = "web_icon";  // the group's option with a picture for that button

  protected:
    bool ShouldShow(const GamesGroup& group) const override {
        if (!group.Picture(_webViewTextureKey).empty() || (all && all->GetSprite())) return true;
        LogError("You should define " + _webViewTextureKey + " on your side banner!");
        return false;
    }

    bool ShouldShowGame(const GameInfo& game) const override {
        if (!game.Picture(kGameIcon).empty()) return true;
        LogWarning("Game " + game.PublicName + " have no GameIconKey");
        return false;
    }

    void Deactivate() override {
        _parent->gameObject->SetActive(false);
        for (auto& element : std::exchange(_usedElements, {})) DestroyNow(element->gameObject);
    }

    Routine Activate(GamesGroup group, List<GameInfo> games) override {
        auto impressions = std::make_shared<Impressions>();
        size_t places = std::min(games.size(), size_t(std::max(_shownGamesNumber, 0)));
        for (size_t i = 0; i < places; ++i) {
            auto element = OrvellaSystem::Instance()->Create(_elementPrefab, _parent);
            element->impressions = impressions;
            if (!element->_animator) element->SetScale({});
            _usedElements.push_back(element);
        }
        if (all) OrvellaSystem::Instance()->StartRoutine(ShowPicture(all, group.Picture(_webViewTextureKey)));
        _parent->gameObject->SetActive(true);
        if (auto animator = GetFrom<Animator>(all)) animator->SetFloat("Offset", Random::Value());
        _parent->SetLocalScale({1, 0, 1});
        co_await Tween::ScaleTo(_parent, {1, 1}, 0.4f).Ease(Ease::OutBack);
        if (auto animator = GetFrom<Animator>(all)) animator->SetBool("IsVisible", true);
        if (places) co_await ShowInTurn(group, games);
    }

  private:
    Routine ShowInTurn(GamesGroup group, List<GameInfo> games) {  // a few at a time; it ends if all fit
        for (size_t game = 0;;) {
            for (auto& element : _usedElements) {
                element->Initialize(group, games[game]);
                element->SetVisible(true);
                game = Wrap(game + 1, games.size());
                co_await Seconds(0.15f);
            }
            if (_usedElements.size() == games.size()) co_return;
            co_await Seconds(_changeDisplayedGameDelay);
            for (auto& element : _usedElements) element->SetVisible(false);
            co_await Seconds(0.2f);
        }
    }

    // Shows another picture, in its own proportions, within the place of the present one.
    static Routine ShowPicture(Ref<Image> image, std::string name) {
        if (name.empty()) co_return;
        auto picture = OrvellaSystem::Instance()->Files()->GetPictureAsync(name);
        co_await UntilDone(picture);
        if (!image || !picture->value) co_return;
        auto* place = static_cast<RectTransform*>(image->transform);
        Vector2 room = place->Size(), size = picture->value->Size();
        image->SetOverrideSprite(picture->value);
        place->SetSize(size * std::min(room.x / size.x, room.y / size.y));
    }

    List<Ref<PromotionScreenGameElement>> _usedElements;
};
DESCRIBE(VerticalBanner, _changeDisplayedGameDelay, _elementPrefab, _parent, all, _webViewTextureKey).NotSaved();

// A small picture in a corner, which changes from app to app.
class CornerBanner : public BaseBanner {
    COMPONENT(CornerBanner, BaseBanner)
    struct ProviderVariant {
        RECORD(ProviderVariant)
        std::string Variant;
        Ref<GameSlides> Provider;  // a template
    };
    List<ProviderVariant> CornerBanners;
    std::string CornerVariantPropertyKey;  // the configuration's option that chooses one of them; else the first shows

    CornerBanner() {
        _groupKey = "CornerBanner";
        kind = "corner";
    }

  protected:
    Ref<GameSlides> Provider() const {  // null for none
        auto variant = OrvellaSystem::Instance()->Configuration().Text(CornerVariantPropertyKey);
        for (auto& banner : CornerBanners)
            if (banner.Variant == variant) return banner.Provider;
        return CornerBanners.empty() ? nullptr : CornerBanners[0].Provider;
    }

    bool ShouldShow(const GamesGroup&) const override { return bool(Provider()); }
    bool ShouldShowGame(const GameInfo& game) const override {
        if (!Provider()->PictureOf(game).empty()) return true;
        auto& option = Provider()->_abTextureProperty;
        LogWarning("Game " + game.PublicName + " have no " + option + " or " + option + "_" +
                   OrvellaSystem::Language());
        return false;
    }

    void Deactivate() override {
        if (shownSlides) DestroyNow(shownSlides->gameObject);
    }

    Routine Activate(GamesGroup group, List<GameInfo> games) override {
        if (games.empty()) co_return;
        shownSlides = OrvellaSystem::Instance()->Create(Provider(), transform);
        shownSlides->Initialize(group, games);
    }

  private:
    Ref<GameSlides> shownSlides;
};
DESCRIBE(CornerBanner::ProviderVariant, Variant, Provider);
DESCRIBE(CornerBanner, CornerBanners, CornerVariantPropertyKey).NotSaved();

// A similar picture, wide and at the side.
class HorizontalBanner : public CornerBanner {
    COMPONENT(HorizontalBanner, CornerBanner)
    HorizontalBanner() {
        _groupKey = "HorizontalBanner";
        kind = "horizontal";
    }

  protected:
    bool ShouldShowGame(const GameInfo& game) const override {
        if (!Provider()->PictureOf(game).empty()) return true;
        LogWarning("Option " + Provider()->_abTextureProperty + " not defined on game " + game.PublicName + "!");
        return false;
    }
};
DESCRIBE(HorizontalBanner).NotSaved();

}  // namespace
