#include "behaviours/animation/run_animation.h"
#include "behaviours/bathroom/toilet_paper.h"
#include "behaviours/food/vessels.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/fill_room.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/animator.h"
#include "engine/object/unused_fields.h"

// Things in the bedroom and in the suite.
namespace {

// A television with three programmes. It shows the next one each time it is switched on. While the remote control is
// waved, the television switches itself on, and goes to the next programme every two seconds.
class KTCTv : public KTInteractive {
    COMPONENT(KTCTv, KTInteractive)
    Ref<AudioClip> tvOnSound, tvOffSound, channelSwitchSound;
    Ref<Animator> channelOne, channelTwo;
    Effect channelThreePart;            // its parent is the third channel
    List<Ref<AudioClip>> channelSound;  // one for each channel
    RComponent rremote;
    bool staysAsLeft = false;  // after a restart

    void Start() override {
        for (auto& sound : channelSound) {
            sounds.push_back(LoopSound(sound));
            FillRoom(sounds.back().Controller());
        }
        auto channels = Channels();
        auto isShown = [](auto& channel) { return channel && channel->ActiveSelf(); };
        isOn = staysAsLeft && std::ranges::count_if(channels, isShown) == 1;  // new content may show them all
        int number = int(std::ranges::find_if(channels, isShown) - channels.begin());
        ShowChannel(isOn ? number : kNone);
        if (isOn) nextChannel = (number + 1) % kChannels;
    }

    void WhenLoaded() override {
        auto remote = rremote.GetTarget<KTDraggableObject>();
        if (!remote) return;
        Listen(remote->OnPointerDrag, &Self::HandleOnMouseDrag);
        Listen(remote->OnPointerUp, &Self::HandleOnMouseUp);
    }

    void OnPointerDown(Vector2) override {
        CancelAllAfter();
        if (isOn)
            TurnOff();
        else
            TurnOn();
    }

    void HandleOnMouseDrag(Vector2 position) {
        constexpr float kOn = 1, kNext = 2;  // seconds of waving
        if (position.x >= WorldPosition().x) return;
        CancelAfter(&Self::TurnOff);
        if (!HasDelayedCalls()) After(isOn ? kNext : kOn, &Self::TurnOn);
    }

    void HandleOnMouseUp() {
        constexpr float kStaysOn = 5;
        CancelAllAfter();
        if (isOn) After(kStaysOn, &Self::TurnOff);
    }

  private:
    static constexpr int kChannels = 3, kNone = -1;

    void TurnOn() {  // or goes to the next channel
        FillRoom(PlaySoundHere(isOn || !tvOnSound ? channelSwitchSound : tvOnSound));
        isOn = true;
        ShowChannel(nextChannel);
        nextChannel = (nextChannel + 1) % kChannels;
    }

    void TurnOff() {
        if (!isOn) return;
        isOn = false;
        FillRoom(PlaySoundHere(tvOffSound));
        ShowChannel(kNone);
    }

    List<Ref<GameObject>> Channels() const {  // null for those that content lacks
        List<Ref<GameObject>> channels(kChannels);
        if (channelOne) channels[0] = channelOne->gameObject;
        if (channelTwo) channels[1] = channelTwo->gameObject;
        if (channelThreePart) channels[2] = channelThreePart->transform->Parent()->gameObject;
        return channels;
    }

    void ShowChannel(int number) {
        ShowOnly(Channels(), number);
        for (int i = 0; i < int(sounds.size()); ++i) sounds[i].PlayOrStop(i == number);
    }

    List<OwnSound> sounds;
    bool isOn = false;
    int nextChannel = 0;
};
DESCRIBE(KTCTv, tvOnSound, tvOffSound, channelSwitchSound, channelOne, channelTwo, channelThreePart, channelSound,
         rremote, staysAsLeft)
    .ContentOnly({"staysAsLeft"});
METHODS(KTCTv, TurnOn, TurnOff);

// A remote control that names its television, for a television without an rremote.
class KTCRemote : public KTInteractive {
    COMPONENT(KTCRemote, KTInteractive)
    Ref<KTCTv> tv;

    void OnPointerDrag(Vector2 position) override { tv->HandleOnMouseDrag(position); }
    void OnPointerUp(Vector2) override { tv->HandleOnMouseUp(); }
};
DESCRIBE(KTCRemote, tv);

// A window that keeps the print of every finger for a while.
class KTCWindowClick : public KTInteractive {
    COMPONENT(KTCWindowClick, KTInteractive)
    Ref<GameObject> fingerPrefab;
    float delay = 0;  // seconds

    void Start() override {  // wipes off the prints that content or an old save has
        for (auto* print : transform->Children())
            if (print->gameObject != fingerPrefab) Destroy(print->gameObject);
    }

