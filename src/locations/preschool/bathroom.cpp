#include "behaviours/bathroom/toilet_brush.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/play_clip.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/script.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

namespace {

// A toilet seat. A person who sits there makes a noise now and then.
class KTCPreschoolSitOnToilet : public KTResponse {
    COMPONENT(KTCPreschoolSitOnToilet, KTResponse)
    List<Ref<AudioClip>> sounds;

    void OnBroughtObject(KTDraggableObject*) override { StartRoutine(MakeNoises()); }
    void OnRemovedObject(KTDraggableObject*) override { Silence(); }
    void WhenPaused() override { Silence(); }

  private:
    Routine MakeNoises() {
        co_await Seconds(1);
        for (float pause = Random::Range(1.5f, 4);; co_await Seconds(pause)) PlayAudio();
    }

    void PlayAudio() {
        if (!sounds.empty()) PlayClip(this, noise, RandomOf(sounds));
    }

    void Silence() {
        StopAllRoutines();
        noise.Stop();
    }

    OwnSound noise;
};
DESCRIBE(KTCPreschoolSitOnToilet, sounds);

// A toilet bowl to scrub. Its minY and maxY are heights in the world.
class KTCPreschoolToiletBrush : public ScrubbedBowl {
    COMPONENT(KTCPreschoolToiletBrush, ScrubbedBowl)

  private:
    float Bottom() const override { return 0; }
};
DESCRIBE(KTCPreschoolToiletBrush, loopSound, minY, maxY).NotSaved();

// A toilet that flushes when a person gets up. Only pieces of paper can be thrown into its bowl.
class KTCPreschoolFlushToiletOnRemove : public KTBehaviour {
    COMPONENT(KTCPreschoolFlushToiletOnRemove, KTBehaviour)
    Ref<AudioClip> flushSound;
    Ref<KTSocket> toiletSocket, toiletTrashSocket;

    void WhenLoaded() override {
        if (toiletSocket) Listen(toiletSocket->OnRemovedObject, &Self::HandleSocketRemove);
        if (toiletTrashSocket) toiletTrashSocket->draggableIgnoreInterogations.Add(this, &Self::IgnoreAll);
    }

  private:
    void HandleSocketRemove() { PlaySound(flushSound); }
    bool IgnoreAll(KTDraggableObject* thing) { return !thing || !IsPaper(thing); }
    static bool IsPaper(const Object* thing) {
        return NameContains(thing, "piece", Letters::AnyCase) || thing->GetName() == "Sheet";
    }
};
DESCRIBE(KTCPreschoolFlushToiletOnRemove, flushSound, toiletSocket, toiletTrashSocket);

// A toilet that flushes when a person gets up, but only while its room is shown.
class KTCDaycareRemoveFromToilet : public KTBehaviour {
    COMPONENT(KTCDaycareRemoveFromToilet, KTBehaviour)
    Ref<AudioClip> flushSound;
    Ref<KTSocket> toiletSocket;

    void WhenLoaded() override {
        if (toiletSocket) Listen(toiletSocket->OnRemovedObject, &Self::HandleSocketRemove);
    }

  private:
    void HandleSocketRemove() {
        if (IsRoomShown()) PlaySound(flushSound);
    }
};
DESCRIBE(KTCDaycareRemoveFromToilet, flushSound, toiletSocket);

// The handle of a sink, or another switch with one picture for on and one for off.
class KTCPreschoolTap : public SwitchedProp {
    COMPONENT(KTCPreschoolTap, SwitchedProp)
    Ref<Sprite> onSprite, offSprite;

    void Switch(bool on) override {
        Super::Switch(on);
        if (auto& picture = on ? onSprite : offSprite) Get<SpriteRenderer>()->SetSprite(picture);
    }
};
DESCRIBE(KTCPreschoolTap, onSprite, offSprite).NotSaved();

// The sound of a sink. A press starts it, and the next press stops it. While something lies in the sink, no press
// starts it, and a press stops it only if a KTCPreschoolTap on this object turns, too.
class KTCPreschoolSinkSound : public KTInteractive {
    COMPONENT(KTCPreschoolSinkSound, KTInteractive)
    Ref<AudioClip> sound;
    Ref<KTSocket> socket;

    void Start() override { water = LoopSound(sound); }
    void OnPointerDown(Vector2) override {
        bool isFree = socket && !socket->Count();
        if (!isFree && !Get<KTCPreschoolTap>()) return;
        StartStopSound();
        if (!isFree) water.Stop();
    }

    void StartStopSound() { water.PlayOrStop(isOpen = !isOpen); }
    void PlaySound() { water.PlayOrStop(isOpen = true); }
    void StopSound() { water.PlayOrStop(isOpen = false); }

  private:
    bool isOpen = false;
    OwnSound water;
};
DESCRIBE_WITH_UNUSED(KTCPreschoolSinkSound, sound, socket, UNUSED_FIELD(Ref<Component>, waterFiller)).NotSaved();
METHODS(KTCPreschoolSinkSound, StartStopSound, PlaySound, StopSound);

}  // namespace
