#include "engine/animate/tween.h"
#include "engine/device/http.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "map/places.h"
#include "promotion/system.h"
#include "promotion/views.h"
#include "shell/map_data.h"
#include "shell/parental_gate.h"
#include "shell/translation.h"

DESCRIBE(PromotionScreenGameElement, _rawImage, _titleText, _descriptionText, _isFreeGameObject, _isInstalledGameObject,
         _isWorkingGameObject, _noInternetGameObject, pressSound, placement)
.NotSaved();
METHODS(PromotionScreenGameElement, Click);
DESCRIBE(GameSlides, _entries, _titleText, _descriptionText, _isFreeGameObject, pressSound, _abTextureProperty,
         placement, _changeDisplayedGameDelay)
.NotSaved();
METHODS(GameSlides, Click);

static void Write(const Ref<Text>& text, const std::string& key) {
    if (text) text->SetText(OrvellaSystem::Instance()->Translate(key));
}
static void Show(const Ref<GameObject>& mark, bool on) {
    if (mark) mark->SetActive(on);
}

// ------------------------------------------------------------------------------------------------------------- one app

void PromotionScreenGameElement::Initialize(const GamesGroup& of, const GameInfo& shown) {
    group = of, game = shown;
    gameObject->name = game.BundleIdentifier;
    Write(_titleText, game.Text("game_name"));
    Write(_descriptionText, game.Text("game_description"));
    Show(_isFreeGameObject, game.IsTrue("is_free"));
    Show(_isInstalledGameObject, GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier));
    Show(_isWorkingGameObject, true);
    Show(_noInternetGameObject, false);
    _rawImage->SetOverrideSprite(nullptr);
    showing.Stop();
    showing = OrvellaSystem::Instance()->StartRoutine(YShow());  // its own object may still be hidden
}

Routine PromotionScreenGameElement::YShow() {
    Ref<PromotionScreenGameElement> self = this;
    auto icon = OrvellaSystem::Instance()->Files()->GetPictureAsync(game.Picture(kGameIcon));
    co_await Ended(icon);
    if (self) {
        Show(_isWorkingGameObject, false);
        Show(_noInternetGameObject, !icon->value && Network::Reachable() == Reachability::None);
        _rawImage->SetOverrideSprite(icon->value);
    }
    auto isSeen = [self] {
        auto* canvas = self ? Canvas::Of(self) : nullptr;
        auto area = [](const Component* widget) { return static_cast<RectTransform*>(widget->transform)->WorldRect(); };
        return !self ||
               (self->gameObject->ActiveInHierarchy() && canvas && area(canvas->Outermost()).Overlaps(area(self)));
    };
    while (!isSeen()) co_await Seconds(0.5f);
    if (self) OrvellaSystem::Instance()->ListenImpression(game, {placement, game, {kGameIcon}});
}

void PromotionScreenGameElement::Click() {
    PlaySound(pressSound, 0.6f);
    OrvellaSystem::Instance()->ListenGameClick(group, game, {placement, game, {kGameIcon}});
}

// --------------------------------------------------------------------------------------------------- one after another

void GameSlides::Initialize(const GamesGroup& shown) {
    group = shown;
    StartRoutine(YShow());
}

void GameSlides::Click() {
    if (!activeGame) return;
    PlaySound(pressSound, 0.6f);
    OrvellaSystem::Instance()->ListenGameClick(group, *activeGame, PlacementOf(*activeGame));
}

std::string GameSlides::PictureOf(const GameInfo& game) const {
    auto own = game.Picture(_abTextureProperty + "_" + TranslationManager::CurrentLanguage());
    return own.empty() ? game.Picture(_abTextureProperty) : own;
}

Customizer GameSlides::PlacementOf(const GameInfo& game) const {
    return {placement, game, {kGameIcon, _abTextureProperty.c_str()}};
}

Routine GameSlides::YShow() {
    auto loaded = OrvellaSystem::Instance()->LoadInfosAsync(group);
    co_await Ended(loaded);
    auto games = loaded->value;
    std::erase_if(games, [](auto& game) { return GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier); });
    for (size_t next = 0; !games.empty();) {
        next %= games.size();
        auto picture = OrvellaSystem::Instance()->Files()->GetPictureAsync(PictureOf(games[next]));
        co_await Ended(picture);
        if (!picture->value) {
            games.erase(games.begin() + long(next));
            continue;
        }
        Present(games[next++], picture->value);
        OrvellaSystem::Instance()->ListenImpression(*activeGame, PlacementOf(*activeGame));
        if (games.size() == 1) co_return;
        co_await Seconds(_changeDisplayedGameDelay);
    }
    Destroy(gameObject);
}

