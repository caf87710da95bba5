#include "behaviours/animation/run_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/wearables/head_items.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"

namespace {

// A Tesla coil. As long as a finger stays on it, the hair of everybody in the room stands on end.
class KTCSchoolTesla : public KTInteractive {
    COMPONENT(KTCSchoolTesla, KTInteractive)
    RGameObject roomParent;       // where to look for people
    List<Ref<GameObject>> hairs;  // the standing hair, one for each head
    Ref<AudioClip> loop;
    Ref<Transform> hairsParent;  // the parent of unused hairs

    void Start() override { crackling = LoopSound(loop); }
    void OnPointerHold(Vector2) override {
        if (isOn) return;
        isOn = true;
        crackling.Play();
        PlayState("teslaHighVoltage");
        std::erase(hairs, nullptr);  // somebody may have gone away with one
        auto hair = hairs.begin();
        for (auto* person : roomParent.Target()->AllWithin<KTECharacterController>()) {
            if (hair == hairs.end()) break;
            if (!ShowsHair(person)) continue;
            PutHairOn(**hair, person->visualData);
            ++hair;
        }
    }

    void OnPointerUp(Vector2) override { Reset(); }
    void OnRoomShownOrHidden(bool) override { Reset(); }
    void BeforeSave() override { Reset(); }

  private:
    void PlayState(const char* state) {
        if (auto coil = Get<Animator>()) coil->Play(state);
    }

    static bool ShowsHair(const KTECharacterController* person) {
        auto& look = person->visualData;
        auto& hat = person->socketData.hat;
        auto mask = GetWithin<KTEMask>(person->socketData.mask);
        bool isCovered = (mask && !mask->keepHairAndWig) || (hat && hat->NumOfChilds());
        return look.hairRenderer && look.headRenderer && !isCovered;
    }

    static void PutHairOn(GameObject& hair, const KTECharacterController::CharacterVisualData& look) {
        auto picture = hair.Get<SpriteRenderer>();
        picture->SetColor(look.hairRenderer->GetColor());
        picture->SetSortingOrder(look.hairRenderer->SortingOrder() + 1);
        hair.transform->SetParent(look.headRenderer->transform);
        hair.transform->SetPosition(look.hairRenderer->transform->Position());
        hair.SetActive(true);
    }

    void Reset() {
        crackling.Stop();
        PlayState("Default");
        for (int spark = 0; spark < std::min(2, NumOfChilds()); ++spark)
            transform->Child(spark)->gameObject->SetActive(false);
        isOn = false;
        for (auto& hair : hairs) {
            if (!hair) continue;
            hair->SetActive(false);
            hair->transform->SetParent(hairsParent);
        }
    }

    bool isOn = false;
    OwnSound crackling;
};
DESCRIBE(KTCSchoolTesla, roomParent, hairs, loop, hairsParent).NotSaved();

// A model of the solar system. While it is on, the planets go round the sun.
class KTCSchoolSolarSystem : public SwitchedProp {
    COMPONENT(KTCSchoolSolarSystem, SwitchedProp)
    Ref<AudioClip> loopSound;
    List<Ref<Transform>> planets;  // the middle of each planet's way; the planet is its child

    void Start() override {
        std::erase(planets, nullptr);
        whileOn.sound = LoopSound(loopSound);
        Super::Start();
    }

    void WhenLoaded() override { TurnPlanets(0); }
    void Update() override {
        if (isOn) TurnPlanets(kSpeed * Time::Delta());
    }

  private:
    static constexpr float kSpeed = 35;  // degrees a second

    void TurnPlanets(float degrees) {
        for (auto& orbit : planets) {
            orbit->SetLocalRotation(orbit->LocalRotation() * Quaternion::About({0, 1, 0}, degrees));
            auto* planet = orbit->Child(0);
            planet->SetRotation({});  // it always faces the player
        }
    }
};
DESCRIBE(KTCSchoolSolarSystem, loopSound, planets).NotSaved();

// A skeleton. A tap plays one of its animations.
class KTCSchoolSkeletonAnim : public KTInteractive {
    COMPONENT(KTCSchoolSkeletonAnim, KTInteractive)
    List<Ref<KTEObjectAnimation>> animations;
    List<Ref<AudioClip>> sounds;

    void WhenLoaded() override {  // not in Start: a dance that was saved must have started, or the next one fails
        if (lock) return;         // after a pause it goes on
        std::erase(animations, nullptr);
        for (auto& animation : animations) {
            Listen(animation->onStartAnimReached, &Self::HandleEnd);
            Listen(animation->onEndAnimReached, &Self::HandleEnd);
            animation->SetActive(false);
        }
        if (auto picture = Within<SpriteRenderer>()) picture->SetEnabled(true);
    }

    void OnPointerDown(Vector2) override {
        if (!animations.empty()) PlayAnyAnimation();
        PlaySoundHere(RandomOf(sounds));
    }

  private:
    void PlayAnyAnimation() {
        lock.Close(this);
        chosenAnimation = size_t(Random::Index(int(animations.size())));
        hiddenPicture = Within<SpriteRenderer>();
        if (hiddenPicture) hiddenPicture->SetEnabled(false);
        animations[chosenAnimation]->SetActive(true);
        animations[chosenAnimation]->PlayTheAnimation();
    }

    void HandleEnd() { After(0, &Self::EndAnimation); }  // later, because the animation is still calling its listeners
    void EndAnimation() {
        if (hiddenPicture) hiddenPicture->SetEnabled(true);
        RunOrReset(animations[chosenAnimation], false);
        animations[chosenAnimation]->SetActive(false);
        After(0.5f, &Self::ReEnableBoxCol);
    }

    void ReEnableBoxCol() { lock.Open(); }

    size_t chosenAnimation = 0;         // index in animations
    Ref<SpriteRenderer> hiddenPicture;  // during the animation
    TouchLock lock;
};
DESCRIBE(KTCSchoolSkeletonAnim, animations, sounds).NotSaved();

}  // namespace
