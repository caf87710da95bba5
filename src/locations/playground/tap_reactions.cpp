#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/gift_box.h"
#include "behaviours/machines/cash_register.h"
#include "behaviours/toolkit/lists.h"

// Small things around the playground that react to a tap, or to a thing that is put into them.
namespace {

// A picture frame. After a tap it jumps, and shows the next picture.
class KTCBakeryMemories : public KTInteractive {
    COMPONENT(KTCBakeryMemories, KTInteractive)
    List<Ref<Sprite>> sprites;
    Ref<AudioClip> sound;
    int currInt = 0;

    void Start() override {
        shutter = KeepSound(sound);
        currInt = IndexOf(sprites, Within<SpriteRenderer>()->GetSprite(), currInt);
    }

    void BeforeSave() override { SetScale({1, 1}); }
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

// A cash register. What it hands out lies in its drawer.
class KTCBakeryCashRegister : public CashRegister {
    COMPONENT(KTCBakeryCashRegister, CashRegister)
    Ref<AudioClip> catchingSound;

    void Start() override {
        if (auto* inside = DrawerContents()) isOpen = inside->ActiveSelf();  // as in the save
        ShowDrawer();
    }

  protected:
    void HandOut() override {
        PlaySound(catchingSound);
        Super::HandOut();
    }

    void ShowDrawer() override {
        if (auto* inside = DrawerContents()) inside->SetActive(isOpen);
        Super::ShowDrawer();
    }

  private:
    GameObject* DrawerContents() const {  // where the items lie
        bool isApart = spawner && spawner->spawnTarget && spawner->spawnTarget != spawner->transform;
        return isApart ? spawner->spawnTarget->gameObject : nullptr;
    }
};
DESCRIBE(KTCBakeryCashRegister, openSound, closeSound, catchingSound, spawner, numberTimesClicked, clickTimeNeeded,
         open, close, isOpen)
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
        ShowOnlyChild(screenParent, (shown + 1) % screenNumber);
    }

  private:
    int taps = 0;
};
DESCRIBE(KTCBakeryChangeScreenKeyboard, screenNumber, screenParent).NotSaved();

// A gift wrapper. A tap puts the thing in its socket into a new gift box.
class KTCBakeryGiftWrapper : public KTInteractive {
    COMPONENT(KTCBakeryGiftWrapper, KTInteractive)
    Ref<KTSocket> socket;

    void WhenLoaded() override { boxes.Find(Own<KTClickSpawner>()); }
    void OnPointerDown(Vector2) override {
        auto thing = socket->FirstChild();
        auto box = thing && !IsGiftBox(thing) ? boxes.TakeOne() : nullptr;
        if (!box) return;
        box->Get<KTDraggableObject>()->BeginDrop();
        Effect(box->Within<KTEInstantiateParticleSystem>()).Play();
        StartRoutine(Wrap(thing, box));
    }

  private:
    static bool IsGiftBox(const Object* thing) { return NameContains(thing, "giftBox"); }
    Routine Wrap(Ref<KTDraggableObject> thing, Ref<KTEMallGiftBox> box) {
        co_await NextFrame();  // a new box shuts itself in its first frame
        if (!thing || !box || !socket->Contains(thing)) co_return;
        socket->Remove(thing);
        PutAtEnd(box->anim);  // opens the box, which then closes over the thing
        box->socket->Receive(thing);
    }

    GiftBoxes boxes;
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
        if (!Time::IsPast(lockedUntil)) return;
        lockedUntil = Time::Now() + delay;
        Vector3 size = scaleTransform->LocalScale();
        scaleTransform->SetLocalScale({size.x * multiplyBy.x, size.y * multiplyBy.y, size.z * multiplyBy.z});
    }

  private:
    float lockedUntil = 0;
};
DESCRIBE(KTCClickScaleMultiplier, scaleTransform, multiplyBy, delay).NotSaved();

}  // namespace
