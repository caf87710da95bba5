#include "behaviours/toolkit/copies.h"
#include "behaviours/toolkit/effect.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

namespace {

// A bowl over a burner. A vial that stands in it while the flame burns begins to bubble. After a while the vial has its
// own effect.
class KTCSchoolAlchemyMachine : public KTResponse {
    COMPONENT(KTCSchoolAlchemyMachine, KTResponse)
    struct VialAndReaction {
        RECORD(VialAndReaction)
        RGameObject vial;
        Effect part;      // without one there is a rainbow; "violet" in its name: the bowl cracks
        Color vialColor;  // of the bubbles; transparent: bubbles of all colours
        Ref<AudioClip> reactionSound;
    };
    List<VialAndReaction> vials;
    Ref<Animator> rainbowAnim;
    RComponent fire;  // the burner, which a tap lights
    Ref<Sprite> fireOn, fireOff;
    RGameObject inBowlReaction, inBowlReactionRainbow, brokenGlass;
    Ref<AudioClip> fireLoop, vialInSocket;

    void Start() override {
        burning = LoopSound(fireLoop);
        reacting = KeepSound(vialInSocket);
        HideBlobs();  // they may have been saved in the middle of a reaction
        FixGlass();
    }

    void WhenLoaded() override {
        if (auto burner = fire.GetTarget<KTClickableObject>()) Listen(burner->OnPointerDown, &Self::HandleFire);
        if (!IsBurning()) ShowFire(fireOff);
    }

    bool Refuses(KTDraggableObject* thing) override { return !ReactionOf(thing); }
    void OnReceivedObject(KTDraggableObject* vial) override {
        if (IsBurning()) StartRoutine(DoReaction(vial));
    }

    void OnRemovedObject(KTDraggableObject*) override { StopReaction(); }

  private:
    static constexpr float kReaction = 4, kBroken = 4;  // seconds

    const VialAndReaction* ReactionOf(const KTDraggableObject* thing) const {
        for (auto& reaction : vials)
            if (IsSameOrCopy(thing->gameObject, reaction.vial.Target())) return &reaction;
        return nullptr;
    }

    Effect Flame() const { return GetWithin<KTEInstantiateParticleSystem>(fire.target); }
    bool IsBurning() const { return Flame().IsPlaying(); }
    void ShowFire(const Ref<Sprite>& look) {
        if (fire.IsAssigned() && look) fire.target->Get<SpriteRenderer>()->SetSprite(look);
    }

    void HandleFire() {
        auto flame = Flame();
        if (!flame) return;
        bool on = !flame.IsPlaying();
        flame.PlayOrStop(on);
        ShowFire(on ? fireOn : fireOff);
        if (!on) {
            burning.Stop();
            StopReaction();
            return;
        }
        burning.Play();
        if (auto vial = Socket()->FirstPresent()) StartRoutine(DoReaction(vial));
    }

    Routine DoReaction(Ref<KTDraggableObject> vial) {
        reacting.Play();
        auto* entry = ReactionOf(vial);
        if (!entry) co_return;
        VialAndReaction reaction = *entry;
        bool isRainbow = reaction.vialColor.a <= 0;
        auto blob = (isRainbow ? inBowlReactionRainbow : inBowlReaction).Target();
        if (blob) {
            for (auto* picture : blob->AllWithin<SpriteRenderer>(Inactive::Include))
                if (!isRainbow) picture->SetColor(reaction.vialColor);
            blob->SetActive(true);
            Tween::ScaleTo(blob, {1.2f, 1.2f}, 0.4f).Ease(Ease::Linear).PingPong();
        }
        co_await Seconds(kReaction);
        HideBlobs();
        PlaySoundHere(reaction.reactionSound);
        reaction.part.Play();
        if (!reaction.part && rainbowAnim) rainbowAnim->Play("rainbowVial");
        if (!BreaksGlass(reaction)) co_return;
        SetShown(brokenGlass, true);
        After(kBroken, &Self::FixGlass);
    }

    // The sparks of the violet vial crack the bowl. Saved rooms know this reaction only by the name of its effect.
    static bool BreaksGlass(const VialAndReaction& reaction) {
        return reaction.part && NameContains(reaction.part, "violet");
    }

    void StopReaction() {
        StopAllRoutines();
        reacting.Stop();
        HideBlobs();
    }

    void HideBlobs() {
        for (auto blob : {inBowlReaction.Target(), inBowlReactionRainbow.Target()}) {
            if (!blob) continue;
            Tween::Stop(blob);
            blob->SetActive(false);
            blob->transform->SetLocalScale({1, 1, 1});
        }
    }

    void FixGlass() { SetShown(brokenGlass, false); }
    OwnSound burning, reacting;
};
DESCRIBE(KTCSchoolAlchemyMachine::VialAndReaction, vial, part, vialColor, reactionSound);
DESCRIBE(KTCSchoolAlchemyMachine, vials, rainbowAnim, fire, fireOn, fireOff, inBowlReaction, inBowlReactionRainbow,
         brokenGlass, fireLoop, vialInSocket);

}  // namespace
