#include "behaviours/animation/toggle_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/containers/covers.h"
#include "behaviours/food/drink_tap.h"
#include "behaviours/food/popcorn_machine.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "engine/animate/animator.h"

// The snack bar.
namespace {

// The popcorn machine. It fills a box with popcorn in one of three colours, a fifth of the box every second. Meanwhile
// its lid is closed, and nobody can take the box.
class KTCCinemaPopcornMachine : public PopcornMachine {
    COMPONENT(KTCCinemaPopcornMachine, PopcornMachine)
    enum class whatPopCornIsSelected : int32_t { blue, red, yellow };

    Ref<KTClickableObject> redButton, yellowButton, blueButton;
    Ref<Sprite> yellowSprite, redSprite, blueSprite;                // pictures of a full box
    Ref<KTDraggableObject> yellowPopcorn, redPopcorn, bluePopcorn;  // not used; saved rooms have them
    Ref<ParticleSystem> yellowParticleSystem, redParticleSystem, blueParticleSystem;
    Effect yellowInst, redInst, blueInst;  // they create these particle systems
    Ref<ParticleSystem> selectedParticle;  // the selected... fields belong to the colour that was pressed last
    Ref<Sprite> selectedFillPopcorn;
    Ref<KTDraggableObject> selectedPopcorn;
    Ref<Animator> anim;  // the lid
    Ref<KTEToggleAnimation> toggleAnim;
    whatPopCornIsSelected selectedPopcornColor{};

    void Start() override {
        Super::Start();
        if (yellowInst.System()) yellowParticleSystem = yellowInst.System();
        if (redInst.System()) redParticleSystem = redInst.System();
        if (blueInst.System()) blueParticleSystem = blueInst.System();
    }

    void WhenLoaded() override {
        Super::WhenLoaded();
        if (redButton) Listen(redButton->OnPointerDown, &Self::HandleRedButton);
        if (yellowButton) Listen(yellowButton->OnPointerDown, &Self::HandleYellowButton);
        if (blueButton) Listen(blueButton->OnPointerDown, &Self::HandleBlueButton);
    }

  private:
    void HandleRedButton() { FillBox(whatPopCornIsSelected::red, redParticleSystem, redSprite, redPopcorn); }
    void HandleYellowButton() {
        FillBox(whatPopCornIsSelected::yellow, yellowParticleSystem, yellowSprite, yellowPopcorn);
    }

    void HandleBlueButton() { FillBox(whatPopCornIsSelected::blue, blueParticleSystem, blueSprite, bluePopcorn); }
    void FillBox(whatPopCornIsSelected color, const Ref<ParticleSystem>& particles, const Ref<Sprite>& heap,
                 const Ref<KTDraggableObject>& popcorn) {
        selectedParticle = particles;
        selectedFillPopcorn = heap;
        selectedPopcorn = popcorn;
        if (!Pop(KTEPopcornBox::whatPopCornIsSelected(color), heap, particles)) return;
        selectedPopcornColor = color;
        if (toggleAnim && !toggleAnim->closed) toggleAnim->Toggle();
        if (anim && !toggleAnim) anim->Play("Close");
        MakeTouchable(anim);  // as soon as the box is full
        filling.lock.Close(GetFrom<Collider2D>(anim));
    }
};
OPEN_ENUM(KTCCinemaPopcornMachine::whatPopCornIsSelected)
DESCRIBE(KTCCinemaPopcornMachine, redButton, yellowButton, blueButton, yellowSprite, redSprite, blueSprite,
         yellowPopcorn, redPopcorn, bluePopcorn, popcornSocket, yellowParticleSystem, redParticleSystem,
         blueParticleSystem, yellowInst, redInst, blueInst, selectedParticle, selectedFillPopcorn, selectedPopcorn,
         isPlaying, popcornBox, anim, toggleAnim, loopSound, selectedPopcornColor, soundLasts)
    .ContentOnly({"soundLasts"});

// A tap for drinks, with a lever that moves.
class KTCCinemaWaterFiller : public DrinkTap {
    COMPONENT(KTCCinemaWaterFiller, DrinkTap)
    Ref<Animator> anim;  // with the states "on" and "off"

  private:
    void ShowTap(bool on) override {
        if (anim) anim->Play(on ? "on" : "off");
    }
};
DESCRIBE(KTCCinemaWaterFiller, anim, liquidColor, liquidLevel, sound, soundWithNoGlass, partInst, refills,
         refillInterval, isOn, refillWhenEmpty, _socket);

// A holder for straws. It shows one picture less for each straw that is away.
class KTCCinemaStrawHolder : public KTInteractive {
    COMPONENT(KTCCinemaStrawHolder, KTInteractive)
    List<RComponent> strawSprites;  // from below
    int strawToDisable = 5;         // the highest picture that is seen while no straw is away

    void WhenLoaded() override {
        auto spawner = Get<KTClickSpawner>();
        Listen(spawner->OnDraggableSpawned, &Self::ShowStraws);
        Listen(spawner->OnDraggableAdded, &Self::ShowStraws);
        spawner->ForceUpdateAvailItemsCount();
        ShowStraws();
    }