    void OnPointerUp(Vector2 position) override {
        if (!fingerPrefab) return;
        Vector2 half = fingerPrefab->Within<SpriteRenderer>(Inactive::Include)->GetSprite()->Size() / 2;
        Bounds pane = Clickable()->EventCollider()->GetBounds();
        Vector2 low = Vector2(pane.Min()) + half;
        Vector2 high = Vector2(pane.Max()) - half;
        auto* print = Instantiate(fingerPrefab.get(), transform);
        print->hideFlags |= GameObject::DontSave;
        print->transform->SetPosition({Clamp(position.x, low.x, high.x), Clamp(position.y, low.y, high.y), 0});
        StartRoutine(YDestroyParticle(print));
    }

  private:
    Routine YDestroyParticle(Ref<GameObject> print) {
        constexpr float kFades = 0.25f;
        co_await Seconds(delay);
        auto picture = print->Within<SpriteRenderer>();
        float alpha = picture->GetColor().a;
        co_await Over(kFades, [=](float part) {
            if (picture) picture->SetAlpha(Lerp(alpha, 0, part));
        });
        if (print) Destroy(print);
    }
};
DESCRIBE(KTCWindowClick, fingerPrefab, delay);

// A switch and its light. It stays as it was left.
class KTCLightSwitch : public SwitchedProp {
    COMPONENT(KTCLightSwitch, SwitchedProp)
    RGameObject lightGO;

    void WhenLoaded() override {
        whileOn.seen = lightGO.Target();
        Switch(isOn);
    }

    void OnPointerUp(Vector2) override { Switch(!isOn); }
    void HandleTap() override {}
};
DESCRIBE(KTCLightSwitch, lightGO, isOn);

// An alarm clock. A tap makes it ring until the next tap, also after a restart.
class KTCHotelAlarmSound : public SwitchedProp {
    COMPONENT(KTCHotelAlarmSound, SwitchedProp)
    Ref<AudioClip> onLoop;

    void Start() override {
        whileOn.sound = LoopSound(onLoop);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        auto picture = Get<KTEObjectAnimation>();
        if (!picture) return;
        RunOrReset(picture, false);
        if (on) picture->PlayTheAnimation();
    }
};
DESCRIBE(KTCHotelAlarmSound, onLoop, isOn);

// A safe that takes only money.
class KTCHotelSafe : public KTResponse {
    COMPONENT(KTCHotelSafe, KTResponse)
    List<std::string> words{"Money", "Cash", "cash",
                            "money"};  // one of them is in the name of everything that it takes

    bool Refuses(KTDraggableObject* thing) override {
        return std::ranges::none_of(words, [&](auto& word) { return NameContains(thing, word); });
    }

    void OnReceivedObject(KTDraggableObject* thing) override { thing->SetLocalPositionX(0); }
};
DESCRIBE(KTCHotelSafe, words).ContentOnly({"words"});

// A picture that a tap changes.
class KTCMovePictures : public TapCycle {
    COMPONENT(KTCMovePictures, TapCycle)
    int state = 0;
    List<Ref<GameObject>> states;

  protected:
    int& Current() override { return state; }
    int Count() const override { return int(states.size()); }
    void Show(int number) override { ShowOnly(states, number); }
};
DESCRIBE(KTCMovePictures, state, states);

// Perfume. It sprays while it is held over somebody's clothes.
class KTEHotelPerfume : public KTInteractive {
    COMPONENT(KTEHotelPerfume, KTInteractive)
    Ref<AudioClip> perfumeSound;
    int drops = 1;  // in each spray

    void OnOverSocketHold(KTSocket* socket) override {
        constexpr float kPause = 1.6f;
        if (alreadyCalled || !socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharOutfit)) return;
        alreadyCalled = true;
        Effect(Within<KTEInstantiateParticleSystem>()).Emit(drops);
        PlaySound(perfumeSound);
        After(kPause, &Self::ResetState);
    }

  private:
    void ResetState() { alreadyCalled = false; }
    bool alreadyCalled = false;
};
DESCRIBE(KTEHotelPerfume, perfumeSound, drops).ContentOnly({"drops"});

// A holder for toilet paper. The roll's KTEDataHolder names the colour in which the holder shows the roll.
class KTCHotelPaperHolder : public PaperHolder {
    COMPONENT(KTCHotelPaperHolder, PaperHolder)

  protected:
    bool HasOwnPicture() const override { return true; }
};
DESCRIBE_WITH_UNUSED(KTCHotelPaperHolder, UNUSED_FIELD(int, remainingPiece, -1));

// A trash can for bottles. A bottle that still tips back when it is thrown away stands upright at once.
class KTCBottleTrash : public KTResponse {
    COMPONENT(KTCBottleTrash, KTResponse)
    void OnBeforeReceivedObject(KTDraggableObject* thing) override {
        if (auto bottle = thing->Get<KTEBottle>()) bottle->BeforeSave();
    }
};
DESCRIBE(KTCBottleTrash);

}  // namespace
