#include "behaviours/animation/animation_switch.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/draw/written.h"
#include "engine/math/random.h"
#include "shell/translation.h"

// Things in the terminal that are there to be looked at.
namespace {

// A globe: a map that moves behind a round window. A tap starts or stops it. It rests while its room isn't shown.
class KTCAirportGlobeMover : public RoomFollower<KTInteractive> {
    COMPONENT(KTCAirportGlobeMover, RoomFollower<KTInteractive>)
    Ref<GameObject> globe;  // the map
    Vector3 endPos;         // the map's place at the end of a turn
    float maxTurnTime = 1;  // seconds for a turn
    Vector3 spawnPos;       // where the next turn begins
    RoomInformations room;  // see RoomFollower

    void OnPointerDown(Vector2) override {
        toMove = !toMove;
        Follow(IsFollowedRoomShown());
    }

  private:
    Rooms NamedRooms() const override { return {room}; }
    void Follow(bool isShown) override {
        if (!globe) return;
        Tween::Stop(globe);
        if (toMove && isShown) Turn();
    }

    void Turn() {
        float width = std::abs(endPos.x - spawnPos.x);
        if (width == 0 || maxTurnTime <= 0) return;
        Tween::MoveTo(globe, endPos).Local().Speed(width / maxTurnTime).Ease(Ease::Linear).Then(this, &Self::TurnAgain);
    }

    void TurnAgain() {
        globe->transform->SetLocalPosition(spawnPos);
        Turn();
    }

    bool toMove = false;
};
DESCRIBE(KTCAirportGlobeMover, globe, endPos, maxTurnTime, spawnPos, room).NotSaved();

// A billboard that shows one of its posters. After a tap this poster slides out, and another one slides in.
class KTCAirportBillboardImageChange : public KTInteractive {
    COMPONENT(KTCAirportBillboardImageChange, KTInteractive)
    List<Ref<GameObject>> ads;

    void Start() override {
        std::erase(ads, nullptr);
        for (auto& poster : ads) Put(poster, kAbove);
        if (ads.empty()) return;
        index = Random::Index(int(ads.size()));
        Put(ads[index], 0);
    }

    void OnPointerDown(Vector2) override {
        if (ads.size() < 2 || lock) return;
        lock.Close(this);
        helpMyIndex = OtherIndex(index, int(ads.size()));
        Slide(index, kBelow).Then(this, &Self::ResetPos);
        Slide(helpMyIndex, 0);
    }

  private:
    static constexpr float kAbove = 2.76f, kBelow = -2.61f;  // heights; 0 is the middle of the frame
    static void Put(const Ref<GameObject>& poster, float y) { poster->transform->SetLocalPosition({0, y, 0}); }
    Tween Slide(int poster, float y) {
        return Tween::MoveTo(ads[poster], OnlyY(y), 1.5f).Local().Ease(Ease::InOutSine);
    }

    void ResetPos() {
        Put(ads[index], kAbove);
        index = helpMyIndex;
        lock.Open();
    }

    int index = 0, helpMyIndex = 0;  // the poster that is seen, and the next one
    TouchLock lock;
};
DESCRIBE(KTCAirportBillboardImageChange, ads).NotSaved();

// A text in the player's language.
class KTCAirportBillboardText : public KTBehaviour {
    COMPONENT(KTCAirportBillboardText, KTBehaviour)
    Ref<IText> text;
    std::string transKey;  // its key in the translations; without a translation the text doesn't change

    void Start() override {
        auto* translation = TranslationManager::GetDataFromKey(transKey);
        if (text && translation) text->SetText(*translation);
    }
};
DESCRIBE(KTCAirportBillboardText, text, transKey).NotSaved();

// A plush bear that waves.
class KTCAirportBear : public KTInteractive {
    COMPONENT(KTCAirportBear, KTInteractive)
    Ref<Transform> bearHand;
    float lowAngle = 0, highAngle = 0;  // degrees

    void OnPointerDown(Vector2) override {
        if (bearHand && !waving) waving = StartRoutine(WaveHand());
    }

    void BeforeSave() override {
        if (!waving) return;
        waving.Stop();
        Tween::Stop(bearHand);
        bearHand->SetEuler({0, 0, lowAngle});
    }

  private:
    Routine WaveHand() {
        LockFor(2.4f);
        for (float angle : {highAngle, lowAngle, highAngle, lowAngle}) {
            Tween::RotateTo(bearHand, angle, 0.8f).Ease(Ease::InOutSine);
            co_await Seconds(0.6f);
        }
    }

    RoutineHandle waving;
};
DESCRIBE(KTCAirportBear, bearHand, lowAngle, highAngle).NotSaved();

// Every tap plays the next state of an animation, with its sound. While the animation's room is hidden, it plays the
// first state.
class KTCAiportSequenceAnimations : public RoomFollower<KTInteractive> {
    COMPONENT(KTCAiportSequenceAnimations, RoomFollower<KTInteractive>)
    Ref<KTCMallAnim> anim;
    List<std::string> states;
    List<Ref<AudioClip>> stateSounds;
    int currentState = 0;

    void OnPointerDown(Vector2) override {
        if (states.empty()) return;
        currentState = Wrap(currentState + 1, states.size());
        if (currentState < int(stateSounds.size())) PlaySound(stateSounds[currentState]);
        if (anim) anim->Play(states[currentState]);
    }

  private:
    Rooms NamedRooms() const override { return anim ? Rooms{anim->room} : Rooms(); }
    void Follow(bool isShown) override {
        if (anim && anim->loop && !states.empty()) anim->Play(states.at(size_t(isShown ? currentState : 0)));
    }
};
DESCRIBE(KTCAiportSequenceAnimations, anim, states, stateSounds, currentState).NotSaved();

// An animation that stands still while the player is in none of its rooms.
class KTCAirportAnimationCulling : public KTBehaviour {
    COMPONENT(KTCAirportAnimationCulling, KTBehaviour)
    List<RoomInformations> allowedRooms;
    Ref<Animator> animator;

    void Start() override {
        if (!animator) return;
        auto camera = KTCameraManager::Instance();
        Listen(camera->onRoomChanged, &Self::HandleRoomChanged);
        if (camera->CurrentRoom()) HandleRoomChanged(camera->CurrentRoom());
    }

  private:
    void HandleRoomChanged(RoomInformations* room) {
        bool isAllowed =
            std::ranges::any_of(allowedRooms, [&](auto& allowed) { return allowed.RoomName == room->RoomName; });
        if (isAllowed == isRunning) return;
        if (!isAllowed) speed = animator->Speed();
        animator->SetSpeed(isAllowed ? speed : 0);
        isRunning = isAllowed;
    }

    bool isRunning = true;
    float speed = 1;  // of the animator while it runs
};
DESCRIBE(KTCAirportAnimationCulling, allowedRooms, animator).NotSaved();

}  // namespace
