#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

// Small things to tap.
namespace {

// A gong or the like. A tap plays the state "ring" of its animator.
class KTCAlarm : public KTInteractive {
    COMPONENT(KTCAlarm, KTInteractive)
    void OnPointerUp(Object*, Vector2) override { Get<Animator>()->Play("ring"); }
};
DESCRIBE(KTCAlarm);

// The bell on the reception desk. A tap plays the state "bell" of its animator.
class KTCBell : public KTInteractive {
    COMPONENT(KTCBell, KTInteractive)
    void OnPointerUp(Object*, Vector2) override { Get<Animator>()->Play("bell"); }
};
DESCRIBE_WITH_KEPT(KTCBell, KEPT(Ref<AudioClip>, bellSound));

// A button that shows another object while a finger is on the button.
class KTCShowObjectOnClick : public KTInteractive {
    COMPONENT(KTCShowObjectOnClick, KTInteractive)
    Ref<Transform> showObj;
    void OnPointerDown(Object*, Vector2) override { showObj->gameObject->SetActive(true); }
    void OnPointerUp(Object*, Vector2) override { showObj->gameObject->SetActive(false); }
    void BeforeSave() override { showObj->gameObject->SetActive(false); }
};
DESCRIBE(KTCShowObjectOnClick, showObj);

// A key of a piano. Notes fly out while it is down.
class KTCPianoKey : public KTInteractive {
    COMPONENT(KTCPianoKey, KTInteractive)
    Effect ps;
    Ref<Transform> highlight;
    Ref<AudioClip> sound;

    void OnPointerDown(Object*, Vector2) override {
        PlaySoundHere(sound);
        Press(true);
    }

    void OnPointerUp(Object*, Vector2) override { Press(false); }
    void BeforeSave() override { Press(false); }

  private:
    void Press(bool on) {
        ps.PlayOrStop(on);
        highlight->gameObject->SetActive(on);
    }
};
DESCRIBE_WITH_KEPT(KTCPianoKey, ps, highlight, sound, KEPT(Ref<ParticleSystem>, particle));

// A picture that a tap changes.
class KTCMovePictures : public TapCycle {
    COMPONENT(KTCMovePictures, TapCycle)
    int state = 0;
    std::vector<Ref<GameObject>> states;

  protected:
    int& Current() override { return state; }
    int Count() const override { return int(states.size()); }
    void Show(int number) override { ShowOnly(states, number); }
};
DESCRIBE(KTCMovePictures, state, states);

// A place on the wall for several pictures. At each start a random one hangs there.
class KTCHotelImage : public KTBehaviour {
    COMPONENT(KTCHotelImage, KTBehaviour)
    std::vector<Ref<SpriteRenderer>> images;

    void Start() override {
        int chosen = Random::Below(int(images.size()));
        for (auto& image : images) image->SetEnabled(chosen-- == 0);
    }
};
DESCRIBE(KTCHotelImage, images);

}  // namespace
