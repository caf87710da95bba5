#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"

// Painted hands, and other things that sound when they are tapped.
namespace {

// A painted hand. Every tap gives it the next colour.
class KTCDaycareHandColor : public TapCycle {
    COMPONENT(KTCDaycareHandColor, TapCycle)
    List<Color> list{{1, 0, 1, 1}};

    void Start() override { current = IndexOf(list, Get<SpriteRenderer>()->GetColor(), -1); }

  private:
    int& Current() override { return current; }
    int Count() const override { return int(list.size()); }
    void Show(int number) override { Get<SpriteRenderer>()->SetColor(list.at(number)); }
    int current = -1;  // -1: a colour that isn't in the list
};
DESCRIBE(KTCDaycareHandColor, list).NotSaved();

// The base of props that only make a sound. Every tap plays it from the start.
class SoundsOnTap : public KTInteractive {
    COMPONENT(SoundsOnTap, KTInteractive)
    Ref<AudioClip> sound;

    void Start() override { playing = KeepSound(sound); }
    void OnPointerDown(Vector2) override { playing.Play(); }

  protected:
    SoundsOnTap() = default;

  private:
    OwnSound playing;
};
DESCRIBE(SoundsOnTap);

// A pane of glass.
class KTCDaycareGlassSound : public SoundsOnTap {
    COMPONENT(KTCDaycareGlassSound, SoundsOnTap)
    Ref<AudioClip> glassSound;

    void Start() override {
        sound = glassSound;
        Super::Start();
    }
};
DESCRIBE(KTCDaycareGlassSound, glassSound).NotSaved();

// A toilet, which flushes.
class KTCDaycareToiletSound : public SoundsOnTap {
    COMPONENT(KTCDaycareToiletSound, SoundsOnTap)
};
DESCRIBE(KTCDaycareToiletSound, sound);

// A painted hand at the entrance.
class KTCDaycareEntranceHandSound : public SoundsOnTap {
    COMPONENT(KTCDaycareEntranceHandSound, SoundsOnTap)
};
DESCRIBE(KTCDaycareEntranceHandSound, sound).NotSaved();

}  // namespace
