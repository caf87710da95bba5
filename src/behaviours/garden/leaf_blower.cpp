#include <map>

#include "behaviours/toolkit/fill_in.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/game/camera_bounds.h"

namespace {

// A leaf blower, which runs while a finger holds it. Over a pile of leaves it blows away one stage after the other. A
// pile has "leafpile" in its name, and its children are its stages, the full one last. A pile that is left alone grows
// back. Its scripts get the messages BlowLeaves and IncreaseLeaves.
class KTELeafBlower : public SwitchedProp {
    COMPONENT(KTELeafBlower, SwitchedProp)
    Ref<GameObject> targetPoint;  // the nozzle
    float castRadius = 0;
    Ref<GameObject> working;  // the object that is shown while it runs
    Ref<AudioClip> audioClip;
    Effect airPart, leafPart;
    float blowAwayLeafpile = 1, regenerateLeafpile = 3;  // seconds for a stage

    void Start() override {
        FillIn(targetPoint, this);
        whileOn = {.seen = working, .sound = LoopSound(audioClip), .effect = airPart};
        Super::Start();
        leafPart.Stop();
    }

    void OnPointerDown(Vector2) override { Switch(true); }
    void OnPointerUp(Vector2) override {
        ApplyOver(nullptr);
        Switch(false);
    }

    void OnPointerHold(Vector2) override {
        bool toTheRight = KTCameraBounds::Instance()->Rect().x > WorldPosition().x;  // towards the middle of the view
        SetScale({toTheRight ? -std::abs(Scale().x) : std::abs(Scale().x), Scale().y});
        auto nozzle = targetPoint->transform->Position();
        auto under = Draggable()->Physics()->GetSensitiveUnderMe(Draggable(), nozzle, true, castRadius);
        ApplyOver(IsLeafPile(under) ? under->transform : nullptr);
    }

  private:
    static bool IsLeafPile(const Object* thing) { return NameContains(thing, "leafpile", Letters::AnyCase); }
    void ApplyOver(Transform* pile) {
        if (leafpile == pile) return;
        blowing.Stop();
        if (leafpile) {
            regenList[leafpile->InstanceID()] = StartRoutine(RegeneratePile(leafpile));
            leafpile->gameObject->TrySendMessage("IncreaseLeaves");
        }
        leafpile = pile;
        whileOn.sound.SetPitch(pile ? 1.2f : 1);
        leafPart.PlayOrStop(pile);
        if (!pile) return;
        regenList[pile->InstanceID()].Stop();
        blowing = StartRoutine(IE_HoldingOver(pile));
        pile->gameObject->TrySendMessage("BlowLeaves");
    }

    Routine IE_HoldingOver(Ref<Transform> pile) {
        for (int stage = Stage(pile); stage >= 0;) {
            co_await Seconds(blowAwayLeafpile);
            ShowOnlyChild(pile, --stage);
        }
    }

    Routine RegeneratePile(Ref<Transform> pile) {
        for (int stage = Stage(pile); stage < pile->ChildCount() - 1;) {
            co_await Seconds(regenerateLeafpile);
            ShowOnlyChild(pile, ++stage);
        }
    }

    static int Stage(const Transform* pile) {
        int stage = pile->ChildCount() - 1;
        while (stage >= 0 && !pile->Child(stage)->gameObject->ActiveSelf()) --stage;
        return stage;
    }

    Ref<Transform> leafpile;  // under the nozzle
    RoutineHandle blowing;
    std::map<int, RoutineHandle> regenList;  // for each pile that grows back, by its InstanceID
};
DESCRIBE(KTELeafBlower, targetPoint, castRadius, working, audioClip, airPart, leafPart, blowAwayLeafpile,
         regenerateLeafpile);
METHOD_AS(KTELeafBlower, ApplyInHand, [](KTELeafBlower& blower, bool isHeld) { blower.Switch(isHeld); });

}  // namespace
