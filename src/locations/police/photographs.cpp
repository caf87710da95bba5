#include "behaviours/characters/character.h"
#include "behaviours/machines/photo_booth.h"
#include "core/game/named_events.h"

// The machines of the police that put people and things onto paper.
namespace {

// Whoever sits down is photographed.
class KTCPolicePhotograph : public PhotoBooth {
    COMPONENT(KTCPolicePhotograph, PhotoBooth)
    Ref<KTClickSpawner> spawner;
    Ref<KTSocket> socket;
    Effect ps;
    Ref<Transform> moveTo;
    Ref<AudioClip> sound;
    float duration = 1, photoDelay = 1;  // seconds of the slide, and before it
    RGameObject cameraPic;

    void WhenLoaded() override {
        Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
        UsePaper(spawner);
    }

  private:
    void Socket_OnReceivedObject(Object*, KTDraggableObject* guest) {
        constexpr float kPause = 2, kSits = 0.2f;  // seconds: until the next photo, and until they sit still
        if (!Time::IsPast(next)) return;
        next = Time::Now() + kPause;
        if (auto person = guest->Get<KTECharacterController>(); person && cameraPic.IsAssigned()) {
            Vector3 place = cameraPic.Target()->transform->LocalPosition();
            place.y = person->bodyType == CharacterBodyType::Child ? 2 : 2.6f;
            cameraPic.Target()->transform->SetLocalPosition(place);
        }
        After(kSits, &Self::GenerateNewItem);
    }
    void GenerateNewItem() {
        constexpr float kSharp = 2;  // times the usual quality
        auto photo = TakePhoto(kSharp);
        if (!photo) return;
        ps.Play();
        PlaySound(sound);
        SlideOut(photo, moveTo->Position(), photoDelay, duration);
    }
    float next = 0;
};
DESCRIBE(KTCPolicePhotograph, spawner, socket, ps, moveTo, sound, duration, photoDelay, cameraPic)
.NotSaved();

// The lamps of a scanner: marks light up one after another while its beam sweeps, and go out again.
class KTCPoliceScannerLights : public KTBehaviour {
    COMPONENT(KTCPoliceScannerLights, KTBehaviour)
    std::vector<Ref<GameObject>> loadingList;
    Ref<SpriteRenderer> redLight, greenLight;
    Ref<Transform> scanLight;

    void Start() override { home = scanLight->LocalPosition().x; }
    void BeforeSave() override {
        StopAllRoutines();
        Rest();
    }
    void StartWait() {
        StopAllRoutines();
        StartRoutine(Scan());
    }

  private:
    Routine Scan() {
        constexpr float kSweep = 0.845f;
        Rest();
        ShowDone(false);
        Tween::MoveTo(scanLight, OnlyX(home + kSweep)).Local().Speed(0.8f).Ease(Ease::InSine).Then(this, &Self::LightBack);
        for (auto& mark : loadingList) {
            mark->SetActive(true);
            co_await Seconds(0.25f);
        }
        co_await Seconds(1);
        for (size_t i = loadingList.size(); i-- > 0;) {
            loadingList[i]->SetActive(false);
            co_await Seconds(0.3f);
        }
        ShowDone(true);
    }
    void LightBack() { Tween::MoveTo(scanLight, OnlyX(home)).Local().Speed(0.9f).Ease(Ease::InSine); }
    void ShowDone(bool done) { redLight->SetEnabled(!done), greenLight->SetEnabled(done); }
    void Rest() {
        Tween::Stop(scanLight);
        scanLight->SetLocalPosition({home, scanLight->LocalPosition().y, scanLight->LocalPosition().z});
        for (auto& mark : loadingList) mark->SetActive(false);
        ShowDone(true);
    }
    float home = 0;
};
DESCRIBE(KTCPoliceScannerLights, loadingList, redLight, greenLight, scanLight)
.NotSaved();

// Scans who stands on the one place or what lies on the other, and prints it. A printed page is copied.
class KTCPolicePrinter : public PhotoBooth {
    COMPONENT(KTCPolicePrinter, PhotoBooth)
    Event<> OnPrintItem;

    float duration = 1;  // seconds in which a page slides out
    Ref<KTClickSpawner> spawnerObj;
    Ref<Transform> moveTo;
    Ref<KTClickableObject> button;
    Ref<KTSocket> socketChar, socketObj;
    Ref<AudioClip> scanSound, printSound;
    Ref<KTCPoliceScannerLights> scannerLights;

    void Start() override { scanning.signs.sound = LoopSound(scanSound); }
    void WhenLoaded() override {
        Listen(button->OnPointerDown, &Self::Button_OnPointerDown);
        for (auto& bed : {socketChar, socketObj}) {
            Listen(bed->OnReceivedObject, &Self::Arrange);
            Listen(bed->OnRemovedObject, &Self::Arrange);
        }
        Arrange();
        UsePaper(spawnerObj);
    }

  private:
    void Arrange() {
        other.Open();
        if (socketChar->Count() > 0) other.Close(socketObj.get());
        if (socketObj->Count() > 0) other.Close(socketChar.get());
    }
    void Button_OnPointerDown() {
        constexpr float kScan = 1.3f, kPause = 6.5f, kSharp = 2;  // seconds; until the next page; times the usual quality
        auto item = socketChar->Count() > 0 ? socketChar->FirstChild() : socketObj->FirstChild();
        if (item && Time::IsPast(next)) {
            next = Time::Now() + kPause;
            if (auto page = NextSheet(item)) {
                if (NameContains(item, "paper_"))
                    page->Sprites()->MainSprite()->SetSprite(item->Sprites()->MainSprite()->GetSprite());
                else
                    Capture(page, kSharp);
                if (scannerLights) scannerLights->StartWait();
                scanning.Begin(this, kScan, &Self::HandleScanned);
                SlideOut(page, moveTo->Position(), kScan, duration);
            }
        }
        OnPrintItem();
    }
    void HandleScanned() { PlaySoundHere(printSound); }
    float next = 0;
    Work scanning;
    TouchLock other;  // the place that isn't used
};
DESCRIBE(KTCPolicePrinter, duration, spawnerObj, moveTo, button, socketChar, socketObj, scanSound, printSound, scannerLights)
.NotSaved();
EVENTS(KTCPolicePrinter, OnPrintItem);

}  // namespace
