#include "behaviours/machines/till.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/town_opening.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// The lobby with its reception desk.
namespace {

// A cash register. When it closes, a banknote comes out, and no tap works until somebody has taken the banknote.
class KTCHotelRegister : public Till {
    COMPONENT(KTCHotelRegister, Till)
    RGameObject door;  // the open drawer
    // The drawer slides from shutX to openX, along x in its parent's space. If both are equal, it grows instead.
    float shutX = 17.279f, openX = 17.091f;  // for towns of one large scene

    void WhenLoaded() override {
        Super::WhenLoaded();
        if (!opening.IsNow()) return;
        MoveDrawer();
        canChange = isOpen || !Money();
        auto tray = spawner ? spawner->spawnTarget->Get<KTSocket>() : nullptr;
        if (tray) Listen(tray->OnRemovedObject, &Self::Socket_OnRemovedObject);
    }

  protected:
    void HandleOpened() override {
        PlaySound(openSound);
        MoveDrawer();
    }

    void HandleShut() override {
        PlaySound(closeSound);
        PlaySound(billSpawn);
        MoveDrawer();
        HandOutMoney();
        canChange = !door.IsAssigned() || !Money();
    }

  private:
    void Socket_OnRemovedObject() { canChange = true; }
    void MoveDrawer() {
        constexpr float kSeconds = 0.17f;
        if (!door.IsAssigned()) return;
        auto drawer = door.Target();
        drawer->SetActive(isOpen);
        if (!isOpen) return;
        LockFor(kSeconds);
        if (shutX == openX) {
            Tween::ScaleFrom(drawer, {0.7f, 0.4f}, kSeconds);
            return;
        }
        PlaceAt(drawer, OnlyX(shutX));
        Tween::MoveTo(drawer, OnlyX(openX), kSeconds).Local().Ease(Ease::Linear);
    }

    TownOpening opening;
};
DESCRIBE(KTCHotelRegister, spawner, openSound, closeSound, billSpawn, nrOfClicks, door, canChange, clickSum,
         spawnCustomAngle, customAngle, isOpen, firstStart, shutX, openX)
    .ContentOnly({"shutX", "openX"});

// A computer. Its screen changes while somebody types.
class KTCComputer : public KTBehaviour {
    COMPONENT(KTCComputer, KTBehaviour)
    Ref<SpriteRenderer> screen;
    List<Ref<Sprite>> screens;
    Ref<KTClickableObject> keyboard;
    int numClick = 1;  // taps until the next picture

    void WhenLoaded() override {
        if (keyboard) Listen(keyboard->OnPointerUp, &Self::HandleClick);
        ShowScreen();
    }

  private:
    void HandleClick() {
        ++taps;
        if (taps != numClick || screens.empty()) return;
        taps = 0;
        curScreen = Wrap(curScreen + 1, screens.size());
        ShowScreen();
    }

    void ShowScreen() {
        if (screen && !screens.empty()) screen->SetSprite(screens[curScreen]);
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
    List<Ref<SpriteRenderer>> images;

    void Start() override {
        auto chosen = RandomOf(images);
        for (auto& image : images)
            if (image) SetPictureShown(image, image == chosen);
    }
};
DESCRIBE(KTCHotelImage, images);

}  // namespace
