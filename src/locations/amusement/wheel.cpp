#include <map>

#include "behaviours/animation/animation_switch.h"
#include "behaviours/characters/character.h"
#include "behaviours/machines/photo.h"
#include "behaviours/machines/photo_machine.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"

// The big wheel, the photos of its riders, and the booths that print these photos.
namespace {

// Turns the wheel by one gondola at a time, so that another gondola is at the bottom whenever the wheel stops.
class BigWheel : public KTBehaviour {
    COMPONENT(BigWheel, KTBehaviour)
    Ref<KTCMallAnim> drive;  // the wheel turns when this animation plays
    int gondolas = 6;
    float seconds = 3;
    Ref<AudioClip> sound;

    void WhenLoaded() override {
        if (drive) Listen(drive->OnPlayAnimation, &Self::Turn);
    }

  private:
    void Turn() {
        if (turning) return;
        float to = LocalRotation() + 360 / float(gondolas);
        turning.signs.sound = LoopSound(sound);
        turning.Begin(this, seconds, [this, to] {
            Tween::Stop(this);
            SetLocalRotation(std::round(to));
        });
        Tween::RotateTo(this, to, seconds).Local().FullWay().Ease(Ease::InOutSine);
    }

    TimedWork turning;
};
DESCRIBE(BigWheel, drive, gondolas, seconds, sound).NotSaved();

// Keeps other objects always in the same place as this one.
class KTCVimble1FollowMe : public KTBehaviour {
    COMPONENT(KTCVimble1FollowMe, KTBehaviour)
    List<RComponent> targets;

    void LateUpdate() override {
        for (auto& target : targets)
            if (target.IsAssigned()) target.target->transform->SetPosition(WorldPosition3());
    }
};
DESCRIBE(KTCVimble1FollowMe, targets).NotSaved();

// ---- photographs

// The camera of a ride. Its photos are as large as a certain picture.
class RideCamera : public KTCMallPhoto {
    COMPONENT(RideCamera, KTCMallPhoto)
    Ref<Sprite> prefab;  // the picture that gives the size
    float widthMultiplier = 1, heightMultiplier = 1;
    int quality = 3;

  protected:
    RideCamera() = default;
    Ref<Sprite> TakePhoto() {
        Vector2Int size = prefab ? Photo::PixelsOf(prefab) : Vector2Int{};
        return Super::Capture(int(widthMultiplier * float(size.x)), int(heightMultiplier * float(size.y)),
                              float(quality));
    }
};
DESCRIBE(RideCamera, prefab, widthMultiplier, heightMultiplier, quality);

// The camera of the big wheel.
class KTCVimble1WheelRoomCapture : public RideCamera {
    COMPONENT(KTCVimble1WheelRoomCapture, RideCamera)
    using RideCamera::TakePhoto;
};
DESCRIBE(KTCVimble1WheelRoomCapture).NotSaved();

// A gondola. When it leaves the bottom, a photo of its riders is taken. The photo is deleted shortly before it is back.
class KTCVimble1WheelCart : public KTBehaviour {
    COMPONENT(KTCVimble1WheelCart, KTBehaviour)
    RComponent rCamera;
    int number = 0;  // on the wheel, from 0; the gondola with the number before comes down next

    void WhenLoaded() override { carts[number] = this; }
    void OnDestroy() override {
        auto entry = carts.find(number);
        if (entry != carts.end() && entry->second == this) carts.erase(entry);
    }

    static List<Ref<Sprite>> Captures() {
        List<Ref<Sprite>> photos;
        for (auto& [number, cart] : carts)
            if (cart->capture) photos.push_back(cart->capture);
        return photos;
    }

    static void TriggerMakeCapture() {
        if (carts.empty()) return;
        auto height = [](auto& numbered) { return numbered.second->WorldPosition().y; };
        auto lowest = std::ranges::min_element(carts, [&](auto& a, auto& b) { return height(a) < height(b); });
        lowest->second->MakeCapture();
        auto next = lowest == carts.begin() ? std::prev(carts.end()) : std::prev(lowest);  // comes down next
        next->second->capture = nullptr;
    }

  private:
    bool HasCharacter() const { return Within<KTECharacterController>(Inactive::Include); }
    void MakeCapture() {
        auto camera = rCamera.GetTarget<KTCVimble1WheelRoomCapture>();
        if (!camera || capture || !HasCharacter()) return;
        constexpr float kRidersBelowHook = -2.452f;  // units
        camera->SetWorldPosition(WorldPosition() + Vector2(0, kRidersBelowHook));
        capture = camera->TakePhoto();
    }

    static inline std::map<int, KTCVimble1WheelCart*> carts;
    Ref<Sprite> capture;
};
DESCRIBE(KTCVimble1WheelCart, rCamera, number);

// Takes the photographs whenever the wheel is set going.
class KTCVimble1WheelRoomCameraHandler : public KTBehaviour {
    COMPONENT(KTCVimble1WheelRoomCameraHandler, KTBehaviour)
    RComponent rWheel;

