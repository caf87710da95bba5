#include "behaviours/animation/run_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/fill_in.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/hovering.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// Things in the classrooms that answer a tap.
namespace {

// One of three alarm buttons. Each switches all of them, also one that has no such script itself.
class KTCSchoolAlarmSound : public KTInteractive {
    COMPONENT(KTCSchoolAlarmSound, KTInteractive)
    RComponent alarmButton1, alarmButton2, alarmButton3;
    Ref<AudioClip> loop;
    bool isOn = false;

    void Start() override {
        humming = LoopSound(loop);
        SetSound(isOn);
    }

    void WhenLoaded() override { ListenToPlainButtons(); }
    void OnPointerDown(Vector2) override { HandlePressed(); }

  private:
    // The first alarm answers for the buttons without a script.
    void ListenToPlainButtons() {
        auto alarms = Alarms();
        if (!alarms.empty() && alarms.front() != this) return;
        for (auto* button : {&alarmButton1, &alarmButton2, &alarmButton3}) {
            auto plain = button->GetTarget<KTClickableObject>();
            if (plain && !plain->Get<KTCSchoolAlarmSound>()) Listen(plain->OnPointerDown, &Self::HandlePressed);
        }
    }

    // In the next frame, because the button's animation must hear the tap first.
    void HandlePressed() { After(0, &Self::SwitchAll); }

    List<KTCSchoolAlarmSound*> Alarms() const {
        List<KTCSchoolAlarmSound*> alarms;
        for (auto* button : {&alarmButton1, &alarmButton2, &alarmButton3})
            for (auto* alarm : button->GetTargets<KTCSchoolAlarmSound>()) alarms.push_back(alarm);
        return alarms;
    }

    void SwitchAll() {
        bool on = !isOn;
        for (auto* alarm : Alarms()) alarm->SetSound(on);
        isOn = on;
    }

    void SetSound(bool on) {
        isOn = on;
        if (!humming) return;
        auto lamp = Get<KTEClickObjectAnimation>();
        RunOrReset(lamp, false);
        if (lamp && on) lamp->PlayAnimation();
        humming.SetPlaying(on);
    }

    OwnSound humming;
};
DESCRIBE(KTCSchoolAlarmSound, alarmButton1, alarmButton2, alarmButton3, loop, isOn);
METHODS(KTCSchoolAlarmSound, SetSound);

// A bird. A tap makes it sing its song to the end.
class KTCSchoolBirdSing : public KTInteractive {
    COMPONENT(KTCSchoolBirdSing, KTInteractive)
    Ref<AudioClip> birdSing;
    Effect particle;

    void Start() override { singing.signs = {.sound = KeepSound(birdSing), .effect = particle}; }
    void WhenPaused() override { singing.Finish(); }
    void OnPointerDown(Vector2) override {
        if (!birdSing) return;
        singing.Begin(this, birdSing->Length(), &Self::StopAnim);
        singing.lock.Close(this);
        RunAnimation(Get<KTEObjectAnimation>(), true);
    }

  private:
    void StopAnim() { RunOrReset(Get<KTEObjectAnimation>(), false); }

    TimedWork singing;
};
DESCRIBE(KTCSchoolBirdSing, birdSing, particle).NotSaved();

// A drawer. It takes things only while it is open. Things that are too tall are pushed down.
class KTCSchoolDrawer : public KTInteractive {
    COMPONENT(KTCSchoolDrawer, KTInteractive)
    Ref<AudioClip> open, close;
    Vector2 limits;                     // its x, closed and open
    Ref<BoxCollider2D> socketCollider;  // of the socket in the drawer
    float upperLimit = 0;               // height in the world; nothing in the drawer is higher

    void Start() override {
        SetThings();
        SetLocalPositionX(isOpen ? limits.y : limits.x);  // the saved place may be in the middle of the way
    }

    void WhenLoaded() override {
        auto socket = GetFrom<KTSocket>(socketCollider);
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::PushDown);
        for (auto& thing : socket->DraggablesList()) PushDown(thing);
    }

    void OnPointerDown(Vector2) override {
        LockFor(kSlide);
        PlaySound(isOpen ? close : open);
        Tween::MoveTo(this, OnlyX(isOpen ? limits.x : limits.y), kSlide)
            .Local()
            .Ease(Ease::Linear)
            .Then(this, &Self::SetThings);
    }

  private:
    static constexpr float kSlide = 0.3f, kWithin = 0.08f, kOutOfReach = 10;

    void SetThings() {
        float x = LocalPosition().x;
        isOpen = std::abs(x - limits.y) < std::abs(x - limits.x);
        if (socketCollider) socketCollider->SetOffset({socketCollider->Offset().x, isOpen ? kWithin : kOutOfReach});
    }
    void PushDown(KTDraggableObject* thing) {
        float above = thing->Physics()->DraggableCollider()->GetBounds().Max().y - upperLimit;
        if (above > 0) thing->SetLocalPositionY(thing->LocalPosition().y - above);
    }

    bool isOpen = false;
};
DESCRIBE(KTCSchoolDrawer, open, close, limits, socketCollider, upperLimit);

// A metronome. Its arm swings while it ticks.
class KTCSchoolMetronome : public SwitchedProp {
    COMPONENT(KTCSchoolMetronome, SwitchedProp)
    Ref<GameObject> movingThing;
    Ref<AudioClip> soundLoop;

    void Start() override {
        FillIn(movingThing, this);
        whileOn.sound = LoopSound(soundLoop);
        Super::Start();
    }

