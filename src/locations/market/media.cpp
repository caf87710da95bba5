#include "behaviours/play/disc.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/objects/response.h"
#include "engine/animate/tween.h"
#include "engine/audio/audio.h"

// Players of discs and music, computers and televisions.
namespace {

// A disc player with its television. A tap on the television shows the disc's other picture. A tap on the player
// gives the disc back. A finger can also take it while it plays.
class KTCStreetDVDPlayer : public KTBehaviour {
    COMPONENT(KTCStreetDVDPlayer, KTBehaviour)
    Ref<KTSocket> dvdSocket;
    Ref<KTClickableObject> tvClickable, dvdClickable;
    RGameObject wrongImage;          // shown when there is no disc
    RGameObject image1, image2;      // image2 is shown first
    Vector3 insidePoint;             // where a disc plays, relative to the tray
    float waitBetweenImages = 0.5f;  // seconds
    Ref<AudioClip> sound1, sound2;   // for image2, and for image1
    bool isOn = false;

    void Start() override {
        firstTune = LoopSound(sound1);
        secondTune = LoopSound(sound2);
        if (tvClickable) Listen(tvClickable->OnPointerDown, &Self::StartTV);
        if (dvdClickable) Listen(dvdClickable->OnPointerDown, &Self::Eject);
    }

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        if (!dvdSocket) return TurnOff();
        Listen(dvdSocket->OnBeforeReceivedObject, &Self::BeforeReceive);
        Listen(dvdSocket->OnReceivedObject, &Self::InsertDisc);
        Listen(dvdSocket->OnRemovedObject, &Self::HandleDiscTaken);
        bool wasOn = isOn;
        bool wasEmpty = wrongImage.Target() && wrongImage.Target()->ActiveSelf();
        TurnOff();
        auto disc = dvdSocket->FirstChild();
        if (disc && wasOn && !wasEmpty) {
            InsertDisc(disc);
            return;
        }
        if (disc) disc->SetLocalPosition({});  // the player had given it back before the save
        GiveBack();
        if (wasOn) StartTV();
    }

  private:
    static constexpr float kSlide = 1.5f;  // seconds, in and out
    void BeforeReceive(KTDraggableObject* disc) {
        if (!IsDisc(disc)) dvdSocket->Discard(disc);
    }

    void InsertDisc(KTDraggableObject* disc) {
        hasDVD = true;
        Tween::MoveTo(disc, insidePoint, kSlide).Local();
        StartTV();
    }

    void HandleDiscTaken(KTDraggableObject* disc) {
        Tween::Stop(disc, TweenKind::Move);  // or it would slide away from the finger
        TurnOff();
    }

    void StartTV() {
        if (!hasDVD) {
            isOn = !isOn;
            ShowPicture(isOn ? wrongImage.Target() : nullptr);
            return;
        }
        isOn = true;
        isFirst = !isFirst;
        firstTune.Stop();
        secondTune.Stop();
        (isFirst ? firstTune : secondTune).Play();
        StopAllRoutines();
        StartRoutine(ChangeImage((isFirst ? image1 : image2).Target(), (isFirst ? image2 : image1).Target()));
        if (tvClickable) tvClickable->LockFor(waitBetweenImages / 2);
    }

    Routine ChangeImage(Ref<GameObject> before, Ref<GameObject> next) {
        float half = waitBetweenImages / 2;
        if (before) Tween::ScaleTo(before, {0, 0}, half).Ease(Ease::Linear);
        co_await Seconds(half);
        ShowPicture(next);
        MakeTouchable(tvClickable);
        if (!next) co_return;
        next->transform->SetLocalScale({0, 0, 1});
        Tween::ScaleTo(next, {1, 1}, half).Ease(Ease::Linear);
    }

    void ShowPicture(const GameObject* picture) const {  // null: none
        for (auto image : {wrongImage.Target(), image1.Target(), image2.Target()}) SetShown(image, image == picture);
    }

    void TurnOff() {
        StopAllRoutines();
        hasDVD = isOn = isFirst = false;
        firstTune.Stop();
        secondTune.Stop();
        ShowPicture(nullptr);
    }

    void Eject() {
        TurnOff();
        auto disc = dvdSocket ? dvdSocket->FirstChild() : nullptr;
        if (disc) Tween::MoveTo(disc, {0, 0}, kSlide).Local().Ease(Ease::Linear).Then(this, &Self::GiveBack);
    }

    void GiveBack() { MakeTouchable(dvdSocket->FirstPresent()); }  // content may have a disc off until it is outside

    OwnSound firstTune, secondTune;
    bool hasDVD = false, isFirst = false;
    TownOpening opening;
};
DESCRIBE(KTCStreetDVDPlayer, dvdSocket, tvClickable, dvdClickable, wrongImage, image1, image2, insidePoint,
         waitBetweenImages, sound1, sound2, isOn);
