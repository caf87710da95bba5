#include "behaviours/characters/character.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// Stages that hang under the ceiling until their lever lets them down.
namespace {

constexpr float kShow = 10;  // seconds that a stage with a show takes to come down

// A row of lights. A tap turns each of them into another direction.
class KTCDanceSchoolRotateLights : public KTInteractive {
    COMPONENT(KTCDanceSchoolRotateLights, KTInteractive)
    List<Ref<GameObject>> lights;  // the first child of each is its glow

    void OnPointerDown(Vector2) override {
        LockFor(1);
        for (auto& light : lights)
            if (light) Tween::RotateTo(light, Random::Range(-30, 30), 1).Ease(Ease::Linear).Local();
    }

    void StopAnimation() {
        for (auto& light : lights) {
            if (!light) continue;
            for (auto* part : light->AllWithin<Transform>(Inactive::Include)) Tween::Stop(part);
        }
    }
};
DESCRIBE(KTCDanceSchoolRotateLights, lights).NotSaved();
METHODS(KTCDanceSchoolRotateLights, StopAnimation);

// The base of the shows that run while a stage comes down. A show is a component of the lever's object.
class KTCDanceSchoolMoveStageAd : public KTBehaviour {
    COMPONENT(KTCDanceSchoolMoveStageAd, KTBehaviour)
    List<RGameObject> particles;
    float maskY = 0;  // y to which the dark layer, rmask, glides
    RGameObject rmask;

    void Start() override { EndShow(); }  // the dark layer was saved as it was
    virtual void ShowPlatform() {
        StartParticles();
        auto dusk = rmask.Target();
        if (!dusk) return;
        Tween::FadeTo(dusk, 0.7f, 1).Ease(Ease::Linear);
        Tween::MoveTo(dusk, OnlyY(maskY), kShow).Ease(Ease::Linear).Local();
    }

    virtual void HidePlatform() { EndShow(); }
    void StartParticles() { SetSprinkling(true); }
    void StopParticles() { SetSprinkling(false); }

  protected:
    KTCDanceSchoolMoveStageAd() = default;

  private:
    void EndShow() {
        StopParticles();
        if (rmask.IsAssigned()) Tween::FadeTo(rmask.Target(), 0, 1).Ease(Ease::Linear);
    }

    void SetSprinkling(bool on) const {
        for (auto& effect : particles) {
            if (!effect.IsAssigned()) continue;
            for (auto* system : effect.Target()->AllWithin<ParticleSystem>()) PlayOrStop(system, on);
        }
    }
};
DESCRIBE(KTCDanceSchoolMoveStageAd).NotSaved();
METHODS(KTCDanceSchoolMoveStageAd, ShowPlatform, HidePlatform, StartParticles, StopParticles);

// The lever of a stage. A pull lets the stage down to its place, and the next pull lifts it again. People get off
// before the stage goes up.
class KTCDanceSchoolMoveStage : public KTInteractive {
    COMPONENT(KTCDanceSchoolMoveStage, KTInteractive)
    RGameObject stage, leverOn, leverOff;
    Ref<KTSocket> charSocket;
    Ref<GameObject> cdSocket;  // the record player's place; it moves with the stage
    float yValue = 6.7f;       // height of the lifted stage
    Ref<AudioClip> onSound, offSound;
    bool isOn = false;

    void Start() override {
        coming = KeepSound(onSound);
        going = KeepSound(offSound);
    }

    void WhenLoaded() override {
        if (moving) return;  // after a pause it moves on
        SettleStage();
        if (!isOn) EmptySeat();
    }

    void OnPointerDown(Vector2) override {
        isOn = !isOn;
        ShowLever();
        (isOn ? coming : going).Play();
        auto show = Get<KTCDanceSchoolMoveStageAd>();
        if (show) show->HidePlatform();
        if (!isOn || show) ClearStage();
        lock.Close(this);
        lock.Close(charSocket);
        SetBoardsSolid(false);
        bool isShow = isOn && show;
        if (isShow) show->ShowPlatform();
        moving = MoveStage(isShow).Then(this, &Self::HandleArrived);
    }

  private:
    static constexpr float kHiddenHeight = 8;  // a stage with a show begins to come down from here,
    static constexpr float kSeenHeight = 6;    // unless it hangs lower than this, in the player's view

    Tween MoveStage(bool isShow) const {  // with a show, the stage comes down slowly
        Tween move;
        for (auto part : {cdSocket, stage.Target()}) {
            if (!part) continue;
            bool isSlow = isShow && part == stage.Target();
            if (isSlow && yValue > kSeenHeight) PutAt(part, kHiddenHeight);
            move = Tween::MoveTo(part, OnlyY(Height()), isSlow ? kShow : 1).Ease(Ease::Linear).Local();
        }
        return move;
    }

    float Height() const { return isOn ? 0 : yValue; }
    static void PutAt(GameObject* part, float height) {
        if (!part) return;
        Tween::Stop(part);
        part->transform->SetLocalPosition({0, height, 0});
    }

