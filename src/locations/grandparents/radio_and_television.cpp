#include "behaviours/toolkit/effect.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// The radio, the old television, and their antennas.
namespace {

// Turns an antenna about its foot towards the finger, and answers the angle: 0 is upright.
float TurnOf(const Ref<Transform>& rod, Vector2 finger, float smallest, float largest, float factor = 1) {
    if (!rod) return 0;
    Vector2 direction = finger - Vector2(rod->Position());
    float angle = Clamp(-std::atan2(direction.x, direction.y) * kDegrees * factor, smallest, largest);
    rod->SetLocalEuler({0, 0, angle});
    return angle;
}

// A light of the radio. While its station plays, it shows the second of its two children instead of the first. Without
// such children, its first picture is the dark look: a switch hides the pictures that are seen, and shows the others.
struct StationLight {
    Ref<Transform> light;

    bool HasTwoLooks() const {
        return light->ChildCount() == 2 &&
               light->Child(0)->gameObject->ActiveSelf() != light->Child(1)->gameObject->ActiveSelf();
    }

    bool IsOn() const {
        if (HasTwoLooks()) return light->Child(1)->gameObject->ActiveSelf();
        auto picture = light->gameObject->Within<SpriteRenderer>();
        return picture && !picture->Enabled();
    }

    void Switch(bool on) const {
        if (on == IsOn()) return;
        if (HasTwoLooks()) {
            ShowOnlyChild(light, on);
            return;
        }
        for (auto* picture : light->gameObject->AllWithin<SpriteRenderer>()) picture->SetEnabled(!picture->Enabled());
    }
};

// A radio. Two buttons go to the next and to the previous station. Beyond the first and the last one it is off. Every
// press goes on to the next programme, too.
class KTCGrandparentsRadioController : public KTBehaviour {
    COMPONENT(KTCGrandparentsRadioController, KTBehaviour)
    List<Ref<Transform>> buttons;  // a light for each station
    Ref<KTClickableObject> left, right;
    Ref<AudioClip> button, leftSound, rightSound;
    Effect part;  // musical notes, which fly while it plays
    List<Ref<AudioClip>> radioSounds;
    int soundToPlay = 0, current = 0;
    bool keepsStations = false;  // each station always has the same programme

    void Start() override {
        program = LoopSound(radioSounds.empty() ? nullptr : radioSounds[0], 0.7f);
        if (left) Listen(left->OnPointerDown, &Self::HandlePointerLeft);
        if (right) Listen(right->OnPointerDown, &Self::HandlePointerRight);
        // The saved lights tell which station was on.
        std::erase(buttons, nullptr);
        auto isLit = [](auto& light) { return StationLight{light}.IsOn(); };
        auto lit = std::ranges::find_if(buttons, isLit);
        current = lit == buttons.end() ? -1 : int(lit - buttons.begin());
        PlayStation();
    }

  private:
    void HandlePointerLeft() { ChangeStation(1, leftSound); }
    void HandlePointerRight() { ChangeStation(-1, rightSound); }
    void ChangeStation(int by, const Ref<AudioClip>& sound) {
        int stations = int(buttons.size());
        current = current < 0 && by < 0 ? stations - 1 : current + by;
        if (current >= stations) current = -1;
        soundToPlay += by;
        PlaySoundHere(button);
        PlaySoundHere(sound);
        PlayStation();
    }

    void PlayStation() {
        ShowLights();
        program.Stop();
        part.PlayOrStop(current >= 0);
        if (current < 0 || radioSounds.empty()) return;
        soundToPlay = Wrap(keepsStations ? current : soundToPlay, radioSounds.size());
        program.SetClip(radioSounds[soundToPlay]);
        program.Play();
    }

    void ShowLights() {
        for (int i = 0; i < int(buttons.size()); ++i) StationLight{buttons[i]}.Switch(i == current);
    }

    OwnSound program;
};
DESCRIBE_WITH_UNUSED(KTCGrandparentsRadioController, buttons, left, right, button, leftSound, rightSound, part,
                     radioSounds, soundToPlay, UNUSED_FIELD(int, previous, -1), current, keepsStations)
    .ContentOnly({"keepsStations"});

// The antenna of a cassette player. It turns with the finger.
class KTCGrandparentsCassetteAntena : public KTInteractive {
    COMPONENT(KTCGrandparentsCassetteAntena, KTInteractive)
    Ref<Transform> rotateThis;
    float minimumAngle = -60, maximumAngle = 60, multiplier = 1;
    void OnPointerDrag(Vector2 finger) override { TurnOf(rotateThis, finger, minimumAngle, maximumAngle, multiplier); }
};
DESCRIBE(KTCGrandparentsCassetteAntena, rotateThis, minimumAngle, maximumAngle, multiplier);

// Snow on a television screen: two pictures that take turns.
class KTCGrandparentsBuzzingEffect : public KTBehaviour {
    COMPONENT(KTCGrandparentsBuzzingEffect, KTBehaviour)
    Ref<Sprite> stage1, stage2;

    void Start() override { Every(0.2f, 0.2f, &Self::FlipPicture); }
    SpriteRenderer& Picture() const { return *Within<SpriteRenderer>(Inactive::Include); }