  private:
    void ShowStraws() {
        auto spawner = Get<KTClickSpawner>();
        int left = spawner->AvailItemsCount(), away = int(spawner->prefabsToSpawn.size()) - left;
        int least = left > 0 && !spawner->runsOut ? 1 : 0;  // it never looks empty if it never is
        int seen = std::max(strawToDisable + 1 - away, least);
        for (int i = 0; i < int(strawSprites.size()); ++i)
            if (auto picture = strawSprites[i].GetTarget<SpriteRenderer>()) picture->SetEnabled(i < seen);
    }
};
DESCRIBE(KTCCinemaStrawHolder, strawSprites, strawToDisable).NotSaved();

// A fridge with two doors. Only one door moves at a time. An open door is in front of the other one.
class KTCCinemaFridgeDoors : public KTBehaviour {
    COMPONENT(KTCCinemaFridgeDoors, KTBehaviour)
    Ref<KTClickableObject> leftDoor, rightDoor;  // each with the states "Open" and "Close"
    bool rightDoorOpen = false, leftDoorOpen = false;
    Ref<AudioClip> openSound, closeSound;

    void WhenLoaded() override {
        if (leftDoor) Listen(leftDoor->OnPointerDown, &Self::HandleLeftDoor);
        if (rightDoor) Listen(rightDoor->OnPointerDown, &Self::HandleRightDoor);
        UpdateShelves();
    }

    void BeforeSave() override {  // a restart finds both doors shut
        if (leftDoorOpen) Raise(leftDoor, -kInFront);
        if (rightDoorOpen) Raise(rightDoor, -kInFront);
    }

  private:
    static constexpr int kInFront = 2;  // sorting orders

    void UpdateShelves() const {  // not the top of the fridge
        auto door = GetFrom<Collider2D>(leftDoor ? leftDoor : rightDoor);
        if (door) SetBoardsEnabled(gameObject, leftDoorOpen || rightDoorOpen, door->GetBounds().Max().y);
    }

    static void Raise(const Ref<KTClickableObject>& door, int by) {
        if (door) door->SetSortingOrder(door->SortingOrder() + by);
    }

    void HandleLeftDoor() { TurnDoor(leftDoor, leftDoorOpen, 1.1f); }
    void HandleRightDoor() { TurnDoor(rightDoor, rightDoorOpen, 1); }
    void TurnDoor(const Ref<KTClickableObject>& door, bool& isOpen, float seconds) {
        isOpen = !isOpen;
        PlaySound(isOpen ? openSound : closeSound);
        door->Get<Animator>()->Play(isOpen ? "Open" : "Close");
        Raise(door, isOpen ? kInFront : -kInFront);
        UpdateShelves();
        for (auto& fridgeDoor : {leftDoor, rightDoor})
            if (fridgeDoor) fridgeDoor->LockFor(seconds);
    }
};
DESCRIBE(KTCCinemaFridgeDoors, leftDoor, rightDoor, rightDoorOpen, leftDoorOpen, openSound, closeSound)
    .NotSaved()
    .Ignores({"doorIsMoving"});

// A shelf with a dish. After every restart there are new things on the dish, if it still stands on the shelf.
class KTCCinemaResetSpawners : public KTBehaviour {
    COMPONENT(KTCCinemaResetSpawners, KTBehaviour)
    RComponent plate;

    void Start() override { After(0.5f, &Self::DoAfterLoad); }

  private:
    void DoAfterLoad() {
        auto dish = plate.GetTarget<KTIdentifier>();
        if (!dish || !KTUtilities::IsChildOf(dish, this)) return;
        for (auto* spawner : dish->gameObject->AllOwn<KTConstantSpawner>()) spawner->GenerateNewItem();
    }
};
DESCRIBE(KTCCinemaResetSpawners, plate);

// A place to stand. A person who is put there drops the things in both hands.
class KTCCinemaStandingArea : public KTResponse {
    COMPONENT(KTCCinemaStandingArea, KTResponse)
    void OnReceivedObject(KTDraggableObject* thing) override {
        if (auto person = thing->Get<KTECharacterController>()) person->DropHeldThings();
    }
};
DESCRIBE(KTCCinemaStandingArea);

// A button. It flashes in another colour when it is pressed.
class KTCCinemaButtonPressed : public KTInteractive {
    COMPONENT(KTCCinemaButtonPressed, KTInteractive)
    Color custom = kWhite, original = kWhite;

    void OnPointerDown(Vector2) override {
        Get<SpriteRenderer>()->SetColor(custom);
        Postpone(0.1f, &Self::OriginalColor);
    }

    void BeforeSave() override {
        if (HasDelayedCalls()) OriginalColor();
    }

  private:
    void OriginalColor() { Get<SpriteRenderer>()->SetColor(original); }
};
DESCRIBE(KTCCinemaButtonPressed, custom, original);

}  // namespace
