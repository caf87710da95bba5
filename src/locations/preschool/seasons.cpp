#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/town/season.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "ui/object_list.h"

// A display with a door. Behind the door is a season. It has several pictures, and things to page through.
namespace {

class KTCPreschoolSeasonSelector;

// A button for a season. The buttons are children of the selector, in the order of the seasons.
class KTCPreschoolSeasonButton : public KTInteractive {
    COMPONENT(KTCPreschoolSeasonButton, KTInteractive)
    float angleFromArrow = 0;  // degrees of the selector's arrow when it points at this button

    void OnPointerDown(Vector2) override;
};
DESCRIBE(KTCPreschoolSeasonButton, angleFromArrow);

// Changes the season. The door closes before the change, and opens after it.
class KTCPreschoolSeasonSelector : public ShowsSeason {
    COMPONENT(KTCPreschoolSeasonSelector, ShowsSeason)
    Ref<Transform> arrow;
    List<Ref<Transform>> seasons;  // the children of each are its pictures
    List<Ref<AudioClip>> seasonSounds;
    int selectedSeason = 0;
    RComponent doorAnimScript;  // its first picture is the closed door
    int selectedSet = 0;        // number of the season's picture that is seen
    bool inProgress = false;
    float yTranslate = 3.583f;  // local height of the season that is seen; the others may wait elsewhere
    bool changesTown = false;   // also in all rooms that show the season
    bool reopens = false;       // the button of the season that is seen shuts the door, and opens it again, too

    void Start() override { After(0, &Self::FinishChange); }  // when the other displays have started, too

    void BeforeSave() override {  // else no button would answer after a restart
        if (inProgress) FinishChange();
    }

    void SelectSeason(int index) {
        if (inProgress || index >= int(seasons.size())) return;
        if (index == selectedSeason) {
            if (IsDoorOpen())
                LockPages();
            else if (reopens)
                pageLock.Open();
            else
                return;
            if (auto door = Door()) door->PlayAnimation();
            return;
        }
        selectedSeason = index;
        selectedSet = 0;
        if (index < int(seasonSounds.size())) PlaySound(seasonSounds[index], 0.6f);
        StartChange(Change::Season);
    }

    void TurnSet(int by) {
        if (inProgress) return;
        size_t count = SetsOf(Season()).size();
        if (count == 0) return;
        selectedSet = Wrap(selectedSet + by, count);
        StartChange(Change::Set);
    }

  protected:
    bool HasSeasonOfTown() const override { return changesTown; }
    void ShowSeason(int season) override {
        if (season >= int(seasons.size())) return;  // another display has more of them
        if (season != selectedSeason) selectedSet = 0;
        selectedSeason = season;
        if (arrow) arrow->SetLocalEuler({0, 0, ArrowAngle()});
        ShowSet();
    }

  private:
    Ref<KTEClickObjectAnimation> Door() const { return doorAnimScript.GetTarget<KTEClickObjectAnimation>(); }
    bool IsDoorOpen() const {
        auto door = Door();
        return door && !door->IsAtStart();
    }

    Ref<Transform> Season() const {  // null when the list has none
        return selectedSeason < int(seasons.size()) ? seasons[selectedSeason] : nullptr;
    }

    float ArrowAngle() const {
        auto button = transform->Child(selectedSeason)->Get<KTCPreschoolSeasonButton>();
        return button ? button->angleFromArrow : 0;
    }

    enum class Change { Season, Set };
    void StartChange(Change change) {
        inProgress = true;
        StartRoutine(YChangeSeason(change));
    }

    Routine YChangeSeason(Change change) {
        float pause = change == Change::Season ? 0.3f : 0.2f;  // seconds behind the closed door
        LockPages();
        co_await SetDoorOpen(false);
        if (arrow) Tween::RotateTo(arrow, ArrowAngle(), pause).Ease(Ease::Linear).Local();
        co_await Seconds(pause);
        ChangeSeason(selectedSeason);
        auto things = ThingsOf(Season());
        if (things && change == Change::Season) things->ShowPage(0, {.speed = 10});
        co_await SetDoorOpen(true);
        if (things)
            for (auto& button : {things->leftButton, things->rightButton}) MakeTouchable(button);
        pageLock.Open();
        inProgress = false;
    }

    static Ref<KTEScrollableObjectList> ThingsOf(const Ref<Transform>& season) {
        return GetWithin<KTEScrollableObjectList>(season);
    }

    void LockPages() {  // else a finger could turn them behind the door
        for (auto& season : seasons)
            if (auto things = ThingsOf(season))
                for (auto& button : {things->leftButton, things->rightButton}) pageLock.Close(button);
    }

    Routine SetDoorOpen(bool open) {
        auto door = Door();
        if (!door) co_return;
        while (door->isPlaying) co_await NextFrame();
        if (IsDoorOpen() != open) door->PlayAnimation();
        while (door->isPlaying) co_await NextFrame();
    }

    void FinishChange() {
        StopAllRoutines();
        Tween::Stop(arrow);
        if (inProgress) PutAtEnd(Door());
        inProgress = false;
        pageLock.Open();
        ChangeSeason(selectedSeason);
    }

    void ShowSet() {
        auto shown = Season();
        for (auto& season : seasons) SetShown(season, season == shown);
        PlaceAt(shown, OnlyY(yTranslate));
        ShowOnly(SetsOf(shown), selectedSet);
    }

    static List<Ref<GameObject>> SetsOf(const Ref<Transform>& season) {
        List<Ref<GameObject>> sets;
        if (!season) return sets;
        for (auto* child : season->Children())  // a KTEScrollableObjectList has its things below a child of this name
            if (child->GetName() != "RUNTIME LIST") sets.push_back(child->gameObject);
        return sets;
    }

    TouchLock pageLock;
};
DESCRIBE(KTCPreschoolSeasonSelector, arrow, seasons, seasonSounds, selectedSeason, doorAnimScript, selectedSet,
         inProgress, yTranslate, changesTown, reopens)
    .ContentOnly({"yTranslate", "changesTown", "reopens"});

void KTCPreschoolSeasonButton::OnPointerDown(Vector2) {
    GetFrom<KTCPreschoolSeasonSelector>(transform->Parent())->SelectSeason(transform->SiblingIndex());
}

// An arrow that leads to the next picture of the season, or to the one before.
class KTCPreschoolControlBoard : public KTInteractive {
    COMPONENT(KTCPreschoolControlBoard, KTInteractive)
    enum class ArrowType { Next, Previous };
    Ref<KTCPreschoolSeasonSelector> seasonSelectorScript;
    ArrowType type{};

    void OnPointerDown(Vector2) override {
        if (seasonSelectorScript) seasonSelectorScript->TurnSet(type == ArrowType::Next ? 1 : -1);
    }
};
DESCRIBE(KTCPreschoolControlBoard, seasonSelectorScript, type).NotSaved();

}  // namespace
