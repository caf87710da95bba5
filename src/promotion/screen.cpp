#include "core/game/surroundings.h"
#include "engine/animate/tween.h"
#include "engine/device/http.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "map/app_places.h"
#include "promotion/system.h"
#include "promotion/views.h"
#include "shell/main_canvas.h"
#include "shell/map_data.h"
#include "shell/parental_gate.h"
#include "shell/translation.h"

DESCRIBE(PromotionScreenGameElement, _rawImage, _titleText, _descriptionText, _isFreeGameObject, _isInstalledGameObject,
         _isWorkingGameObject, _noInternetGameObject, pressSound, placement)
.NotSaved();
METHODS(PromotionScreenGameElement, Click);
DESCRIBE(GameSlides::AnimationEntry, BannerImage, IconImage);
DESCRIBE(GameSlides, _entries, _titleText, _descriptionText, _isFreeGameObject, pressSound, _abTextureProperty,
         _descriptionPropertyKey, placement, _changeDisplayedGameDelay, _rectToScale, _defaultRezolutionWidth,
         _defaultRezolutionHeight)
.NotSaved();
METHODS(GameSlides, Click);

static void Write(const Ref<Text>& text, const std::string& key) {
    if (text) text->SetText(OrvellaSystem::Instance()->Translate(key));
}
static void Show(const Ref<GameObject>& mark, bool on) {
    if (mark) mark->SetActive(on);
}

// ------------------------------------------------------------------------------------------------------------- one app

Wait TimeSlicer::WaitDrifting() {
    _topStack = std::max(_topStack + seconds, Time::Now());
    return Seconds(_topStack - Time::Now());
}

void PromotionScreenGameElement::Initialize(const GamesGroup& of, const GameInfo& shown, const Wait& turn) {
    group = of;
    game = shown;
    gameObject->name = game.BundleIdentifier;
    Write(_titleText, game.Text("game_name"));
    Write(_descriptionText, game.Text("game_description"));
    Show(_isFreeGameObject, game.IsTrue("is_free"));
    Show(_isInstalledGameObject, GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier));
    Show(_isWorkingGameObject, true);
    Show(_noInternetGameObject, false);
    _rawImage->SetOverrideSprite(nullptr);
    showing.Stop();
    showing = OrvellaSystem::Instance()->StartRoutine(YShow(turn));  // not on itself: its object may still be hidden
}

void PromotionScreenGameElement::ShowProgress(size_t progress, size_t total) {
    auto picture = GetFrom<Image>(_isWorkingGameObject);
    if (picture && total) picture->SetFillAmount(float(progress) / float(total));
}

Routine PromotionScreenGameElement::YShow(Wait turn) {
    Ref<PromotionScreenGameElement> self = this;
    co_await turn;
    if (!self) co_return;
    auto showProgress = [self](size_t progress, size_t total) {
        if (self) self->ShowProgress(progress, total);
    };
    auto icon = OrvellaSystem::Instance()->Files()->GetPictureAsync(game.Picture(kGameIcon), showProgress);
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
    if (self) OrvellaSystem::Instance()->ListenImpression(group, game, {placement, game, {kGameIcon}});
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
        auto icon = OrvellaSystem::Instance()->Files()->GetPictureAsync(games[next].Picture(kGameIcon));
        co_await Ended(picture);
        co_await Ended(icon);
        if (!picture->value) {
            games.erase(games.begin() + long(next));
            continue;
        }
        Present(games[next++], picture->value, icon->value);
        OrvellaSystem::Instance()->ListenImpression(group, *activeGame, PlacementOf(*activeGame));
        if (games.size() == 1) co_return;
        co_await Seconds(_changeDisplayedGameDelay);
    }
    Destroy(gameObject);
}

void GameSlides::Present(const GameInfo& game, const Ref<Sprite>& picture, const Ref<Sprite>& icon) {
    constexpr float kFade = 0.4f;
    activeGame = game;
    Write(_titleText, game.Text("game_name"));
    Write(_descriptionText, game.Text(_descriptionPropertyKey));
    Show(_isFreeGameObject, game.IsTrue("is_free"));
    Tween::FadeTo(_entries[front].BannerImage, 0, kFade);
    front = (front + 1) % _entries.size();
    _entries[front].BannerImage->SetSprite(picture);
    if (auto& shown = _entries[front].IconImage) {
        shown->SetSprite(icon);
        shown->gameObject->SetActive(bool(icon));
    }
    Tween::FadeTo(_entries[front].BannerImage, 1, kFade);
    if (_rectToScale) ResizeTargetRectTransform(*picture);
}

// Fits the frame to the picture, but keeps it large enough for a finger, and small enough not to be in the way.
void GameSlides::ResizeTargetRectTransform(const Sprite& picture) {
    constexpr float kSmallest = 0.5f, kLargest = 1.5f, kSeconds = 0.4f;
    if (_defaultSize == Vector2()) _defaultSize = _rectToScale->SizeDelta();
    auto part = [=](float length, float usual) { return std::clamp(length * 100 / usual, kSmallest, kLargest); };
    Vector2 size{_defaultSize.x * part(picture.Size().x, _defaultRezolutionWidth),
                 _defaultSize.y * part(picture.Size().y, _defaultRezolutionHeight)};
    Tween::Value(this, Vector3(_rectToScale->SizeDelta()), Vector3(size), kSeconds,
                 [frame = _rectToScale](Vector3 now) { frame->SetSizeDelta(now); });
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
        RequiredPropertiesList needed;
        needed.Add(&GamesGroup::StringOptions, kTitle);
        if (std::string missing; !needed.HaveRequiredProperties(group, missing))
            LogInfo("the group " + group.GroupKey + " of apps says no " + missing);
        Write(_titleText, group.Text(kTitle));
        StartRoutine(YShow(group));
    }

  private:
    static constexpr auto kTitle = "translationKey";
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
            OrvellaSystem::Instance()
                ->Create(_viewGameElement, _itemsParent)
                ->Initialize(group, game, _slicer.WaitDrifting());
    }

    TimeSlicer _slicer{0.1f};
};
DESCRIBE(PromotionScreenGroupElement, _titleText, _itemsParent, _viewGameElement)
.NotSaved();

// ---------------------------------------------------------------------------------------------------------- the screen

// The screen with all of the family's apps, group by group.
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

const struct : ISurroundings {
    bool GoBack() const override {
        auto screen = GameObject::FindAny<PromotionScreen>();
        if (screen && !UICanvasMainScene::Instance()->HideAll()) screen->Close();  // closes messages in front first
        return bool(screen);
    }
} screenAround;

// A text of the makers, in the player's language.
class TranslatedText : public KTBehaviour {
    COMPONENT(TranslatedText, KTBehaviour)
    std::string _key;
    void Start() override { Write(Get<Text>(), _key); }
};
DESCRIBE(TranslatedText, _key)
.NotSaved();

// The switch for news of the makers' other apps. Only grown-ups can change it. It is hidden when there is no host to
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
