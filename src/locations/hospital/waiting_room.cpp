#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/script.h"
#include "engine/scene/content.h"

// Small things in the waiting room.
namespace {

// A clock. After a tap it ticks and blinks for a while. Another tap stops it.
class KTCHospitalClock : public KTInteractive {
    COMPONENT(KTCHospitalClock, KTInteractive)
    Ref<GameObject> p1;  // the part that blinks
    Ref<AudioClip> sound;
    bool isOn = false;

    void Start() override {
        ticking.signs.sound = LoopSound(sound);
        HandleDone();
    }

    void OnPointerDown(Vector2) override {
        if (isOn) {
            ticking.Finish();
            return;
        }
        isOn = true;
        ticking.Begin(this, kBlinks * kBlink, &Self::HandleDone);
        StartRoutine(YRunClock());
    }

  private:
    static constexpr int kBlinks = 15;
    static constexpr float kBlink = 0.35f;  // seconds

    Routine YRunClock() {
        for (int blink = 0; blink < kBlinks; ++blink) {
            SetShown(p1, blink % 2 == 0);
            co_await Seconds(kBlink);
        }
    }

    void HandleDone() {
        isOn = false;
        StopAllRoutines();
        SetShown(p1, false);
    }

    TimedWork ticking;
};
DESCRIBE(KTCHospitalClock, p1, sound, isOn).NotSaved();

// A vase for one kind of flower. A flower's kind is the field ints of its KTEDataHolder.
class KTCHospitalFlower : public KTResponse {
    COMPONENT(KTCHospitalFlower, KTResponse)
    RGameObject full, empty;  // its pictures
    int id = 0;               // the kind of flower

    bool Refuses(KTDraggableObject* flower) override {
        auto kind = flower->Get<KTEDataHolder>();
        return !kind || kind->ints != id;
    }

    void WhenLoaded() override {
        if (Socket()) ShowVase();
    }

    void OnReceivedObject(KTDraggableObject*) override { ShowVase(); }
    void OnRemovedObject(KTDraggableObject*) override { ShowVase(); }

  private:
    void ShowVase() {
        bool isFull = Socket()->Count() > 0;
        SetShown(full, isFull);
        SetShown(empty, !isFull);
    }
};
DESCRIBE(KTCHospitalFlower, full, empty, id);

// A television with one film, about an ambulance. It switches itself off at the end. After a restart it is off.
class KTCHospitalTVAmbulanceVideo : public SwitchedProp {
    COMPONENT(KTCHospitalTVAmbulanceVideo, SwitchedProp)
    Ref<AudioClip> ambulanceSound, tvOn, tvOff, tvStatic;
    Ref<GameObject> film;
    bool repeatsSound = false;  // ambulanceSound is shorter than the film

    void Start() override {
        whileOn.seen = film ? film : CopySharedFilm();
        voice = repeatsSound ? LoopSound(ambulanceSound) : KeepSound(ambulanceSound);
        Super::Start();
    }

    void BeforeSave() override {
        if (isOn) Switch(false);
    }

    void Switch(bool on) override {
        bool wasOn = isOn;
        Super::Switch(on);
        StopAllRoutines();
        voice.Stop();
        if (on) StartRoutine(PlaySounds());
        if (wasOn && !on) PlaySoundHere(tvOff);
    }

  private:
    // The film of a television without one of its own. Null when the town has no such template.
    Ref<GameObject> CopySharedFilm() const {
        auto* original = Content::Template("HospitalAmbulance/video");
        auto* copy = original ? Instantiate(original, transform) : nullptr;
        if (copy) copy->hideFlags = GameObject::DontSave;
        return copy;
    }

    Routine PlaySounds() {
        PlaySoundHere(tvOn);
        co_await Seconds(0.6f);
        const std::pair<Ref<AudioClip>, float> parts[] = {{tvStatic, 0.5f}, {ambulanceSound, 10.f}, {tvStatic, 0.5f}};
        for (auto& [clip, seconds] : parts) {
            voice.SetClip(clip);
            voice.Play();
            co_await Seconds(seconds);
        }
        Switch(false);
    }

    OwnSound voice;
};
DESCRIBE(KTCHospitalTVAmbulanceVideo, ambulanceSound, tvOn, tvOff, tvStatic, film, repeatsSound)
    .ContentOnly({"repeatsSound"});

}  // namespace
