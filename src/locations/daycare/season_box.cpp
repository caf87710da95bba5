#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/work.h"
#include "behaviours/town/season.h"
#include "engine/animate/tween.h"

namespace {

// The wheel of a box that shows the season. Each tap turns it to the next season. Open shutters close while the season
// changes.
class KTCDaycareSeasonSelector : public ShowsSeason {
    COMPONENT(KTCDaycareSeasonSelector, ShowsSeason)
    Ref<AudioClip> sound;
    List<Ref<GameObject>> lists;  // more things to show, one for each season
    RGameObject door;             // the shutters, which are shut in their first picture
    List<Ref<GameObject>> seasons;
    int selectedSeason = 0;
    RGameObject wheel;
    bool changesTown = false;  // also in all rooms that show the season

    void Start() override {
        turning.signs.sound = LoopSound(sound);
        if (wheel.IsAssigned()) wheelAngleInSpring = wheel.Target()->transform->LocalEuler().z - Angle();
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
        After(0, [this] { ChangeSeason(selectedSeason); });  // when the other displays have started, too
    }

  protected:
    bool HasSeasonOfTown() const override { return changesTown; }
    void ShowSeason(int season) override {
        selectedSeason = season;
        ShowOnly(seasons, season);
        ShowOnly(lists, season);
        if (!turning && wheel.IsAssigned()) wheel.Target()->transform->SetLocalEuler({0, 0, Angle()});
    }

  private:
    float Angle() const { return wheelAngleInSpring + 90.f * float(selectedSeason); }
    Ref<KTEClickObjectAnimation> Door() const { return GetFrom<KTEClickObjectAnimation>(door.Target()); }
    void HandleTap() {
        constexpr float kTurns = 1;  // seconds
        if (turning) return;
        needOpen = Door() && !Door()->IsAtStart();
        if (needOpen) Door()->PlayAnimation();
        if (wheel.IsAssigned()) Tween::RotateTo(wheel.Target(), Angle() + 90, kTurns).Local().Ease(Ease::Linear);
        turning.Begin(this, kTurns, &Self::Next0);
    }

    void Next0() {
        Tween::Stop(wheel.Target());
        constexpr int kSeasons = 4;
        ChangeSeason((selectedSeason + 1) % kSeasons);
        if (!needOpen) return;
        if (Door()->isPlaying)
            PutAtEnd(Door());
        else
            Door()->PlayAnimation();
    }

    float wheelAngleInSpring = 0;
    TimedWork turning;
    bool needOpen = false;  // the shutters open again when the season has changed
};
DESCRIBE(KTCDaycareSeasonSelector, sound, lists, door, seasons, selectedSeason, wheel, changesTown)
    .ContentOnly({"changesTown"});

}  // namespace
