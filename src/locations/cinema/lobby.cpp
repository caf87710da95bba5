#include "behaviours/characters/hands.h"
#include "behaviours/machines/till.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/animator.h"

// Things in the lobby, to play with until the film begins.
namespace {

// A computer. Every third tap on its screen shows the next picture. Ten seconds after the last tap the screen is dark.
class KTCCinemaComputer : public KTInteractive {
    COMPONENT(KTCCinemaComputer, KTInteractive)
    int counter = 0;
    List<Ref<Sprite>> screen;
    Ref<SpriteRenderer> sr;
    bool computerIsOn = false;
    int nr = 0;

    void Start() override {
        sr = Within<SpriteRenderer>();
        counter = 0;
        if (computerIsOn) After(kStaysOn, &Self::turnOffComputer);
    }

    void OnPointerDown(Vector2) override {
        CancelAfter(&Self::turnOffComputer);
        if (computerIsOn && ++counter == 3 && !screen.empty()) {
            counter = 0;
            nr = Wrap(nr + 1, screen.size());
            sr->SetSprite(screen[nr]);
        }
        SetOn(true);
        After(kStaysOn, &Self::turnOffComputer);
    }

  private:
    static constexpr float kStaysOn = 10;  // seconds

    void SetOn(bool on) {
        computerIsOn = on;
        sr->SetEnabled(on);
    }

    void turnOffComputer() { SetOn(false); }
};
DESCRIBE(KTCCinemaComputer, counter, screen, sr, computerIsOn, nr);

// A poster at the entrance. Every tap shows the next film.
class KTCCinemaEntrancePosters : public TapCycle {
    COMPONENT(KTCCinemaEntrancePosters, TapCycle)
    List<Ref<Sprite>> posters;
    int index = 0;

    void Start() override {  // the saved picture tells the index
        index = IndexOf(posters, Get<SpriteRenderer>()->GetSprite(), index);
        Super::Start();
    }

  protected:
    int& Current() override { return index; }
    int Count() const override { return int(posters.size()); }
    void Show(int number) override { Get<SpriteRenderer>()->SetSprite(posters[number]); }
};
DESCRIBE(KTCCinemaEntrancePosters, posters, index).NotSaved();

// A sign that always changes between two colours.
class KTCCinemaSign : public KTInteractive {
    COMPONENT(KTCCinemaSign, KTInteractive)
    Color color1, color2;
    bool firstColorActive = false;
    float time = 1;  // seconds for each

    void Start() override { Every(0, time, &Self::ChangeColor); }

  private:
    void ChangeColor() {
        firstColorActive = !firstColorActive;
        Get<SpriteRenderer>()->SetColor(firstColorActive ? color1 : color2);
    }
};
DESCRIBE(KTCCinemaSign, color1, color2, firstColorActive, time).NotSaved();

// A flap. A tap opens or closes the way to the things behind it. Only one tap a second counts.
class KTCCinemaDisbaleCollider : public KTBehaviour {
    COMPONENT(KTCCinemaDisbaleCollider, KTBehaviour)
    Ref<BoxCollider2D> bCollider;

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap); }
    void WhenLoaded() override {
        if (bCollider) isOpen = bCollider->Enabled();  // as it was saved
    }

  private:
    void HandleTap() {
        isOpen = !isOpen;
        if (bCollider) bCollider->SetEnabled(isOpen);
        LockFor(1);
    }

    bool isOpen = true;
};
DESCRIBE(KTCCinemaDisbaleCollider, bCollider).NotSaved();

// A safe. It opens after some taps, as if they had turned its wheel.
class KTCCinemaSafe : public KTInteractive {
    COMPONENT(KTCCinemaSafe, KTInteractive)
    int clickNr = 3;
    Ref<Animator> anim;                  // with the states "Open" and "Close"
    Ref<BoxCollider2D> doorBoxCollider;  // in front of the things in the safe
    Ref<AudioClip> openSound, closeSound;
    bool isOpen = false;

    void Start() override { ShowDoor(); }
    void OnPointerDown(Vector2) override {
        if (currentClicks < clickNr && !isOpen) {
            ++currentClicks;
            return;
        }
        currentClicks = 1;
        isOpen = !isOpen;
        PlaySound(isOpen ? openSound : closeSound);
        ShowDoor();
    }

  private:
    void ShowDoor() {
        if (anim) anim->Play(isOpen ? "Open" : "Close");
        if (doorBoxCollider) doorBoxCollider->SetEnabled(!isOpen);
    }

    int currentClicks = 1;
};
DESCRIBE(KTCCinemaSafe, clickNr, anim, doorBoxCollider, openSound, closeSound, isOpen);

