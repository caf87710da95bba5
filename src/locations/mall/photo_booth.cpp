#include "behaviours/machines/photo_booth.h"
#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/doors/curtain.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/spawners.h"

// The photo booth, and who may sit in it.
namespace {

// A photo booth. It takes a photo of the person inside, a moment after the curtain was closed.
class KTCMallPhotoBooth : public PhotoBooth {
    COMPONENT(KTCMallPhotoBooth, PhotoBooth)
    RComponent rClickable;  // the curtain, which slides or is tapped
    Ref<KTClickSpawner> spawner;
    Ref<KTSocket> socket;
    Effect ps;
    Vector2 moveTo;  // where a photo comes out, seen from the booth
    Ref<AudioClip> sound, photoPrintSound;
    float duration = 1, photoDelay = 1;  // seconds in which the photo slides out, and before
    float psDelay = 1;                   // from the curtain to the flash
    bool isOpen = false;                 // every tap changes it, unless the curtain slides
    float photoQualityMultiplier = 3;
    bool photosFall = false;   // onto the surface below; otherwise they stay at moveTo
    bool firstIsOpen = false;  // the booth is open while an animated curtain shows its first picture

    void WhenLoaded() override {
        if (socket) socket->SetColliders(true);
        if (auto camera = GetFrom<Camera>(rCamera.Target())) camera->SetEnabled(false);
        clickable = rClickable.GetTarget<KTClickableObject>();
        if (!clickable || !spawner) return;
        anim = clickable->Get<KTEClickObjectAnimation>();
        Listen(clickable->OnPointerUp, &Self::HandleCurtain);
        UsePaper(spawner);
    }

    void BeforeSave() override {  // before the flash the curtain opens again, so that the next tap takes the photo
        if (Time::IsPast(flashTime) || !anim || !firstIsOpen || !IsOccupied()) return;
        PutAtStart(anim);
        isOpen = true;
    }

  private:
    bool IsOccupied() const { return !isOpen && socket && socket->Within<KTECharacterController>(); }
    void HandleCurtain() {
        constexpr float kGap = 0.06f;  // of its width
        if (anim && !Time::IsPast(curtainStopTime)) return;
        if (auto curtain = clickable->Get<KTECurtainSliding>())
            isOpen = clickable->Scale().x <= curtain->maxFloat - kGap;
        else
            isOpen = !isOpen;
        curtainStopTime = Time::Now() + (anim ? 2 * anim->frameSpeed : 0);
        if (socket) socket->SetColliders(true);
        flashTime = Time::Now() + psDelay;
        Postpone(psDelay, &Self::Flash);
    }

    void Flash() {
        if (anim && firstIsOpen) isOpen = anim->index == 0;  // the curtain may have been stopped halfway
        if (!IsOccupied()) return;
        auto photo = TakePhoto(photoQualityMultiplier);
        if (!photo) return;
        photo->SetSortingOrder(++photos);  // in front of the older ones
        photos %= 100;
        if (ps) PlaySound(sound);  // the sound of the flash
        ps.Play();
        SlideOut(photo, WorldPosition() + moveTo, photoDelay, duration, photosFall);
        After(photoDelay, &Self::PlayPrintSound);
    }

    void PlayPrintSound() { PlaySound(photoPrintSound); }
    Ref<KTClickableObject> clickable;
    Ref<KTEClickObjectAnimation> anim;
    double curtainStopTime = 0, flashTime = 0;
    int photos = 0;
};
DESCRIBE(KTCMallPhotoBooth, rClickable, spawner, socket, ps, moveTo, sound, photoPrintSound, duration, photoDelay,
         psDelay, isOpen, photoQualityMultiplier, photosFall, firstIsOpen)
    .ContentOnly({"photosFall", "firstIsOpen"});

// The drawing order depends on the person's body type, so that people of all sizes can be seen well.
class KTCMallSocketOrderByCharacter : public KTResponse {
    COMPONENT(KTCMallSocketOrderByCharacter, KTResponse)
    struct Item {
        RECORD(Item)
        CharacterBodyType body{};
        int order = 0;
    };
    int defaultOrder = 11;
    List<Item> items;

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto person = thing->Get<KTECharacterController>();
        auto entry = std::ranges::find_if(items, [&](auto& item) { return person && item.body == person->bodyType; });
        Socket()->SetSortingOrder(entry == items.end() ? defaultOrder : entry->order);
    }

    void OnRemovedObject(KTDraggableObject*) override { Socket()->SetSortingOrder(defaultOrder); }
};
DESCRIBE(KTCMallSocketOrderByCharacter::Item, body, order);
DESCRIBE(KTCMallSocketOrderByCharacter, defaultOrder, items);

}  // namespace