    void BeforeSave() override {  // or the arm would hang aslant after a restart
        if (isOn) movingThing->transform->SetLocalEuler({});
    }

  protected:
    void HandleTap() override {
        Super::HandleTap();
        LockFor(kBegin);
        if (isOn)
            Tween::RotateBy(movingThing, -kSwing, kBegin).Ease(Ease::Linear).Then(this, &Self::DoTween);
        else
            Tween::RotateTo(movingThing, 0, kBegin).Ease(Ease::Linear);
    }

  private:
    static constexpr float kBegin = 0.4f, kSwing = 0.097f;  // seconds; part of a full turn to either side

    void DoTween() { Tween::RotateBy(movingThing, 2 * kSwing, 1.3f).Ease(Ease::Linear).PingPong(); }
};
DESCRIBE(KTCSchoolMetronome, movingThing, soundLoop).NotSaved();

// A key of an instrument. It plays its note, and glows until the note has faded.
class KTCSchoolPlayNote : public KTInteractive {
    COMPONENT(KTCSchoolPlayNote, KTInteractive)
    Ref<AudioClip> sound;
    float fade = 3.4f;  // seconds until the key is black, and can be played again

    void Start() override { note = KeepSound(sound); }
    void BeforeSave() override {
        if (fading) Get<SpriteRenderer>()->SetColor(kBlack);  // or it would glow after a restart
    }

    void OnPointerDown(Vector2) override {
        LockFor(fade);
        note.Play();
        auto key = Get<SpriteRenderer>();
        fading = StartRoutine(Over(fade, [key](float part) { key->SetColor(Lerp(Color{1, 0, 0, 1}, kBlack, part)); }));
    }

  private:
    RoutineHandle fading;
    OwnSound note;
};
DESCRIBE(KTCSchoolPlayNote, sound, fade).NotSaved();

// A pair of speakers, which pulse while they play.
class KTCSchoolSpeakers : public SwitchedProp {
    COMPONENT(KTCSchoolSpeakers, SwitchedProp)
    Ref<AudioClip> speakerSound;

    void Start() override {
        whileOn.sound = LoopSound(speakerSound);
        Super::Start();
    }

    void BeforeSave() override {
        if (isOn) SetPulsing(false);
    }

    void Switch(bool on) override {
        if (on || isOn) SetPulsing(on);
        Super::Switch(on);
    }

  protected:
    void HandleTap() override {
        if (whileOn.sound) Super::HandleTap();  // without a sound they don't pulse either
    }

  private:
    void SetPulsing(bool on) {
        for (int side = 0; side < 2; ++side) {
            auto* speaker = transform->Child(side);
            Tween::Stop(speaker->gameObject);
            speaker->SetLocalScale({1, 1, 1});
            if (on) Tween::ScaleTo(speaker->gameObject, {1.3f, 1.3f}, 0.3f).Ease(Ease::Linear).PingPong();
        }
    }
};
DESCRIBE(KTCSchoolSpeakers, speakerSound).NotSaved();

// A seat that makes a sound while a person sits on it.
class KTCSchoolSocketAcceptPlaySound : public KTResponse {
    COMPONENT(KTCSchoolSocketAcceptPlaySound, KTResponse)
    Ref<AudioClip> sound;
    bool loop = false;
    Effect part;

    // At a restart, it hears of the person who sits there before Start.
    void Awake() override { noise = loop ? LoopSound(sound) : KeepSound(sound); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!thing->Get<KTECharacterController>()) return;
        noise.Play();
        part.Play();
    }

    void OnRemovedObject(KTDraggableObject*) override {
        noise.Stop();
        part.Stop();
    }

  private:
    OwnSound noise;
};
DESCRIBE(KTCSchoolSocketAcceptPlaySound, sound, loop, part);

// A test paper. A pencil that comes over it writes a school mark in the pencil's colour, which is a part of its name.
class KTCSchoolWriteOnPaper : public KTBehaviour {
    COMPONENT(KTCSchoolWriteOnPaper, KTBehaviour)
    RGameObject blueGrade, redGrade, yellowGrade;
    RGameObject otherGrade;     // by a pencil of another colour; null: that one doesn't write
    bool readsPicture = false;  // the colour may also be in the name of the pencil's picture

    void Start() override { Listen(Get<KTHovering>()->OnDraggableEnterRegion, &Self::WriteGrade); }

  private:
    void WriteGrade(KTDraggableObject* pencil) {
        auto written = GradeBy(pencil).Target();
        if (!written) return;
        for (auto* grade : {&blueGrade, &redGrade, &yellowGrade, &otherGrade}) SetShown(*grade, false);
        written->SetActive(true);
    }

    const RGameObject& GradeBy(const KTDraggableObject* pencil) const {
        auto look = pencil->Within<SpriteRenderer>();
        const Object* picture = look && readsPicture ? look->GetSprite().get() : nullptr;
        for (const Object* named : {static_cast<const Object*>(pencil), picture}) {
            if (!named) continue;
            if (NameContains(named, "blue", Letters::AnyCase)) return blueGrade;
            if (NameContains(named, "red", Letters::AnyCase)) return redGrade;
            if (NameContains(named, "yellow", Letters::AnyCase)) return yellowGrade;
        }
        return otherGrade;
    }
};
DESCRIBE(KTCSchoolWriteOnPaper, blueGrade, redGrade, yellowGrade, otherGrade, readsPicture)
    .ContentOnly({"otherGrade", "readsPicture"});

}  // namespace