    void WhenLoaded() override {
        if (auto wheel = rWheel.GetTarget<KTCMallAnim>()) Listen(wheel->OnPlayAnimation, &Self::HandlePlay);
    }

  private:
    void HandlePlay() { KTCVimble1WheelCart::TriggerMakeCapture(); }
};
DESCRIBE(KTCVimble1WheelRoomCameraHandler, rWheel).NotSaved();

// ---- booths

// A photo booth. It shows the last photo of a ride, and prints it. It never runs out of paper.
class KTCVimble1SurfUpPhotoBooth : public KTBehaviour {
    COMPONENT(KTCVimble1SurfUpPhotoBooth, KTBehaviour)
    Ref<SpriteRenderer> screen;
    Ref<KTClickableObject> trigger;  // prints
    RComponent rSpawner;             // of printed photos

    void SetScreen(const Ref<Sprite>& newPhoto) {
        photo = newPhoto;
        if (screen) screen->SetSprite(photo);
    }

    void WhenLoaded() override {
        if (trigger) Listen(trigger->OnPointerDown, &Self::PrintPhoto);
        auto spawner = rSpawner.GetTarget<KTClickSpawner>();
        if (spawner) Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
    }

    // A new photo exists only in memory and can't be saved.
    void BeforeSave() override {
        if (photo && screen) screen->SetSprite(nullptr);
    }

  protected:
    virtual void Spawner_OnDraggableSpawned(KTDraggableObject* sheet) {
        auto view = sheet->Sprites() ? sheet->Sprites()->MainSprite() : nullptr;
        if (view && screen) view->SetSprite(ShownPhoto());
        SetScreen(nullptr);
    }

  private:
    Ref<Sprite> ShownPhoto() const { return screen ? screen->GetSprite() : nullptr; }
    void PrintPhoto() {
        auto spawner = rSpawner.GetTarget<KTClickSpawner>();
        if (!spawner || !ShownPhoto() || NameContains(ShownPhoto(), "transparent")) return;  // the screen is empty
        if (!spawner->GenerateNewItem()) return;
        auto sheet = spawner->SpawnedDraggable();
        if (sheet->DoNotHaveASocketParent()) sheet->BeginDrop();
    }

    Ref<Sprite> photo;  // null: the screen shows what content put there, or nothing
};
DESCRIBE(KTCVimble1SurfUpPhotoBooth, screen, trigger, rSpawner).NotSaved();

// The camera for the best moment of a ride. The ride calls Capture at this moment.
class KTCVimble1SurfUpCapture : public RideCamera {
    COMPONENT(KTCVimble1SurfUpCapture, RideCamera)
    RComponent photoBooth;

    void Capture() {
        if (auto booth = photoBooth.GetTarget<KTCVimble1SurfUpPhotoBooth>()) booth->SetScreen(TakePhoto());
    }
};
DESCRIBE(KTCVimble1SurfUpCapture, photoBooth);
METHODS(KTCVimble1SurfUpCapture, Capture);

// The photo booth of the big wheel. It fetches all photos of the riders, and two buttons show one after the other.
class KTCVimble1WheelRoomPhotoBooth : public KTCVimble1SurfUpPhotoBooth {
    COMPONENT(KTCVimble1WheelRoomPhotoBooth, KTCVimble1SurfUpPhotoBooth)
    Ref<KTClickableObject> getCapturesTrigger, buttonToLeft, buttonToRight;

    void WhenLoaded() override {
        Super::WhenLoaded();
        if (getCapturesTrigger) Listen(getCapturesTrigger->OnPointerDown, &Self::FetchPhotos);
        if (buttonToLeft) Listen(buttonToLeft->OnPointerDown, &Self::ShowPrevious);
        if (buttonToRight) Listen(buttonToRight->OnPointerDown, &Self::ShowNext);
    }

  protected:
    void Spawner_OnDraggableSpawned(KTDraggableObject* sheet) override {
        Super::Spawner_OnDraggableSpawned(sheet);
        if (i < captures.size()) captures.erase(captures.begin() + std::ptrdiff_t(i));
        ShowNext();
    }

  private:
    void FetchPhotos() {
        captures = KTCVimble1WheelCart::Captures();
        i = 0;
        SetScreen(captures.empty() ? nullptr : captures[0]);
    }

    void ShowNext() { Browse(1); }
    void ShowPrevious() { Browse(captures.size() - 1); }
    void Browse(size_t steps) {
        i = Wrap(i + steps, captures.size());
        if (!captures.empty()) SetScreen(captures[i]);
    }

    List<Ref<Sprite>> captures;
    size_t i = 0;  // index of the shown photo
};
DESCRIBE(KTCVimble1WheelRoomPhotoBooth, getCapturesTrigger, buttonToLeft, buttonToRight).NotSaved();

}  // namespace
