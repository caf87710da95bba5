#include "behaviours/characters/character.h"
#include "behaviours/machines/photo_booth.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "core/objects/spawners.h"
#include "engine/object/unused_fields.h"

// Machines of the police that print pictures of people and things.
namespace {

// Paper that stays where it comes out lies on the paper before it.
void LayOnTop(KTDraggableObject* paper, int& order) {
    constexpr int kOrders = 100;
    order = order % kOrders + 1;
    paper->SetSortingOrder(order);
    if (auto tray = paper->Holder()) tray->UpdateSorting();  // its older papers may be from before a restart
}

// A photo machine. It takes a photo of each person who sits down.
class KTCPolicePhotograph : public PhotoBooth {
    COMPONENT(KTCPolicePhotograph, PhotoBooth)
    Ref<KTClickSpawner> spawner;
    Ref<KTSocket> socket;
    Effect ps;
    Vector2 moveTo;  // where a photo comes out, seen from the booth
    Ref<AudioClip> sound;
    float duration = 1, photoDelay = 1;  // seconds in which the photo slides out, and before
    RGameObject cameraPic;
    // Where cameraPic is for each guest, seen from its parent.
    float babyFace = -0.83f, childFace = -0.941f, adultFace = -0.83f, cameraDepth = -1.66f;
    bool fillsPaper = false;  // true: a photo is as large as the picture of its paper; false: small and square
    bool falls = false;       // onto the surface below; otherwise a photo stays where it comes out

    void WhenLoaded() override {
        if (socket) Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
        if (spawner) Listen(spawner->OnDraggableSpawned, &Self::Print);
        UsePaper(spawner);
    }

  private:
    void Socket_OnReceivedObject(KTDraggableObject* guest) {
        constexpr float kPause = 2, kSits = 0.2f;  // seconds: until the next photo, and until they sit still
        if (!Time::IsPast(nextTime)) return;
        nextTime = Time::Now() + kPause;
        auto person = guest->Get<KTECharacterController>();
        if (person) guest->LockFor(kSits + photoDelay + duration);  // they wait for their photo
        if (person && cameraPic.IsAssigned()) {
            auto* eye = cameraPic.Target()->transform;
            eye->SetLocalPosition({eye->LocalPosition().x, FaceHeight(person->bodyType), cameraDepth});
        }
        After(kSits, &Self::GenerateNewItem);
    }

    float FaceHeight(CharacterBodyType body) const {
        switch (body) {
            case CharacterBodyType::Baby: return babyFace;
            case CharacterBodyType::Child: return childFace;
            default: return adultFace;
        }
    }

    void GenerateNewItem() {
        if (!NextSheet() || !ps.System()) return;  // without a flash there is no sound
        ps.Play();
        PlaySound(sound);
    }

    // Also when content asks the spawner for a photo.
    void Print(KTDraggableObject* photo) {
        constexpr float kSharp = 2;  // times the usual quality
        if (fillsPaper)
            Capture(photo, kSharp);
        else
            PrintSquare(photo);
        if (!falls) LayOnTop(photo, paperOrder);
        SlideOut(photo, WorldPosition() + moveTo, photoDelay, duration, falls);
    }

    void PrintSquare(const Ref<KTDraggableObject>& photo) {
        constexpr int kPixels = 126;
        constexpr float kScale = 0.35f;
        auto paper = photo->Sprites() ? photo->Sprites()->MainSprite() : nullptr;
        if (!paper || !paper->GetSprite()) return;
        photo->SetActive(false);  // it isn't in its own picture
        if (auto picture = Capture(kPixels, kPixels)) paper->SetSprite(picture);
        paper->transform->SetLocalScale({kScale, kScale, 1});
        photo->SetActive(true);
    }

    double nextTime = 0;
    int paperOrder = 0;
};
DESCRIBE(KTCPolicePhotograph, spawner, socket, ps, moveTo, sound, duration, photoDelay, cameraPic, babyFace, childFace,
         adultFace, cameraDepth, fillsPaper, falls)
    .ContentOnly({"babyFace", "childFace", "adultFace", "cameraDepth", "fillsPaper", "falls"});

// The lamps of a scanner: marks light up one after another while its beam sweeps, and go out again.
class KTCPoliceScannerLights : public KTBehaviour {
    COMPONENT(KTCPoliceScannerLights, KTBehaviour)
    List<Ref<GameObject>> loadingList;
    Ref<SpriteRenderer> redLight, greenLight;
    Ref<GameObject> scanLight;
    float beamStart = -7.172f, beamEnd = -6.327f;  // between which scanLight sweeps, seen from its parent

