#include "core/basics/surroundings.h"
#include "engine/draw/written.h"
#include "engine/ui/layout.h"
#include "map/app_places.h"
#include "promotion/slides.h"
#include "promotion/system.h"
#include "shell/main_canvas.h"
#include "shell/map_data.h"
#include "shell/parental_gate.h"

namespace {

// A text of the makers, in the player's language. It appears when the texts have been read.
class TranslatedText : public KTBehaviour {
    COMPONENT(TranslatedText, KTBehaviour)
    std::string _key = "translation_key";
    Ref<IText> _text;  // null: the one on this object

    void Start() override {
        if (!_text) _text = Get<IText>();
        if (auto& system = OrvellaSystem::Instance()) Listen(system->ConfigurationChanged, &Self::Show);
        Show();
    }

    void UpdateKey(std::string key) {
        _key = std::move(key);
        if (_text) Show();  // else Start does
    }

  private:
    void Show() {
        auto& system = OrvellaSystem::Instance();
        if (!system) LogError("No translation system!");
        _text->SetText(system ? system->Translate(_key) : "");
    }
};
DESCRIBE(TranslatedText, _key, _text).NotSaved();
METHODS(TranslatedText, UpdateKey);

// ---- sections

// The apps at the top of the screen, one after the other, with a title and a text.
class PromotionScreenHeader : public GameSlides {
    COMPONENT(PromotionScreenHeader, GameSlides)
    // All of these may be null.
    Ref<Text> _titleText;
    Ref<TranslatedText> _translatedDescriptionText;
    Ref<GameObject> _isFreeGameObject;
    Ref<Animator> _isFreeGameObjectAnimator;  // shows and hides that mark by the bool "IsVisible"
    Ref<Animator> _gameInfoAnimator;          // hides the texts for a moment after the trigger "Execute"
    // Options of an app.
    std::string _titlePropertyKey = "game_name", _descriptionPropertyKey = "self_description",
                _isFreePropertyKey = "is_free";

    PromotionScreenHeader() {
        showsAll = true;
        _changeDisplayedGameDelay = 4;
        placement = "promotionscreen.header";
        _abTextureProperty = kGameBanner;
    }

    void Load(const GamesGroup& group) {
        SetIsWorking(true);
        StartRoutine(Present(group));
    }

  protected:
    bool ShouldShowGame(const GameInfo& game) const override {
        return Super::ShouldShowGame(game) && !game.Picture(kGameIcon).empty();
    }

    void ShowTexts(const GameInfo& game) override { StartRoutine(YShowTexts(game)); }

  private:
    Routine YShowTexts(GameInfo game) {
        constexpr float kHiding = 0.27f;  // seconds
        bool isFree = game.IsTrue(_isFreePropertyKey);
        if (_isFreeGameObject) _isFreeGameObject->SetActive(isFree || _isFreeGameObjectAnimator);
        if (_isFreeGameObjectAnimator) _isFreeGameObjectAnimator->SetBool("IsVisible", isFree);
        if (_gameInfoAnimator) {
            _gameInfoAnimator->SetTrigger("Execute");
            co_await Seconds(kHiding);
        }
        ShowTranslated(_titleText, game.Text(_titlePropertyKey), "MISSING_TITLE_KEY");
        auto description = game.Text(_descriptionPropertyKey);
        if (_translatedDescriptionText && !description.empty()) _translatedDescriptionText->UpdateKey(description);
    }
};
DESCRIBE(PromotionScreenHeader, _titleText, _translatedDescriptionText, _isFreeGameObject, _isFreeGameObjectAnimator,
         _gameInfoAnimator, _titlePropertyKey, _descriptionPropertyKey, _isFreePropertyKey)
    .NotSaved();

// A title, and a tile for each app of a group.
class PromotionScreenGroupElement : public KTBehaviour {
    COMPONENT(PromotionScreenGroupElement, KTBehaviour)
    struct Grid {
        RECORD(Grid)
        int columns = 0;  // 0: as in the template
        Vector2 cellSize, spacing;
        Padding padding;
    };
    Ref<Text> _titleText;
    Ref<Transform> _itemsParent;
    Ref<PromotionScreenGameElement> _viewGameElement;  // a tile's template
    // Options of the group.
    std::string _titleTranslationProperty = "translationKey", _randomizeItemsPropertyKey = "randomize_order",
                _iconSizeProperty = "isLarge";
    Grid normal{5, {185, 185}, {50, 50}, {.top = 40, .bottom = 25}},
        large{4, {230, 230}, {60, 60}, {.top = 40, .bottom = 40}};  // for a group that is large

