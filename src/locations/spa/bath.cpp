#include "behaviours/animation/run_animation.h"
#include "behaviours/bathroom/shower_tap.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/signs.h"
#include "core/objects/placement.h"

// The jacuzzi and the shower of the spa.
namespace {

// A jacuzzi. A tap makes the water bubble, and the next tap stops it.
class KTCSpaJacuzzi : public KTInteractive {
    COMPONENT(KTCSpaJacuzzi, KTInteractive)
    Effect part;
    RGameObject buttonOnOn, buttonOnOff, buttonOffOn, buttonOffOff;  // each button, lit and unlit
    Ref<AudioClip> loop;
    RComponent animLoopOff, animLoopOn, animGoingOn;  // the water at rest, bubbling, and in between
    bool isOn = false;

    void Start() override {
        running = {.seen = {}, .hidden = {}, .sound = LoopSound(loop), .effect = part};
        if (auto change = Water(animGoingOn)) {
            Listen(change->onEndAnimReached, &Self::ShowWater);
            Listen(change->onStartAnimReached, &Self::ShowWater);
        }
        ShowButtons();
        ShowWater();
    }

    void OnPointerDown(Vector2) override {
        isOn = !isOn;
        ShowButtons();
        auto change = Water(animGoingOn);
        if (!change) {
            ShowWater();
            return;
        }
        SetRunning(animLoopOn, false);
        SetRunning(animLoopOff, false);
        PutAtStartOrEnd(change, !isOn);
        SetRunning(animGoingOn, true);
    }

  private:
    static Ref<KTEObjectAnimation> Water(const RComponent& look) { return look.GetTarget<KTEObjectAnimation>(); }
    static void SetRunning(const RComponent& look, bool on) {
        auto water = Water(look);
        if (!water) return;
        water->SetActive(on);
        RunAnimation(water, on);
    }

    void ShowButtons() {
        running.Switch(isOn);
        ShowOnOrOff(isOn, buttonOnOn, buttonOnOff);
        ShowOnOrOff(!isOn, buttonOffOn, buttonOffOff);
    }

    void ShowWater() {
        SetRunning(animGoingOn, false);
        SetRunning(animLoopOn, isOn);
        SetRunning(animLoopOff, !isOn);
    }

    Signs running;
};
DESCRIBE(KTCSpaJacuzzi, part, buttonOnOn, buttonOnOff, buttonOffOn, buttonOffOff, loop, animLoopOff, animLoopOn,
         animGoingOn, isOn);

// The place above the tub. A bottle of bath colour that is held here is poured out, and colours the bubbles.
class KTCSpaJacuzziColor : public KTResponse {
    COMPONENT(KTCSpaJacuzziColor, KTResponse)
    Ref<AudioClip> pouringSound;
    List<RGameObject> bubbles;
    Effect part;
    Vector2 leftTableLimits, rightTableLimits;  // where trays can stand: from .x to .y, in the tub's local x

    void Start() override { sound = LoopSound(pouringSound); }
    void WhenLoaded() override {
        for (auto& bubble : bubbles) {  // a save keeps the colour that was poured
            auto picture = GetFrom<SpriteRenderer>(bubble.Target());
            auto isThis = [&](auto& color) { return picture && color.second == Color32(picture->GetColor()); };
            if (std::ranges::any_of(kColors, isThis)) part.SetColor(picture->GetColor());
        }
    }

    void BeforeSave() override { StopPouring(); }
    void OnDraggableEnterOverMe(KTDraggableObject* bottle, Vector2) override {
        if (!pouring && !onCd) pouring = StartRoutine(PourBottle(bottle));
    }

  private:
    // A word in the bottle's name tells its colour.
    static inline const std::pair<const char*, Color32> kColors[] = {{"blue", {85, 119, 255, 255}},
                                                                     {"green", {0, 187, 17, 255}},
                                                                     {"yellow", {227, 189, 0, 255}},
                                                                     {"red", {252, 3, 51, 255}}};
    Routine PourBottle(Ref<KTDraggableObject> bottle) {
        drag = bottle;
        sound.Play();
        bottle->lockPosition = true;
        bottle->SetWorldPosition(BesideTrays({bottle->WorldPosition().x, WorldPosition().y}));
        auto stream = bottle->Within<KTEObjectAnimation>();
        PutAtStart(stream);  // otherwise its second run would go backwards, and end at once
        if (stream) stream->PlayTheAnimation();
        co_await Until([bottle, stream] { return !bottle || !bottle->IsMoving() || !stream || !stream->isPlaying; });
        bool isEmpty = bottle && bottle->IsMoving();
        StopPouring();
        onCd = true;
        After(isEmpty ? 3.f : 2.f, &Self::CancelCooldown);
        if (!isEmpty) co_return;
        for (auto& [name, color] : kColors) {
            if (!NameContains(bottle, name, Letters::AnyCase)) continue;
            ChangeColor(color);
            break;
        }
        part.Play();  // for a moment, also in still water
    }