    void BeforeSave() override {
        if (scan) StopScan();
    }

    void StartWait() {
        StopAllRoutines();
        scan = StartRoutine(Scan());
    }

  private:
    Routine Scan() {
        StopScan();
        SetDone(false);
        if (scanLight)
            Tween::MoveTo(scanLight, OnlyX(beamEnd))
                .Local()
                .Speed(0.8f)
                .Ease(Ease::InSine)
                .Then(this, &Self::LightBack);
        for (auto& mark : loadingList) {
            SetShown(mark, true);
            co_await Seconds(0.25f);
        }
        co_await Seconds(1);
        for (size_t i = loadingList.size(); i-- > 0;) {
            SetShown(loadingList[i], false);
            co_await Seconds(0.3f);
        }
        SetDone(true);
    }

    void LightBack() { Tween::MoveTo(scanLight, OnlyX(beamStart)).Local().Speed(0.9f).Ease(Ease::InSine); }
    void SetDone(bool done) {
        if (redLight) redLight->SetEnabled(!done);
        if (greenLight) greenLight->SetEnabled(done);
    }

    void StopScan() {
        Settle(scanLight, OnlyX(beamStart));
        for (auto& mark : loadingList) SetShown(mark, false);
        SetDone(true);
    }

    RoutineHandle scan;
};
DESCRIBE_WITH_UNUSED(KTCPoliceScannerLights, loadingList, UNUSED_FIELD(RGameObject, scanner), redLight, greenLight,
                     scanLight, beamStart, beamEnd)
    .ContentOnly({"beamStart", "beamEnd"});
METHODS(KTCPoliceScannerLights, StartWait);

// The camera and the paper of the printer. Without a camera, pages keep the picture that they have.
class PoliceScanner : public PhotoBooth {
    COMPONENT(PoliceScanner, PhotoBooth)
    using PhotoBooth::NextSheet;
    using PhotoBooth::SlideOut;
    using PhotoBooth::UsePaper;

    // Moves the camera to a bed, so that it sees this height above the bed.
    void LookAt(const Ref<KTSocket>& bed, float height) {
        if (!rCamera.IsAssigned()) return;
        auto eye = rCamera.Target()->Get<Camera>();
        eye->orthographicSize = height / 2;
        eye->transform->SetPosition(
            {bed->WorldPosition() + Vector2{0, height / 2 - 0.1f}, eye->transform->Position().z});
    }
};
DESCRIBE(PoliceScanner).NotSaved();

// Shows on an equal sheet all that is to be seen on a page.
void CopyPage(const Ref<KTDraggableObject>& page, KTDraggableObject* sheet) {
    auto from = page->Sprites()->gameObject->AllWithin<SpriteRenderer>(Inactive::Include);
    auto to = sheet->Sprites()->gameObject->AllWithin<SpriteRenderer>(Inactive::Include);
    if (from.size() != to.size()) {  // another kind of page
        from = {page->Sprites()->MainSprite().get()};
        to = {sheet->Sprites()->MainSprite().get()};
    }
    for (size_t i = 0; i < from.size(); ++i) {
        to[i]->SetSprite(from[i]->GetSprite());
        to[i]->SetColor(from[i]->GetColor());
        to[i]->SetEnabled(from[i]->Enabled());
        to[i]->gameObject->SetActive(from[i]->gameObject->ActiveSelf());
    }
}

// A printer. It has one place for a person and one for a thing. It scans the one that is there and prints a picture. Of
// a printed page it makes a copy.
class KTCPolicePrinter : public KTBehaviour {
    COMPONENT(KTCPolicePrinter, KTBehaviour)
    Event<> OnPrintItem;

    float duration = 1;  // seconds in which a page slides out
    Ref<KTClickSpawner> spawnerObj;
    Vector2 moveTo;  // where a page comes out, seen from the printer
    Ref<KTClickableObject> button;
    Ref<KTSocket> socketChar, socketObj;
    Ref<AudioClip> scanSound, printSound;
    RComponent scannerLights;
    bool falls = false;         // onto the surface below; otherwise a page stays where it comes out
    bool answersEmpty = false;  // the button can be pressed while nothing is there to be scanned
    bool scansGuests = false;   // whoever is at the place for a person, also pets; otherwise only people