  private:
    void FlipPicture() {
        if (!IsRoomShown()) return;
        isFirst = !isFirst;
        Picture().SetSprite(isFirst ? stage1 : stage2);
    }

    bool isFirst = false;
};
DESCRIBE(KTCGrandparentsBuzzingEffect, stage1, stage2).NotSaved();

// A television. A tap turns it on or shows the next channel, after some snow. After the last channel a tap turns it
// off. Its children are the channels.
class KTCGrandparentsTVChannel : public KTInteractive {
    COMPONENT(KTCGrandparentsTVChannel, KTInteractive)
    Ref<AudioClip> tvOn, tvOff, buzzingSound;
    List<Ref<AudioClip>> sounds;  // of the channels
    float maximumAngle = 60;      // degrees of the antenna at which only snow is seen
    Ref<Transform> rotateThisAntena;
    Ref<KTCGrandparentsBuzzingEffect> buzz;

    bool IsOn() const { return isOn; }
    bool IsSearching() const { return isSearching; }

    void Start() override {
        for (auto* channel : transform->Children()) channels.push_back(channel->gameObject);
        noise = LoopSound(buzzingSound, 0.5f);
        program = LoopSound(sounds.empty() ? nullptr : sounds[0]);
        // The saved room still shows the channel that was on.
        for (int i = 0; i < int(channels.size()); ++i) {
            if (channels[i]->ActiveSelf()) {
                isOn = true;
                currentChannel = i;
            }
        }
        if (isOn)
            ShowChannel();
        else
            ShowSnow(0);
    }

    void BeforeSave() override {
        if (isSearching) ShowChannel();
    }

    void OnPointerDown(Vector2) override {
        tuning.Stop();
        ShowOnly(channels, -1);
        program.Stop();
        if (isOn) ++currentChannel;
        if (isOn && currentChannel >= int(channels.size())) {
            SwitchOff();
            return;
        }
        if (!isOn) PlaySound(tvOn);
        isOn = true;
        tuning = StartRoutine(SearchChannel());
    }

    void ShowSnow(float part) {
        if (buzz) buzz->Picture().SetAlpha(part);
    }

  private:
    void SwitchOff() {
        isOn = isSearching = false;
        currentChannel = 0;
        noise.Stop();
        ShowSnow(0);
        PlaySound(tvOff);
    }

    Routine SearchChannel() {
        isSearching = true;
        ShowSnow(1);
        noise.Play();
        co_await Seconds(2);
        ShowChannel();
    }

    void ShowChannel() {
        isSearching = false;
        noise.Stop();
        float angle = rotateThisAntena ? rotateThisAntena->LocalEuler().z : 0;
        if (angle > 180) angle -= 360;
        ShowSnow(std::min(std::abs(angle / maximumAngle), 1.f));
        ShowOnly(channels, currentChannel);
        if (auto picture = channels.at(currentChannel)->Within<Animator>()) picture->Play("Play");
        if (currentChannel >= int(sounds.size())) return;
        program.SetClip(sounds[currentChannel]);
        program.Play();
    }

    bool isOn = false, isSearching = false;
    int currentChannel = 0;
    List<Ref<GameObject>> channels;
    RoutineHandle tuning;
    OwnSound noise, program;
};
DESCRIBE(KTCGrandparentsTVChannel, tvOn, tvOff, buzzingSound, sounds, maximumAngle, rotateThisAntena, buzz).NotSaved();

// The antenna of the television. When it is upright, the picture is clear.
class KTCGrandparentsAntena : public KTBehaviour {
    COMPONENT(KTCGrandparentsAntena, KTBehaviour)
    Ref<KTCGrandparentsTVChannel> tvChannel;
    float minimumAngle = -60, maximumAngle = 60;  // at the second, and at its opposite, only snow is seen
    Ref<Transform> rotateThis;

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDrag, &Self::HandlePointerDrag); }

  private:
    void HandlePointerDrag(Vector2 finger) {
        float angle = TurnOf(rotateThis, finger, minimumAngle, maximumAngle);
        float snow = std::min(std::abs(angle / maximumAngle), 1.f);
        if (tvChannel && !tvChannel->IsSearching()) tvChannel->ShowSnow(tvChannel->IsOn() ? snow : 0);
    }
};
DESCRIBE_WITH_UNUSED(KTCGrandparentsAntena, UNUSED_FIELD(Ref<KTCGrandparentsBuzzingEffect>, buzz), tvChannel,
                     minimumAngle, maximumAngle, rotateThis)
    .NotSaved();

// A television that gets a random colour from its state machine.
class KTCGrandparentsCustomColourTV : public KTBehaviour {
    COMPONENT(KTCGrandparentsCustomColourTV, KTBehaviour)
    List<Ref<SpriteRenderer>> sprites;
    Color customColor = kWhite;

    void SetColor() {
        customColor = Color(Random::Value(), Random::Value(), Random::Value(), 1);
        for (auto& sprite : sprites)
            if (sprite) sprite->SetColor(customColor);
    }
};
DESCRIBE(KTCGrandparentsCustomColourTV, sprites, customColor).NotSaved();
METHODS(KTCGrandparentsCustomColourTV, SetColor);

}  // namespace