    void StopPouring() {
        sound.Stop();
        Ref<KTDraggableObject> bottle = drag;
        drag = nullptr;
        if (!bottle) return;
        bottle->lockPosition = false;
        RunOrReset(bottle->Within<KTEObjectAnimation>(), false);
    }

    // The nearest place above the water that isn't above a tray at one of the ends.
    Vector2 BesideTrays(Vector2 position) {
        Bounds region = Socket()->Collider()->GetBounds();
        auto tub = transform->Parent();
        float x = tub->InverseTransformPoint({Clamp(position.x, region.Min().x, region.Max().x), position.y}).x;
        if (x > leftTableLimits.x && x < leftTableLimits.y) x = leftTableLimits.y;
        if (x > rightTableLimits.x && x < rightTableLimits.y) x = rightTableLimits.x;
        return {tub->TransformPoint({x, 0}).x, position.y};
    }

    void ChangeColor(Color color) {
        part.SetColor(color);
        for (auto& bubble : bubbles)
            if (auto picture = GetFrom<SpriteRenderer>(bubble.Target())) picture->SetColor(color);
    }

    void CancelCooldown() {
        onCd = false;
        auto tub = transform->Parent()->gameObject->Within<KTCSpaJacuzzi>();
        if (tub && !tub->isOn) part.Stop();
    }

    Ref<KTDraggableObject> drag;  // the bottle
    RoutineHandle pouring;
    OwnSound sound;
    bool onCd = false;
};
DESCRIBE(KTCSpaJacuzziColor, pouringSound, bubbles, part, leftTableLimits, rightTableLimits);
METHODS(KTCSpaJacuzziColor, ChangeColor);

// A place for a tray across the tub. While a finger carries a tray, a pale picture of a tray marks the free place.
// Things can be put on a tray that stands here.
class KTCSpaJacuzziTable : public KTResponse {
    COMPONENT(KTCSpaJacuzziTable, KTResponse)
    RComponent table1, table2;
    Ref<SpriteRenderer> tableInSocket;  // the pale picture, which also has the surfaces of the tray

    void WhenLoaded() override {
        for (auto* table : {&table1, &table2}) {
            auto tray = table->GetTarget<KTDraggableObject>();
            if (!tray) continue;
            Listen(tray->OnPointerDown, &Self::Table_OnPointerDown);
            Listen(tray->OnPointerUp, &Self::Table_OnPointerUp);
        }
        Table_OnPointerUp();
        Listen(Socket()->OnGrownBack, &Self::UpdateSurfaces);
        UpdateSurfaces();
    }

    void OnReceivedObject(KTDraggableObject*) override { UpdateSurfaces(); }
    void OnRemovedObject(KTDraggableObject*) override { UpdateSurfaces(); }

  private:
    void Table_OnPointerDown() { SetGhostVisible(!Socket()->Count()); }
    void Table_OnPointerUp() { SetGhostVisible(false); }
    void SetGhostVisible(bool on) {
        if (tableInSocket) tableInSocket->SetEnabled(on);
    }

    void UpdateSurfaces() {
        if (!tableInSocket) return;
        bool isSolid(Socket()->FirstPresent());
        for (auto* surface : tableInSocket->gameObject->AllOwn<KTPlacementCollider>()) {
            if (isSolid)
                surface->EnableCollider();
            else
                surface->DisableCollider();
        }
        for (auto* edge : tableInSocket->gameObject->AllOwn<EdgeCollider2D>())
            if (!edge->Get<KTPlacementCollider>()) edge->SetEnabled(isSolid);
    }
};
DESCRIBE(KTCSpaJacuzziTable, table1, table2, tableInSocket);

// The shower of the spa.
class KTCSpaShower : public ShowerTap {
    COMPONENT(KTCSpaShower, ShowerTap)
};
DESCRIBE(KTCSpaShower, isOn, particle, rotateThis);
METHODS(KTCSpaShower, CallChangeState);

}  // namespace