// A cash register or a drawer. When it opens, there is a new thing in it.
class KTCCinemaPlayAnim : public Till {
    COMPONENT(KTCCinemaPlayAnim, Till)
    Ref<Animator> animator;  // its own, unless set; with the states "Open" and "Close"

    void Start() override {
        if (!animator) animator = Get<Animator>();
        ShowDrawer();
        canChange = true;
    }

  protected:
    void HandleOpened() override {
        PlaySound(openSound);
        MoveDrawer();
        HandOutMoney();
    }

    void HandleShut() override {
        PlaySound(closeSound);
        PlaySound(billSpawn);
        MoveDrawer();
    }

  private:
    void ShowDrawer() { animator->Play(isOpen ? "Open" : "Close"); }
    void MoveDrawer() {
        ShowDrawer();
        canChange = false;
        After(0.5f, &Self::CanChange);
    }

    void CanChange() { canChange = true; }
};
DESCRIBE(KTCCinemaPlayAnim, spawner, openSound, closeSound, billSpawn, nrOfClicks, animator, canChange, clickSum,
         spawnCustomAngle, customAngle, isOpen, firstStart);

// Turns the money that comes out of a cash register, so that it doesn't lie straight.
class KTCCinemaBillSpawnerFixer : public KTBehaviour {
    COMPONENT(KTCCinemaBillSpawnerFixer, KTBehaviour)
    void Start() override { Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::SpawnerSpawn); }

  private:
    void SpawnerSpawn(KTDraggableObject* bill) { bill->Sprites()->SetWorldRotation(27); }
};
DESCRIBE(KTCCinemaBillSpawnerFixer).NotSaved();

// A rack that looks full as long as there are magazines in it.
class KTCCinemaMagazineHolder : public KTBehaviour {
    COMPONENT(KTCCinemaMagazineHolder, KTBehaviour)
    RComponent magazineSr;  // a picture of many magazines
    Ref<KTClickSpawner> magazineSpawner;
    Ref<KTSocket> deleteMagazinesSocket;  // where they are put back

    void WhenLoaded() override {
        if (magazineSpawner) {
            Listen(magazineSpawner->OnRanOutOfItems, &Self::HandleOutOfMagazines);
            Listen(magazineSpawner->OnHaveItemsAgain, &Self::HandleAgainMagazines);
        }
        if (deleteMagazinesSocket) {
            Listen(deleteMagazinesSocket->OnReceivedObject, &Self::HandleAgainMagazines);
            Listen(deleteMagazinesSocket->OnRemovedObject, &Self::HandleRemovedObject);
        }
        SetFull((magazineSpawner && magazineSpawner->AvailItemsCount() > 0) || HasReturned());
    }

  private:
    bool HasReturned() const { return deleteMagazinesSocket && deleteMagazinesSocket->Count(); }
    void SetFull(bool full) { SetPictureShown(magazineSr.GetTarget<SpriteRenderer>(), full); }

    void HandleOutOfMagazines() { SetFull(false); }
    void HandleAgainMagazines() { SetFull(true); }
    void HandleRemovedObject() {
        if (magazineSpawner && magazineSpawner->itemsLeft == 0 && !HasReturned()) SetFull(false);
    }
};
DESCRIBE(KTCCinemaMagazineHolder, magazineSr, magazineSpawner, deleteMagazinesSocket);

// A magazine. It is open in a hand, and closed in other places.
class KTEMagazine : public KTInteractive {
    COMPONENT(KTEMagazine, KTInteractive)
    Ref<Sprite> inHandSprite, onGroundSprite, dragSprite;
    KTSocketTag shelf, cabinet;  // other places where it lies closed

    void OnPointerDown(Vector2) override { SetPicture(dragSprite); }
    void OnRemovedFromSocket(KTSocket*) override {
        SetPicture(dragSprite);
        After(0, &Self::LieUnlessHeld);  // maybe somebody let it go
    }

    void OnOverSocketRecieve(KTSocket* place) override {
        auto& tag = place->socketTag;
        if (IsHand(place))
            SetPicture(inHandSprite);
        else if (tag == shelf.socketTag || tag == cabinet.socketTag)
            SetPicture(onGroundSprite);
    }

    void OnGroundDroped(const Collision2D&) override { LieClosed(); }
    void OnGroundPlaced(Collider2D*) override { LieClosed(); }

  private:
    void SetPicture(const Ref<Sprite>& look) { Within<SpriteRenderer>()->SetSprite(look); }
    void LieClosed() { ShowPicture(Draggable(), onGroundSprite); }
    void LieUnlessHeld() {
        if (!Draggable()->IsMoving() && !Draggable()->HaveASocketParent()) LieClosed();
    }
};
DESCRIBE(KTEMagazine, inHandSprite, onGroundSprite, dragSprite, shelf, cabinet);

}  // namespace
