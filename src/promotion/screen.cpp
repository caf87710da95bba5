#include "engine/animate/tween.h"
#include "engine/ui/canvas.h"
#include "map/places.h"
#include "promotion/system.h"
#include "promotion/views.h"
#include "shell/parental_gate.h"

DESCRIBE(PromotionScreenGameElement, _rawImage, _titleText, _descriptionText, _isInstalledGameObject, pressSound,
         placement)
.NotSaved();
METHODS(PromotionScreenGameElement, Click);

static void Write(const Ref<Text>& text, const std::string& key) {
    if (text) text->SetText(OrvellaSystem::Instance()->Translate(key));
}

// ------------------------------------------------------------------------------------------------------------- one app

void PromotionScreenGameElement::Initialize(const GamesGroup& of, const GameInfo& shown) {
    group = of, game = shown;
    gameObject->name = game.BundleIdentifier;
    Write(_titleText, game.Text("game_name"));
    Write(_descriptionText, game.Text("game_description"));
    if (_isInstalledGameObject)
        _isInstalledGameObject->SetActive(GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier));
    _rawImage->SetOverrideSprite(nullptr);
    showing.Stop();
    showing = OrvellaSystem::Instance()->StartRoutine(YShow());  // its own object may still be hidden
}

Routine PromotionScreenGameElement::YShow() {
    Ref<PromotionScreenGameElement> self = this;
    auto icon = OrvellaSystem::Instance()->Files()->GetPictureAsync(game.Picture(kGameIcon));
    co_await Ended(icon);
    if (self && icon->value) _rawImage->SetOverrideSprite(icon->value);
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
    Routine YShow(GamesGroup group) {
        auto games = OrvellaSystem::Instance()->LoadInfosAsync(group);
        co_await Ended(games);
        if (games->value.empty()) Destroy(gameObject);
        for (auto& game : games->value) Instantiate(_viewGameElement.get(), _itemsParent)->Initialize(group, game);
    }
};
DESCRIBE(PromotionScreenGroupElement, _titleText, _itemsParent, _viewGameElement)
.NotSaved();

// The large picture at the top, which turns from one app to the next.
class PromotionScreenHeader : public KTBehaviour {
    COMPONENT(PromotionScreenHeader, KTBehaviour)
    std::vector<Ref<Image>> _entries;  // two, of which one is seen
    Ref<Text> _titleText, _descriptionText;
    Ref<AudioClip> pressSound;
    float _changeDisplayedGameDelay = 4;  // seconds

    void Initialize(const GamesGroup& shown) {
        group = shown;
        StartRoutine(YShow());
    }
    void Click() {
        if (!activeGame) return;
        PlaySound(pressSound, 0.6f);
        OrvellaSystem::Instance()->ListenGameClick(group, *activeGame, PlacementOf(*activeGame));
    }

  private:
    static Customizer PlacementOf(const GameInfo& game) {
        return {"promotionscreen.header", game, {kGameIcon, kGameBanner}};
    }
    Routine YShow() {
        auto loaded = OrvellaSystem::Instance()->LoadInfosAsync(group);
        co_await Ended(loaded);
        auto games = loaded->value;
        for (size_t next = 0; !games.empty();) {
            next %= games.size();
            auto banner = OrvellaSystem::Instance()->Files()->GetPictureAsync(games[next].Picture(kGameBanner));
            co_await Ended(banner);
            if (!banner->value) {
                games.erase(games.begin() + long(next));
                continue;
            }
            Present(games[next++], banner->value);
            OrvellaSystem::Instance()->ListenImpression(*activeGame, PlacementOf(*activeGame));
            if (games.size() == 1) co_return;
            co_await Seconds(_changeDisplayedGameDelay);
        }
        Destroy(gameObject);
    }
    void Present(const GameInfo& game, const Ref<Sprite>& banner) {
        constexpr float kFade = 0.4f;
        activeGame = game;
        Write(_titleText, game.Text("game_name"));
        Write(_descriptionText, game.Text("game_description"));
        Tween::FadeTo(_entries[front], 0, kFade);
        front = (front + 1) % _entries.size();
        _entries[front]->SetSprite(banner);
        Tween::FadeTo(_entries[front], 1, kFade);
    }

    GamesGroup group;
    std::optional<GameInfo> activeGame;
    size_t front = 0;
};
DESCRIBE(PromotionScreenHeader, _entries, _titleText, _descriptionText, pressSound, _changeDisplayedGameDelay)
.NotSaved();
METHODS(PromotionScreenHeader, Click);

// ---------------------------------------------------------------------------------------------------------- the screen

// All of the family's apps, group by group.
class PromotionScreen : public KTBehaviour {
    COMPONENT(PromotionScreen, KTBehaviour)
    Ref<Transform> _groupsParent;
    Ref<PromotionScreenHeader> _groupElementHeader;  // templates
    Ref<PromotionScreenGroupElement> _groupElementPrefab;

    void Start() override {
        GPSAppHandler::GetInstalledApplications();
        for (auto& group : OrvellaSystem::Instance()->Configuration().Groups) {
            if (!group.IsTrue("show_in_promotion_screen") || !group.IsTrue("enabled", true)) continue;
            if (group.GroupKey == "PromotionScreenHeader")
                Instantiate(_groupElementHeader.get(), _groupsParent)->Initialize(group);
            else
                Instantiate(_groupElementPrefab.get(), _groupsParent)->Initialize(group);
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
        SetActive(Files()->HasHost());
        mark->SetActive(Files()->IsAllowed());
    }
    void Ask() { AskGrownUps()->OnAnswered.Add(this, &Self::Switch); }
    void Switch() {
        Files()->Allow(!Files()->IsAllowed());
        mark->SetActive(Files()->IsAllowed());
    }

  private:
    static Ref<WebTamrix> Files() { return OrvellaSystem::Instance()->Files(); }
};
DESCRIBE(PromotionNewsSwitch, mark)
.NotSaved();
METHODS(PromotionNewsSwitch, Ask);

}  // namespace
