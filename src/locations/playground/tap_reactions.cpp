#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/gift_box.h"
#include "behaviours/machines/cash_register.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/script.h"

// Small things around the playground that react to a tap, or to a thing that is put into them.
namespace {

// A picture frame. After a tap it jumps, and shows the next picture.
class KTCBakeryMemories : public KTInteractive {
    COMPONENT(KTCBakeryMemories, KTInteractive)
    List<Ref<Sprite>> sprites;
    Ref<AudioClip> sound;
    int currInt = 0;  // index of the picture; -1: of the one that is seen, also after a restart

    void Start() override {
        shutter = KeepSound(sound);
        if (currInt < 0) currInt = IndexOf(sprites, Within<SpriteRenderer>()->GetSprite(), 0);
    }

    void BeforeSave() override {
        if (memory) SetScale({1, 1});
    }
    void OnPointerDown(Vector2) override {
        if (memory || sprites.empty()) return;
        memory = StartRoutine(ChangeWallpaper());
        shutter.Play();
    }

  private:
    Routine ChangeWallpaper() {
        co_await Resize(1, 1.2f);
        currInt = Wrap(currInt + 1, sprites.size());
        Within<SpriteRenderer>()->SetSprite(sprites[currInt]);
        co_await Resize(1.2f, 1);
    }

    Routine Resize(float from, float to) {
        co_await Over(0.1f, [=, this](float part) {
            float size = Lerp(from, to, part);
            SetScale({size, size});
        });
    }

    RoutineHandle memory;
    OwnSound shutter;
};
DESCRIBE(KTCBakeryMemories, sprites, sound, currInt).NotSaved();

// A cash register.
class KTCBakeryCashRegister : public CashRegister {
    COMPONENT(KTCBakeryCashRegister, CashRegister)
    Ref<AudioClip> catchingSound;
    Ref<GameObject> drawer;  // the object for the things in it, which is hidden while it is shut; may be null

    void Start() override {
        if (drawer) isOpen = drawer->ActiveSelf();  // as in the save
        ShowDrawer();
    }

  protected:
    void HandOut() override {
        PlaySound(catchingSound);
        Super::HandOut();
    }

    void ShowDrawer() override {
        SetShown(drawer, isOpen);
        Super::ShowDrawer();
    }
};
DESCRIBE(KTCBakeryCashRegister, openSound, closeSound, catchingSound, spawner, numberTimesClicked, clickTimeNeeded,
         open, close, isOpen, drawer)
    .NotSaved();

// A keyboard: every third tap brings something else onto its screen.
class KTCBakeryChangeScreenKeyboard : public KTInteractive {
    COMPONENT(KTCBakeryChangeScreenKeyboard, KTInteractive)
    int screenNumber = 0;  // how many of screenParent's first children are screens
    Ref<Transform> screenParent;

    void OnPointerDown(Vector2) override {
        constexpr int kTaps = 3;
        if (screenNumber < 1 || !screenParent || ++taps < kTaps) return;
        taps = 0;
        int shown = 0;
        while (shown < screenNumber - 1 && !screenParent->Child(shown)->gameObject->ActiveSelf()) ++shown;
        screenParent->Child(shown)->gameObject->SetActive(false);
        screenParent->Child((shown + 1) % screenNumber)->gameObject->SetActive(true);
    }

  private:
    int taps = 0;
};
DESCRIBE(KTCBakeryChangeScreenKeyboard, screenNumber, screenParent).NotSaved();

// A gift wrapper. A tap puts the thing in its socket into a new gift box.
class KTCBakeryGiftWrapper : public KTInteractive {
    COMPONENT(KTCBakeryGiftWrapper, KTInteractive)
    Ref<KTSocket> socket;

    void OnPointerDown(Vector2) override {
        auto thing = socket ? socket->FirstChild() : nullptr;
        auto boxes = Own<KTClickSpawner>();
        if (!thing || NameContains(thing, "giftBox") || !boxes || boxes->AvailItemsCount() < 1) return;
        if (!boxes->GenerateNewItem()) return;
        auto box = boxes->SpawnedDraggable();
        if (!box->CurrentSocketParent()) box->BeginDrop();
        Effect(box->Within<KTEInstantiateParticleSystem>()).Play();
        if (auto lid = box->Get<KTEMallGiftBox>())
            StartRoutine(Wrap(thing, lid));
        else
            HideIn(box, thing);
    }

  private:
    // For a box that can't be opened: the thing goes along with the box, far out of sight.
    void HideIn(const Ref<KTDraggableObject>& box, const Ref<KTDraggableObject>& thing) {
        constexpr float kOutOfSight = 100;
        socket->Remove(thing);
        thing->Physics()->SetSimulated(false);
        KTUtilities::SetParent(thing, box->Sprites());
        thing->SetLocalPosition({0, kOutOfSight});
    }

    Routine Wrap(Ref<KTDraggableObject> thing, Ref<KTEMallGiftBox> box) {
        co_await NextFrame();  // a new box shuts itself in its first frame
        if (!thing || !box || !socket->Contains(thing)) co_return;
        socket->Remove(thing);
        PutAtEnd(box->anim);  // opens the box, which then closes over the thing
        box->socket->Receive(thing);
    }
};
DESCRIBE(KTCBakeryGiftWrapper, socket).NotSaved();

// Bubbles, steam or the like, which a tap starts and stops.
class KTCBakeryPlayPSOnMouseDown : public KTInteractive {
    COMPONENT(KTCBakeryPlayPSOnMouseDown, KTInteractive)
    void OnPointerDown(Vector2) override {
        isOn = !isOn;
        Effect(Within<KTEInstantiateParticleSystem>()).PlayOrStop(isOn);
    }

  private:
    bool isOn = false;
};
DESCRIBE(KTCBakeryPlayPSOnMouseDown).NotSaved();

// Bubbles, steam or the like, which begin when a thing is put into this socket.
class KTCBakeryPlayParticleSystemOnReceive : public KTResponse {
    COMPONENT(KTCBakeryPlayParticleSystemOnReceive, KTResponse)
    Effect partInst;
    float stopDelay = -1;  // seconds; -1: it isn't stopped

    void OnReceivedObject(KTDraggableObject*) override {
        partInst.Play();
        if (stopDelay != -1) Postpone(stopDelay, &Self::StopPS);
    }

    void StopPS() { partInst.Stop(); }
};
DESCRIBE(KTCBakeryPlayParticleSystemOnReceive, partInst, stopDelay).NotSaved();
METHODS(KTCBakeryPlayParticleSystemOnReceive, StopPS);

// Every tap multiplies the scale of an object. A factor of -1 mirrors the object.
class KTCClickScaleMultiplier : public KTInteractive {
    COMPONENT(KTCClickScaleMultiplier, KTInteractive)
    Ref<Transform> scaleTransform;
    Vector3 multiplyBy{1, 1, 1};
    float delay = 0;  // seconds until the next tap counts

    void OnPointerDown(Vector2) override {
        if (!scaleTransform || !Time::IsPast(lockedUntil)) return;
        lockedUntil = Time::Now() + delay;
        Vector3 size = scaleTransform->LocalScale();
        scaleTransform->SetLocalScale({size.x * multiplyBy.x, size.y * multiplyBy.y, size.z * multiplyBy.z});
    }

  private:
    double lockedUntil = 0;
};
DESCRIBE(KTCClickScaleMultiplier, scaleTransform, multiplyBy, delay).NotSaved();

}  // namespace