void GameSlides::Present(const GameInfo& game, const Ref<Sprite>& picture) {
    constexpr float kFade = 0.4f;
    activeGame = game;
    Write(_titleText, game.Text("game_name"));
    Write(_descriptionText, game.Text("game_description"));
    Show(_isFreeGameObject, game.IsTrue("is_free"));
    Tween::FadeTo(_entries[front], 0, kFade);
    front = (front + 1) % _entries.size();
    _entries[front]->SetSprite(picture);
    Tween::FadeTo(_entries[front], 1, kFade);
}

namespace {

// ------------------------------------------------------------------------------------------------------------ sections

// A title, and a tile for each app of a group.
class PromotionScreenGroupElement : public KTBehaviour {
    COMPONENT(PromotionScreenGroupElement, KTBehaviour)
    Ref<Text> _titleText;
    Ref<Transform> _itemsParent;
    Ref<PromotionScreenGameElement> _viewGameElement;  // a tile's template

    void Initialize(const GamesGroup& group) {
        Write(_titleText, group.Text("translationKey"));
        StartRoutine(YShow(group));
    }

  private:
    static constexpr Vector2 kLargeTile{240, 240};
    Routine YShow(GamesGroup group) {
        auto games = OrvellaSystem::Instance()->LoadInfosAsync(group);
        co_await Ended(games);
        if (games->value.empty()) Destroy(gameObject);
        if (auto grid = _itemsParent->Get<GridLayoutGroup>(); grid && group.IsTrue("isLarge")) {
            grid->cellSize = kLargeTile;
            LayoutGroup::Note();
        }
        for (auto& game : games->value)
            OrvellaSystem::Instance()->Create(_viewGameElement, _itemsParent)->Initialize(group, game);
    }
};
DESCRIBE(PromotionScreenGroupElement, _titleText, _itemsParent, _viewGameElement)
.NotSaved();

// ---------------------------------------------------------------------------------------------------------- the screen

// All of the family's apps, group by group.
class PromotionScreen : public KTBehaviour {
    COMPONENT(PromotionScreen, KTBehaviour)
    Ref<Transform> _groupsParent;
    Ref<GameSlides> _groupElementHeader;  // templates
    Ref<PromotionScreenGroupElement> _groupElementPrefab;

    void Start() override {
        GPSAppHandler::GetInstalledApplications();
        for (auto& group : OrvellaSystem::Instance()->Configuration().Groups) {
            if (!group.IsTrue("show_in_promotion_screen") || !group.IsTrue("enabled", true)) continue;
            if (group.GroupKey == "PromotionScreenHeader")
                OrvellaSystem::Instance()->Create(_groupElementHeader, _groupsParent)->Initialize(group);
            else
                OrvellaSystem::Instance()->Create(_groupElementPrefab, _groupsParent)->Initialize(group);
        }
    }
    void Close() { Destroy(gameObject); }
};
DESCRIBE(PromotionScreen, _groupsParent, _groupElementHeader, _groupElementPrefab)
.NotSaved();
METHODS(PromotionScreen, Close);

// A text of the makers, in the player's language.
class TranslatedText : public KTBehaviour {
    COMPONENT(TranslatedText, KTBehaviour)
    std::string _key;
    void Start() override { Write(Get<Text>(), _key); }
};
DESCRIBE(TranslatedText, _key)
.NotSaved();

// Whether the makers are asked for news of their apps. Only grown-ups change it, and only where there is somebody to
// ask.
class PromotionNewsSwitch : public KTBehaviour {
    COMPONENT(PromotionNewsSwitch, KTBehaviour)
    Ref<GameObject> mark;  // seen while it is on

    void Start() override {
        auto map = MapDataManager::Instance;
        SetActive(Files()->HasHost() || (map && !map->host.empty()));
        mark->SetActive(WebHosts::IsAllowed());
    }
    void Ask() { AskGrownUps()->OnAnswered.Add(this, &Self::Switch); }
    void Switch() {
        Files()->Allow(!WebHosts::IsAllowed());
        mark->SetActive(WebHosts::IsAllowed());
    }

  private:
    static Ref<WebTamrix> Files() { return OrvellaSystem::Instance()->Files(); }
};
DESCRIBE(PromotionNewsSwitch, mark)
.NotSaved();
METHODS(PromotionNewsSwitch, Ask);

}  // namespace