    void ShowLever() {
        leverOn.Target()->SetActive(isOn);
        leverOff.Target()->SetActive(!isOn);
    }

    void HandleArrived() {
        SettleStage();
        if (auto show = Get<KTCDanceSchoolMoveStageAd>()) show->HidePlatform();
    }

    void SettleStage() {
        ShowLever();
        for (auto part : {stage.Target(), cdSocket}) PutAt(part, Height());
        OpenFor(lock, this);
        if (isOn)
            MakeTouchable(charSocket);
        else
            lock.Close(charSocket);
        SetBoardsSolid(isOn);
    }

    void SetBoardsSolid(bool solid) const {  // else a person who is let go there stands on the seat
        for (auto* board : charSocket->gameObject->AllOwn<KTPlacementCollider>()) SetSolid(board, solid);
    }

    void ClearStage() {
        EmptySeat();
        if (auto deck = GetWithin<KTSocket>(cdSocket)) deck->DiscardAll();
    }

    void EmptySeat() {
        auto people = charSocket->DraggablesList();
        charSocket->DiscardAll();
        for (auto& passenger : people)
            if (auto person = passenger->Get<KTECharacterController>()) person->ChangeToStanding();
    }

    Tween moving;
    OwnSound coming, going;
    TouchLock lock;
};
DESCRIBE(KTCDanceSchoolMoveStage, stage, leverOn, leverOff, charSocket, cdSocket, yValue, onSound, offSound, isOn);

// The show of the disc jockey's stage. Rows of lights sweep over the hall and the dancers. Every second light glows.
class KTCDanceSchoolMoveStageAdDJ : public KTCDanceSchoolMoveStageAd {
    COMPONENT(KTCDanceSchoolMoveStageAdDJ, KTCDanceSchoolMoveStageAd)
    List<RGameObject> lights;  // the rows, each with a KTCDanceSchoolRotateLights, and maybe a SortingGroup

    void ShowPlatform() override {
        Super::ShowPlatform();
        StartLight();
    }

    void HidePlatform() override {
        Super::HidePlatform();
        StopLights();
    }

    void StartLight() {
        BringRows(SpriteLayer::S_DRAGGABLE);
        EachLight([](GameObject* light, int) {
            light->transform->SetLocalEuler({0, 0, -30});
            Tween::RotateTo(light, 20, kShow).Ease(Ease::Linear).Local();
        });
        isEven = false;
        Every(0, 1, &Self::BlinkLights);
    }

    void StopLights() {
        BringRows(SpriteLayer::S_INTERACTIVE);
        CancelAllAfter();
        EachLight([](GameObject* light, int) {
            Tween::Stop(light);
            SetGlowing(light, true);
        });
    }

  private:
    void BringRows(SpriteLayer layer) const {
        for (auto& row : lights) {
            if (auto group = GetFrom<SortingGroup>(row.Target()))
                group->SetSortingLayer(NameOf(layer));
            else if (auto lamps = GetFrom<KTCDanceSchoolRotateLights>(row.Target()))
                BringGlows(*lamps, layer);
        }
    }

    static void BringGlows(const KTCDanceSchoolRotateLights& row, SpriteLayer layer) {
        int order = (layer == SpriteLayer::S_DRAGGABLE ? 19000 : 1996) + int(row.lights.size());
        for (auto& light : row.lights) {  // the first one is in front
            if (auto glow = light ? light->transform->Child(0)->Get<SpriteRenderer>() : nullptr) {
                glow->SetSortingLayer(NameOf(layer));
                glow->SetSortingOrder(order);
            }
            --order;
        }
    }

    template <class F>
    void EachLight(F&& visit) const {
        for (auto& row : lights)
            if (auto lamps = GetFrom<KTCDanceSchoolRotateLights>(row.Target()))
                for (int i = 0; i < int(lamps->lights.size()); ++i)
                    if (auto* light = lamps->lights[i].get()) visit(light, i);  // a damaged room may lack some
    }

    static void SetGlowing(const GameObject* light, bool on) { light->transform->Child(0)->gameObject->SetActive(on); }
    void BlinkLights() {
        isEven = !isEven;
        EachLight([this](GameObject* light, int i) { SetGlowing(light, (i % 2 == 0) == isEven); });
    }

    bool isEven = false;
};
DESCRIBE_WITH_UNUSED(KTCDanceSchoolMoveStageAdDJ, UNUSED_FIELD(Ref<KTCDanceSchoolMoveStage>, stageLever), lights,
                     particles, UNUSED_FIELD(bool, isOn), maskY, rmask);
METHODS(KTCDanceSchoolMoveStageAdDJ, StartLight, StopLights);

// The show of the harp's stage. Stars fall, and the hall gets darker.
class KTCDanceSchoolMoveStageAdHarp : public KTCDanceSchoolMoveStageAd {
    COMPONENT(KTCDanceSchoolMoveStageAdHarp, KTCDanceSchoolMoveStageAd)
};
DESCRIBE_WITH_UNUSED(KTCDanceSchoolMoveStageAdHarp, particles, UNUSED_FIELD(bool, isOn), maskY, rmask);

}  // namespace