METHODS(KTCStreetDVDPlayer, StartTV);

// A music player. It plays the disk that lies in it: its MusicDisc, or else the clip of its AudioSource.
class KTCStreetMuicPlayer : public KTResponse {
    COMPONENT(KTCStreetMuicPlayer, KTResponse)
    void OnReceivedObject(KTDraggableObject* disk) override {
        auto music = disk->Get<MusicDisc>();
        auto recording = disk->Get<AudioSource>();
        if (!music && !recording) return;
        After(0, [this, disk = Ref(disk)] {  // when its place has sorted it
            constexpr int kInFrontOfPlayer = 15;
            if (Socket()->Contains(disk)) disk->SetSortingOrder(kInFrontOfPlayer);
        });
        if (music) {
            music->Play(true);
        } else {
            tune = LoopSound(recording->clip);
            tune.Play();
        }
        Notes().Play();
    }

    void OnRemovedObject(KTDraggableObject* disk) override {
        if (auto music = disk->Get<MusicDisc>()) music->Play(false);
        tune.Stop();
        Notes().Stop();
    }

  private:
    OwnSound tune;
    Effect Notes() const { return Get<KTEInstantiateParticleSystem>(); }
};
DESCRIBE(KTCStreetMuicPlayer);

// A computer: the monitor switches it, and the keyboard changes what it shows.
class KTCStreetPC : public KTBehaviour {
    COMPONENT(KTCStreetPC, KTBehaviour)
    Ref<KTClickableObject> monitor, keyboard;
    List<Ref<GameObject>> screens;
    bool justShake = false;  // the screen never goes off

    void Start() override {
        if (monitor) Listen(monitor->OnPointerDown, &Self::ClickedMonitor);
        if (keyboard) Listen(keyboard->OnPointerDown, &Self::ClickedKeyboard);
        ShowScreen();
    }

  private:
    void ClickedMonitor() {
        Tween::ShakeRotation(monitor, {0, 0, 5});
        isOn = !isOn;
        ShowScreen();
    }

    void ClickedKeyboard() {
        if (isOn || justShake) ChangeScreen();
    }

    void ChangeScreen() {
        index = OtherIndex(index, int(screens.size()));
        ShowScreen();
    }

    void ShowScreen() { ShowOnly(screens, isOn || justShake ? index : -1); }
    bool isOn = false;
    int index = 0;
};
DESCRIBE(KTCStreetPC, monitor, keyboard, screens, justShake).NotSaved();
METHODS(KTCStreetPC, ChangeScreen);

// A television with another programme for every tap.
class KTCStreetTV : public KTInteractive {
    COMPONENT(KTCStreetTV, KTInteractive)
    List<Ref<GameObject>> screens;

    void Start() override { ShowNext(); }
    void OnPointerDown(Vector2) override { ShowNext(); }

  private:
    void ShowNext() {
        index = OtherIndex(index, int(screens.size()));
        ShowOnly(screens, index);
    }

    int index = 0;
};
DESCRIBE(KTCStreetTV, screens).NotSaved();

// Two loudspeakers with flying notes. They play the music of their room until somebody taps them.
class KTCStreetSpeakers : public SwitchedProp {
    COMPONENT(KTCStreetSpeakers, SwitchedProp)
    Ref<AudioClip> sound;
    List<Effect> insts;

    void Start() override {
        music = LoopSound(sound);
        isOn = true;
        Super::Start();
    }

    void OnRoomShownOrHidden(bool shown) override { SetPlaying(isOn && shown); }
    void Switch(bool on) override {
        Super::Switch(on);
        SetPlaying(on && IsRoomShown());
    }

  private:
    void SetPlaying(bool on) {
        music.SetPlaying(on);
        for (auto& notes : insts) notes.PlayOrStop(on);
    }

    OwnSound music;
};
DESCRIBE(KTCStreetSpeakers, sound, insts).NotSaved();

// A screen that shows one picture after the other.
class KTCStreetSkateTV : public SwitchedProp {
    COMPONENT(KTCStreetSkateTV, SwitchedProp)
    float waitTime = 1;  // seconds for each picture
    List<Ref<GameObject>> screens;

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAllAfter();
        ShowOnly(screens, on ? index : -1);
        if (on && !screens.empty()) After(waitTime, &Self::ShowNext);
    }

  private:
    void ShowNext() {
        index = Wrap(index + 1, screens.size());
        Switch(true);
    }

    int index = 0;
};
DESCRIBE(KTCStreetSkateTV, waitTime, screens).NotSaved();

}  // namespace
