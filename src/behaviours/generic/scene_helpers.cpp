/*
 * Small components for scenes, which share no state and don't call one another. Two of them ask
 * KTGameManager::IsLowEndDevice in Awake and then keep or create what suits the device. The others
 * scroll a view to an item, restore a rotation for saving, shake an object, hold objects back
 * until the game has started, or slow down bodies sideways. They stand in an unnamed namespace, so
 * no other source file can name these types.
 */
#include "core/game/game_manager.h"
#include "core/game/runtime_sprites.h"
#include "core/script.h"
#include "engine/ui/scroll_rect.h"

namespace {

// Scrolls the view beside it until an item stands in the middle of the viewport.
class ScrollRectEnsureVisible : public Component {
    COMPONENT(ScrollRectEnsureVisible, Component)
    Ref<RectTransform> Viewport;

    // The content has to move by the way from the target's middle to that of the viewport. The
    // normalized position counts the hidden part of the content from 0 to 1, and falls as the
    // content moves right or up, so way / hidden is taken off it. With 400 hidden, an item 100 to
    // the right of the middle gives a way of -100, and 0.5 becomes 0.75.
    void CenterOnItem(Ref<RectTransform> target, float time, Function<void()> then = {}) {
        auto view = Get<ScrollRect>();
        if (!target) return;
        Vector2 way = Middle(Viewport ? Viewport.get() : view->Viewport()) - Middle(target);
        Vector2 hidden = view->Content()->WorldRect().Size() - view->Viewport()->WorldRect().Size();
        Vector2 to = view->NormalizedPosition();
        bool isFree = view->Movement() == ScrollRect::MovementType::Unrestricted;
        // An axis that hides nothing keeps its place, which also avoids a division by zero. Unless
        // movement is unrestricted, the result is clamped, so an item near an edge comes only as
        // close to the middle as the content allows.
        auto step = [&](float place, float way, float hidden) {
            if (hidden <= 0) return place;
            return isFree ? place - way / hidden : Clamp01(place - way / hidden);
        };
        if (view->IsHorizontal()) to.x = step(to.x, way.x, hidden.x);
        if (view->IsVertical()) to.y = step(to.y, way.y, hidden.y);
        // Leftover scrolling speed, or an earlier tween of this component, would pull against the
        // new motion.
        view->StopMovement();
        Tween::Stop(this);
        if (time <= 0) return view->SetNormalizedPosition(to);
        auto show = [view](Vector3 place) { view->SetNormalizedPosition(place); };
        auto motion =
            Tween::Value(this, Vector3(view->NormalizedPosition()), Vector3(to), time, show).Ease(Ease::InSine);
        if (then) motion.Then(this, std::move(then));
    }
    void Show(std::string item) {
        CenterOnItem(As<RectTransform>(Get<ScrollRect>()->Content()->FindChild(item)), 0.6f);
    }

  private:
    static Vector2 Middle(const RectTransform* rect) {
        Rect world = rect->WorldRect();
        return {world.x + world.width / 2, world.y + world.height / 2};
    }
};
DESCRIBE(ScrollRectEnsureVisible, Viewport)
.NotSaved();
METHODS(ScrollRectEnsureVisible, Show);

// Of the two backgrounds of the start menu the device keeps the one that it can afford.
class KTCMainMenuChanger : public Component {
    COMPONENT(KTCMainMenuChanger, Component)
    Ref<Transform> paralax, noParalax;

    // The kept background is moved to its parent's origin and its renderers are enabled, also
    // those on inactive objects, so it may be set up out of the way and unseen.
    void Awake() override {
        bool isLow = KTGameManager::IsLowEndDevice();
        if (auto other = isLow ? paralax : noParalax) Destroy(other->gameObject);
        auto kept = isLow ? noParalax : paralax;
        if (!kept) return;
        kept->SetLocalPosition({});
        for (auto* picture : kept->gameObject->AllBelow<SpriteRenderer>(Inactive::Include)) picture->SetEnabled(true);
    }
};
DESCRIBE(KTCMainMenuChanger, paralax, noParalax)
.NotSaved();

// Is saved as it was turned at first. What hangs on a joint swings around the place in which that finds it.
class KTCVimble1ResetTransform : public KTBehaviour {
    COMPONENT(KTCVimble1ResetTransform, KTBehaviour)
    Vector3 rotation;

