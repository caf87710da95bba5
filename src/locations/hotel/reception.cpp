#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"

namespace {

// A cash register. It opens after some taps. When it closes, a banknote comes out, and no tap works until somebody has
// taken the banknote.
class KTCHotelRegister : public KTInteractive {
    COMPONENT(KTCHotelRegister, KTInteractive)
    Ref<KTClickSpawner> spawner;  // of banknotes; its target is the tray
    Ref<AudioClip> openSound, closeSound, billSpawn;
    int nrOfClicks = 0;  // taps that don't open it yet
    RGameObject door;    // the open drawer
    bool canChange = true;
    int clickSum = 0;
    bool spawnCustomAngle = false;
    float customAngle = 0;  // degrees, of new banknotes
    bool isOpen = false, firstStart = false;

    void WhenLoaded() override {
        if (!std::exchange(firstStart, true)) clickSum = -1;
        SetShown(door, isOpen);
        canChange = isOpen || !Note();
        Listen(spawner->spawnTarget->Get<KTSocket>()->OnRemovedObject, &Self::Socket_OnRemovedObject);
    }

    void OnPointerDown(Object*, Vector2) override {
        if (!canChange) return;
        ++clickSum;
        if (isOpen)
            Close();
        else if (clickSum == nrOfClicks)
            Open();
    }

  private:
    Ref<KTDraggableObject> Note() const { return spawner->spawnTarget->Get<KTSocket>()->FirstChild(); }
    void Socket_OnRemovedObject() { canChange = true; }
    void Open() {
        clickSum = -2;
        isOpen = true;
        PlaySoundHere(openSound);
        Slide();
    }

    void Close() {
        isOpen = false;
        PlaySoundHere(closeSound);
        PlaySoundHere(billSpawn);
        Slide();
        if (!Note() && spawner->GenerateNewItem() && spawnCustomAngle)
            if (auto note = Note()) note->Sprites()->SetLocalRotation(customAngle);
        canChange = !Note();
    }

    void Slide() {
        constexpr float kSeconds = 0.17f;
        if (!door.IsAssigned()) return;
        auto drawer = door.Target();
        drawer->SetActive(isOpen);
        if (isOpen) Tween::ScaleFrom(drawer, {0.7f, 0.4f}, kSeconds);
    }
};
DESCRIBE(KTCHotelRegister, spawner, openSound, closeSound, billSpawn, nrOfClicks, door, canChange, clickSum,
         spawnCustomAngle, customAngle, isOpen, firstStart);

// A safe that takes only money.
class KTCHotelSafe : public KTResponse {
    COMPONENT(KTCHotelSafe, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        for (auto* word : {"Money", "money", "Cash", "cash", "Coin", "coin"})
            if (NameContains(thing, word)) return false;
        return true;
    }

    void OnReceivedObject(Object*, KTDraggableObject* thing) override { thing->SetLocalPositionX(0); }
};
DESCRIBE(KTCHotelSafe);

// A computer. Its screen changes while somebody types.
class KTCComputer : public KTBehaviour {
    COMPONENT(KTCComputer, KTBehaviour)
    Ref<SpriteRenderer> screen;
    std::vector<Ref<Sprite>> screens;
    Ref<KTClickableObject> keyboard;
    int numClick = 1;  // taps until the next picture

    void WhenLoaded() override {
        Listen(keyboard->OnPointerUp, &Self::HandleClick);
        Show();
    }

  private:
    void HandleClick() {
        if (++taps < numClick || screens.empty()) return;
        taps = 0;
        curScreen = (curScreen + 1) % screens.size();
        Show();
    }

    void Show() {
        if (!screens.empty()) screen->SetSprite(screens[curScreen]);
    }

    int taps = 0;
    size_t curScreen = 0;
};
DESCRIBE(KTCComputer, screen, screens, keyboard, numClick);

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
        picture->StopAnimation();
        picture->ResetAnimation();
        if (on) picture->PlayTheAnimation();
    }
};
DESCRIBE(KTCHotelAlarmSound, onLoop, isOn);

// A cover for dishes. In a socket with its tag, the cover hides all other things and lets nothing in.
class KTCCapac : public KTInteractive {
    COMPONENT(KTCCapac, KTInteractive)
    SensitiveType socketTag;

    void WhenLoaded() override {
        if (auto socket = Draggable()->CurrentSocketParent()) OnOverSocketRecieve(nullptr, socket);
    }

    void BeforeSave() override {  // after a restart a socket has only the things that were active
        auto socket = Draggable()->CurrentSocketParent();
        if (!socket || !socket->HasTag(socketTag)) return;
        Cover(socket, false);
        After(0, &Self::WhenLoaded);
    }

    bool RefusesSocket(KTSocket* socket) override { return !Draggable()->ContainsSocketTag(socket->socketTag); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        SetWorldPositionX(socket->WorldPosition().x);
        if (!socket->HasTag(socketTag)) return;
        Unlisten(socket->OnGrownBack, &Self::WhenLoaded);
        Listen(socket->OnGrownBack, &Self::WhenLoaded);  // the cover or a thing below it
        if (!Draggable()->IsGrowingBack()) Cover(socket, true);
    }

    void OnRemovedFromSocket(Object*, KTSocket* socket) override {
        if (!socket->HasTag(socketTag)) return;
        Unlisten(socket->OnGrownBack, &Self::WhenLoaded);
        Cover(socket, false);
    }

  private:
    void Cover(KTSocket* socket, bool on) {
        socket->SetCollider(!on);
        for (auto& thing : socket->DraggablesList())
            if (thing != Draggable()) thing->SetActive(!on);
    }
};
DESCRIBE(KTCCapac, socketTag);

// A surface that takes nothing more when its socket is full.
class KTCDisableCollider : public KTBehaviour {
    COMPONENT(KTCDisableCollider, KTBehaviour)
    int maxNum = 0;

    void WhenLoaded() override {
        socket = Below<KTSocket>();
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::SetPlacement);
        Listen(socket->OnRemovedObject, &Self::SetPlacement);
        SetPlacement();
    }

  private:
    void SetPlacement() {
        if (auto surface = Below<KTPlacementCollider>(Inactive::Include))
            surface->SetColliders(socket->Count() < maxNum);
    }

    Ref<KTSocket> socket;
};
DESCRIBE(KTCDisableCollider, maxNum);

// Resets the gift boxes that its spawner hands out.
class KTCRevertGiftBox : public KTBehaviour {
    COMPONENT(KTCRevertGiftBox, KTBehaviour)

    void WhenLoaded() override {
        if (auto spawner = Get<KTConstantSpawner>())
            Listen(spawner->OnDraggableSpawned, &Self::HandleSpawn);
        else
            LogError(GetName() + " no spawner");
    }

  private:
    void HandleSpawn(Object*, KTDraggableObject* box) { box->TellMachine("OnReset"); }
};
DESCRIBE(KTCRevertGiftBox);

}  // namespace