    void Start() override { scanning.signs.sound = LoopSound(scanSound); }
    void WhenLoaded() override {
        if (button) {
            button->SetCollider(true);
            Listen(button->OnPointerDown, &Self::Button_OnPointerDown);
        }
        for (auto& bed : {socketChar, socketObj}) {
            if (!bed) continue;
            MakeTouchable(bed);
            Listen(bed->OnReceivedObject, &Self::LockUnusedBed);
            Listen(bed->OnRemovedObject, &Self::LockUnusedBed);
        }
        if (socketObj) Listen(socketObj->OnBeforeReceivedObject, &Self::RefusePhoto);
        LockUnusedBed();
        if (spawnerObj) Listen(spawnerObj->OnDraggableSpawned, &Self::Print);
        Scanner()->UsePaper(spawnerObj);
        if (!falls) StackPages();
    }

  private:
    Ref<PoliceScanner> Scanner() const { return Get<PoliceScanner>(); }
    static Ref<KTDraggableObject> ThingOn(const Ref<KTSocket>& bed) { return bed ? bed->FirstChild() : nullptr; }
    void RefusePhoto(KTDraggableObject* thing) {  // the photos of the photo machine fall off
        if (NameContains(thing, "photo_booth")) socketObj->Discard(thing);
    }

    // A restart spreads the pages on a tray.
    void StackPages() {
        auto tray = spawnerObj && spawnerObj->spawnTarget ? spawnerObj->spawnTarget->Get<KTSocket>() : nullptr;
        if (!tray) return;
        for (auto& page : tray->DraggablesList())
            if (page) page->SetWorldPosition(WorldPosition() + moveTo);
    }

    void LockUnusedBed() {
        unusedBedLock.Open();
        if (ThingOn(socketChar)) unusedBedLock.Close(socketObj.get());
        if (ThingOn(socketObj)) unusedBedLock.Close(socketChar.get());
        if (!answersEmpty && !ThingOn(socketChar) && !ThingOn(socketObj)) unusedBedLock.Close(button.get());
    }

    void Button_OnPointerDown() {
        constexpr float kPause = 6.5f;  // seconds until the next page
        if (ScannedThing()) {
            button->LockFor(kPause);
            Scanner()->NextSheet();
        }
        OnPrintItem();
    }

    Ref<KTDraggableObject> ScannedGuest() const {
        auto guest = ThingOn(socketChar);
        return guest && (scansGuests || guest->Get<KTECharacterController>()) ? guest : nullptr;
    }

    Ref<KTDraggableObject> ScannedThing() const {
        auto guest = ScannedGuest();
        return guest ? guest : ThingOn(socketObj);
    }

    static bool IsPrintedPage(const Object* item) { return NameContains(item, "paper_"); }

    void Scan(const Ref<KTDraggableObject>& item, KTDraggableObject* page) {
        if (IsPrintedPage(item))
            CopyPage(item, page);
        else
            TakePicture(page);
        if (auto lights = scannerLights.GetTarget<KTCPoliceScannerLights>()) lights->StartWait();
    }

    // Also when content asks the spawner for a page. With nothing to be scanned, the page keeps its picture.
    void Print(KTDraggableObject* page) {
        constexpr float kScan = 1.3f;  // seconds
        if (auto item = ScannedThing()) Scan(item, page);
        scanning.Begin(this, kScan, &Self::HandleScanned);
        if (!falls) LayOnTop(page, paperOrder);
        Scanner()->SlideOut(page, WorldPosition() + moveTo, kScan, duration, falls);
    }

    void TakePicture(const Ref<KTDraggableObject>& page) {
        constexpr float kSharp = 2;                  // times the usual quality
        constexpr float kPerson = 3, kThing = 1.2f;  // heights on a page
        if (ScannedGuest())
            Scanner()->LookAt(socketChar, kPerson);
        else
            Scanner()->LookAt(socketObj, kThing);
        Scanner()->Capture(page, kSharp);
    }

    void HandleScanned() { PlaySoundHere(printSound); }
    TimedWork scanning;
    int paperOrder = 0;
    TouchLock unusedBedLock;
};
DESCRIBE_WITH_UNUSED(KTCPolicePrinter, duration, spawnerObj, UNUSED_FIELD(List<Ref<KTDraggableObject>>, cloneList),
                     moveTo, button, socketChar, socketObj, scanSound, printSound, scannerLights,
                     UNUSED_FIELD(Ref<KTSocket>, poolSocket), falls, answersEmpty, scansGuests)
    .ContentOnly({"falls", "answersEmpty", "scansGuests"})
    .Needs<PoliceScanner>();
EVENTS(KTCPolicePrinter, OnPrintItem);

}  // namespace