    void Start() override { rotation = transform->LocalEuler(); }
    // This turns the live object too: a swing under way jumps back to its first angle when a save
    // is made.
    void BeforeSave() override { transform->SetLocalEuler(rotation); }
};
DESCRIBE(KTCVimble1ResetTransform, rotation);

// Shakes when it is touched, or again and again.
class KTCItweekShake : public KTBehaviour {
    COMPONENT(KTCItweekShake, KTBehaviour)
    enum class ShakeType { rotation, position, scale };
    bool onClick = false;
    ShakeType shakeType{};
    Vector3 shakeAmount;
    float shakeTime = 0, waitBetweenShakes = 0;  // seconds

    // With onClick it needs a KTClickableObject on the same object, and without one it doesn't
    // shake.
    void Start() override {
        auto clickable = onClick ? Get<KTClickableObject>() : nullptr;
        if (clickable) Listen(clickable->OnPointerDown, &Self::Shake);
        if (!onClick) Every(0, waitBetweenShakes, &Self::Shake);
    }

  private:
    void Shake() {
        if (shakeType == ShakeType::rotation) Tween::ShakeRotation(this, shakeAmount, shakeTime);
        if (shakeType == ShakeType::position) Tween::ShakePosition(this, shakeAmount, shakeTime);
        if (shakeType == ShakeType::scale) Tween::ShakeScale(this, shakeAmount, shakeTime);
    }
};
DESCRIBE(KTCItweekShake, onClick, shakeType, shakeAmount, shakeTime, waitBetweenShakes)
.NotSaved();

class KTEDisableUntilGameStarts : public Component {
    COMPONENT(KTEDisableUntilGameStarts, Component)
    std::vector<Ref<GameObject>> targets;

    void Awake() override { SetTargets(false); }
    void Start() override { StartRoutine(WaitForGame()); }

  private:
    void SetTargets(bool on) {
        for (auto& target : targets)
            if (target) target->SetActive(on);
    }
    Routine WaitForGame() {
        while (!KTGameManager::GameStarted()) co_await NextFrame();
        // The targets come on one frame after the one in which the start of the game was noticed.
        co_await NextFrame();
        SetTargets(true);
    }
};
DESCRIBE(KTEDisableUntilGameStarts, targets)
.NotSaved();

// Brings the version of a template that the device can afford.
class SaveNoSavePrefabLoader : public Component {
    COMPONENT(SaveNoSavePrefabLoader, Component)
    Ref<GameObject> _lowEndPrefab, _highEndPrefab;

    // The copy hangs below this object. Where the version for this device isn't set, nothing is
    // created.
    void Awake() override {
        if (auto prefab = KTGameManager::IsLowEndDevice() ? _lowEndPrefab : _highEndPrefab)
            Instantiate(prefab, transform);
    }
};
DESCRIBE(SaveNoSavePrefabLoader, _lowEndPrefab, _highEndPrefab)
.NotSaved();

// Whatever is in there soon moves up and down only.
class KTLimitsEffector : public Component, public IContacts {
    COMPONENT(KTLimitsEffector, Component)
    void OnTriggerStay2D(Collider2D* other) override {
        // The factor applies anew with each call, so sideways speed soon dies away: 5 becomes 2,
        // then 0.8, then 0.32.
        if (auto body = other->Body()) body->SetVelocity({body->Velocity().x * 0.4f, body->Velocity().y});
    }
};
DESCRIBE(KTLimitsEffector)
.NotSaved();

ENUM(KTCItweekShake::ShakeType, rotation, position, scale)

}  // namespace