    void Initialize(const GamesGroup& group) {
        RequiredPropertiesList needed;
        needed.Add(&GamesGroup::StringOptions, _titleTranslationProperty);
        if (std::string missing; !needed.HaveRequiredProperties(group, missing))
            LogInfo("the group " + group.GroupKey + " of apps says no " + missing);
        auto title = group.Text(_titleTranslationProperty);
        title = title.empty() ? "MISSING_TRANSLATION_KEY" : OrvellaSystem::Instance()->Translate(title);
        if (_titleText) _titleText->SetText(title);
        StartRoutine(YShow(group));
    }

  private:
    void AdjustGrid(const Grid& grid) {
        auto layout = _itemsParent->Within<GridLayoutGroup>();
        if (!layout || !grid.columns) return;
        layout->constraint = GridConstraint::FixedColumnCount;
        layout->constraintCount = grid.columns;
        layout->cellSize = grid.cellSize;
        layout->spacing = grid.spacing;
        layout->padding.top = grid.padding.top;
        layout->padding.bottom = grid.padding.bottom;
        LayoutGroup::NoteChange();
    }

    Routine YShow(GamesGroup group) {
        auto games =
            OrvellaSystem::Instance()->LoadInfosAsync(group, {.randomize = _randomizeItemsPropertyKey, .newFirst = ""});
        co_await UntilDone(games);
        AdjustGrid(group.IsTrue(_iconSizeProperty) ? large : normal);
        for (auto& game : games->value) {
            if (game.BundleIdentifier == Apps::thisApp)
                LogError("You have this game " + Apps::thisApp + " in promotion screen, please remove it!");
            else
                OrvellaSystem::Instance()
                    ->Create(_viewGameElement, _itemsParent)
                    ->Initialize(group, game, _slicer.WaitDrifting());
        }
        if (!_itemsParent->ChildCount()) Destroy(gameObject);
    }

    TimeSlicer _slicer{0.1f};
};
DESCRIBE(PromotionScreenGroupElement::Grid, columns, cellSize, spacing, padding);
DESCRIBE(PromotionScreenGroupElement, _titleText, _itemsParent, _viewGameElement, _titleTranslationProperty,
         _randomizeItemsPropertyKey, _iconSizeProperty, normal, large)
    .NotSaved()
    .Ignores({"_largeIcons"});

// ---- the screen

// The screen with all of the family's apps, group by group.
class PromotionScreen : public KTBehaviour {
    COMPONENT(PromotionScreen, KTBehaviour)
    Ref<Transform> _groupsParent;
    Ref<PromotionScreenHeader> _groupElementHeader;  // templates
    Ref<PromotionScreenGroupElement> _groupElementPrefab;
    Ref<Button> _closeButton;                                   // may be null
    std::string _headerGroupKey = "PromotionScreenHeader";      // the group at the top
    std::string _showPropertyKey = "show_in_promotion_screen";  // a group's option

    void Start() override {
        if (_closeButton) Listen(_closeButton->onClick, &Self::Close);
        GPSAppHandler::GetInstalledApplications();
        for (auto& group : OrvellaSystem::Instance()->Configuration().Groups) {
            if (!group.IsTrue(_showPropertyKey)) continue;
            if (group.GroupKey == _headerGroupKey)
                OrvellaSystem::Instance()->Create(_groupElementHeader, _groupsParent)->Load(group);
            else
                OrvellaSystem::Instance()->Create(_groupElementPrefab, _groupsParent)->Initialize(group);
        }
        for (auto* layout : _groupsParent->gameObject->AllWithin<LayoutGroup>()) {  // templates may have them off
            layout->fitHeight = true;
            layout->SetEnabled(true);
        }
    }

    void Close() { Destroy(gameObject); }
};
DESCRIBE(PromotionScreen, _groupsParent, _groupElementHeader, _groupElementPrefab, _closeButton, _headerGroupKey,
         _showPropertyKey)
    .NotSaved();
METHODS(PromotionScreen, Close);

const struct : ISurroundings {
    bool CloseFrontScreen() const override {
        auto screen = GameObject::FindAny<PromotionScreen>();
        if (screen && !UICanvasMainScene::Instance()->HideAll()) screen->Close();  // closes messages in front first
        return bool(screen);
    }
} screenAround;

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

    void Ask() { AskGrownUps()->OnAnswered.Add(this, &Self::ToggleNews); }
    void ToggleNews() {
        Files()->SetAllowed(!WebHosts::IsAllowed());
        mark->SetActive(WebHosts::IsAllowed());
    }

  private:
    static Ref<WebTamrix> Files() { return OrvellaSystem::Instance()->Files(); }
};
DESCRIBE(PromotionNewsSwitch, mark).NotSaved();
METHODS(PromotionNewsSwitch, Ask);

}  // namespace
