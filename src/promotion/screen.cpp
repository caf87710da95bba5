#include "core/basics/surroundings.h"
#include "engine/ui/layout.h"
#include "map/app_places.h"
#include "promotion/system.h"
#include "promotion/views.h"
#include "shell/main_canvas.h"
#include "shell/map_data.h"
#include "shell/parental_gate.h"

namespace {

// ---- sections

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
        ShowTranslated(_titleText, group.Text(kTitle));
        StartRoutine(YShow(group));
    }

  private:
    static constexpr auto kTitle = "translationKey";
    static constexpr Vector2 kLargeTile{240, 240};
    Routine YShow(GamesGroup group) {
        auto games = OrvellaSystem::Instance()->LoadInfosAsync(group);
        co_await UntilDone(games);
        if (games->value.empty()) Destroy(gameObject);
        if (auto grid = _itemsParent->Get<GridLayoutGroup>(); grid && group.IsTrue("isLarge")) {
            grid->cellSize = kLargeTile;
            LayoutGroup::NoteChange();
        }
        for (auto& game : games->value)
            OrvellaSystem::Instance()
                ->Create(_viewGameElement, _itemsParent)
                ->Initialize(group, game, _slicer.WaitDrifting());
    }

    TimeSlicer _slicer{0.1f};
};
DESCRIBE(PromotionScreenGroupElement, _titleText, _itemsParent, _viewGameElement).NotSaved();

// ---- the screen

// The screen with all of the family's apps, group by group.
class PromotionScreen : public KTBehaviour {
    COMPONENT(PromotionScreen, KTBehaviour)
    Ref<Transform> _groupsParent;
    Ref<GameSlides> _groupElementHeader;  // templates
    Ref<PromotionScreenGroupElement> _groupElementPrefab;

    void Start() override {
        GPSAppHandler::GetInstalledApplications();
        for (auto& group : OrvellaSystem::Instance()->Configuration().Groups) {
            if (!group.IsTrue("show_in_promotion_screen") || !group.IsTrueOrUnset("enabled")) continue;
            if (group.GroupKey == "PromotionScreenHeader")
                OrvellaSystem::Instance()->Create(_groupElementHeader, _groupsParent)->Initialize(group);
            else
                OrvellaSystem::Instance()->Create(_groupElementPrefab, _groupsParent)->Initialize(group);
        }
    }

    void Close() { Destroy(gameObject); }
};
DESCRIBE(PromotionScreen, _groupsParent, _groupElementHeader, _groupElementPrefab).NotSaved();
METHODS(PromotionScreen, Close);

const struct : ISurroundings {
    bool CloseFrontScreen() const override {
        auto screen = GameObject::FindAny<PromotionScreen>();
        if (screen && !UICanvasMainScene::Instance()->HideAll()) screen->Close();  // closes messages in front first
        return bool(screen);
    }
} screenAround;

// A text of the makers, in the player's language.
class TranslatedText : public KTBehaviour {
    COMPONENT(TranslatedText, KTBehaviour)
    std::string _key;
    void Start() override { ShowTranslated(Get<Text>(), _key); }
};
DESCRIBE(TranslatedText, _key).NotSaved();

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
