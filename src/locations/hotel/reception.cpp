#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/spawners.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// The lobby with its reception desk.
namespace {

// A cash register. It opens after some taps. When it closes, a banknote comes out, and no tap works until somebody has
// taken the banknote.
class KTCHotelRegister : public KTInteractive {
    COMPONENT(KTCHotelRegister, KTInteractive)
    Ref<KTClickSpawner> spawner;  // of banknotes; its target is the tray
    Ref<AudioClip> openSound, closeSound, billSpawn;
    int nrOfClicks = 0;     // taps that don't open it yet
    RGameObject door;       // the open drawer
    bool canChange = true;  // taps work
    int clickSum = 0;       // taps since it was shut, counted from -1
    bool spawnCustomAngle = false;
    float customAngle = 0;  // degrees, of new banknotes
    bool isOpen = false;
    bool firstStart = false;  // true after the first start; the name is wrong, but saved rooms know it

    void WhenLoaded() override {
        if (!firstStart) clickSum = -1;
        firstStart = true;
        SetShown(door, isOpen);
        canChange = isOpen || !Banknote();
        Listen(spawner->spawnTarget->Get<KTSocket>()->OnRemovedObject, &Self::Socket_OnRemovedObject);
    }

    void OnPointerDown(Vector2) override {
        if (!canChange) return;
        ++clickSum;
        if (isOpen)
            CloseDrawer();
        else if (clickSum == nrOfClicks)
            OpenDrawer();
    }

  private:
    Ref<KTDraggableObject> Banknote() const { return spawner->spawnTarget->Get<KTSocket>()->FirstChild(); }
    void Socket_OnRemovedObject() { canChange = true; }
    void OpenDrawer() {
        clickSum = -2;  // the tap that shuts it makes this -1
        isOpen = true;
        PlaySoundHere(openSound);
        MoveDrawer();
    }

    void CloseDrawer() {
        isOpen = false;
        PlaySoundHere(closeSound);
        PlaySoundHere(billSpawn);
        MoveDrawer();
        HandOutBanknote();
        canChange = !Banknote();
    }

    void HandOutBanknote() {
        if (Banknote() || !spawner->GenerateNewItem() || !spawnCustomAngle) return;
        if (auto banknote = Banknote()) banknote->Sprites()->SetLocalRotation(customAngle);
    }

    void MoveDrawer() {
        constexpr float kSeconds = 0.17f;
        if (!door.IsAssigned()) return;
        auto drawer = door.Target();
        drawer->SetActive(isOpen);
        if (isOpen) Tween::ScaleFrom(drawer, {0.7f, 0.4f}, kSeconds);
    }
};
DESCRIBE(KTCHotelRegister, spawner, openSound, closeSound, billSpawn, nrOfClicks, door, canChange, clickSum,
         spawnCustomAngle, customAngle, isOpen, firstStart);

// A computer. Its screen changes while somebody types.
class KTCComputer : public KTBehaviour {
    COMPONENT(KTCComputer, KTBehaviour)
    Ref<SpriteRenderer> screen;
    std::vector<Ref<Sprite>> screens;
    Ref<KTClickableObject> keyboard;
    int numClick = 1;  // taps until the next picture

    void WhenLoaded() override {
        Listen(keyboard->OnPointerUp, &Self::HandleClick);
        ShowScreen();
    }

  private:
    void HandleClick() {
        if (++taps < numClick || screens.empty()) return;
        taps = 0;
        curScreen = (curScreen + 1) % screens.size();
        ShowScreen();
    }

    void ShowScreen() {
        if (!screens.empty()) screen->SetSprite(screens[curScreen]);
    }

    int taps = 0;
    size_t curScreen = 0;
};
DESCRIBE(KTCComputer, screen, screens, keyboard, numClick);

// The bell on the reception desk. A tap plays the state "bell" of its animator.
class KTCBell : public KTInteractive {
    COMPONENT(KTCBell, KTInteractive)
    void OnPointerUp(Vector2) override { Get<Animator>()->Play("bell"); }
};
DESCRIBE_WITH_UNUSED(KTCBell, UNUSED_FIELD(Ref<AudioClip>, bellSound));

// A place on the wall for several pictures. At each start a random one hangs there.
class KTCHotelImage : public KTBehaviour {
    COMPONENT(KTCHotelImage, KTBehaviour)
    std::vector<Ref<SpriteRenderer>> images;

    void Start() override {
        auto chosen = RandomOf(images);
        for (auto& image : images) image->SetEnabled(image == chosen);
    }
};
DESCRIBE(KTCHotelImage, images);

}  // namespace
