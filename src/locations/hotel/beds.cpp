#include "behaviours/sockets/socket_target.h"
#include "behaviours/things/pillow.h"
#include "behaviours/toolkit/carried.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/object/unused_fields.h"

namespace {

// The base of beds. The blanket covers the people who sleep there, and each pillow has a dent below a head.
class MadeBed : public KTBehaviour {
    COMPONENT(MadeBed, KTBehaviour)
    Ref<KTSocket> sleepSocket;
    Ref<KTEMultipleSocketTarget> target1, target2;  // the two sleeping places
    List<Ref<KTSocket>> sitSockets;
    Ref<KTSocket> pillowSocket;
    Ref<KTEMultipleSocketTarget> pillowTarget1, pillowTarget2;
    Vector2 pillowOffset;  // of a pillow's picture while somebody lies on it

    void WhenLoaded() override {
        for (auto& socket : {sleepSocket, pillowSocket}) {
            if (!socket) continue;
            Listen(socket->OnReceivedObject, &Self::UpdateBed);
            Listen(socket->OnRemovedObject, &Self::HandleRemoved);
            Listen(socket->OnGrownBack, &Self::UpdateBed);
            Listen(socket->OnGuestSeen, &Self::UpdateBed);  // a pillow may have come while the sleeper was away
        }
        UpdateBed();
    }

  protected:
    MadeBed() = default;
    virtual GameObject* Blanket() const = 0;
    virtual void UpdateBed() {
        if (auto* cover = Blanket()) cover->SetActive(InBed());
        PressPillow(pillowTarget1, target1);
        PressPillow(pillowTarget2, target2);
    }

    bool InBed() const { return sleepSocket && sleepSocket->FirstPresent(); }
    static bool IsFree(const Ref<KTEMultipleSocketTarget>& target) {
        return !target ||
               std::ranges::all_of(target->DraggablesList(), [](auto& thing) { return thing->IsGrowingBack(); });
    }

  private:
    void HandleRemoved(KTDraggableObject* thing) {
        if (auto pillow = thing->Get<KTEPillow>()) pillow->SetState(1);  // as in any hand
        UpdateBed();
    }

    void PressPillow(const Ref<KTEMultipleSocketTarget>& pillowPlace,
                     const Ref<KTEMultipleSocketTarget>& sleepingPlace) {
        auto pillow = GetWithin<KTEPillow>(pillowPlace);
        if (!pillow) return;
        bool isPressed = !IsFree(sleepingPlace);
        pillow->SetState(isPressed);
        if (isPressed) pillow->Draggable()->Sprites()->SetLocalPosition(pillowOffset);
    }
};
DESCRIBE(MadeBed);

// A plain bed.
class KTEBedOptimized : public MadeBed {
    COMPONENT(KTEBedOptimized, MadeBed)
    RGameObject blanket;

  protected:
    GameObject* Blanket() const override { return blanket.Target(); }
};
DESCRIBE(KTEBedOptimized, sleepSocket, target1, target2, sitSockets, pillowSocket, pillowTarget1, pillowTarget2,
         pillowOffset, blanket);

// A narrow bed. While somebody sleeps there, nobody else can get in.
class KTEBed : public MadeBed {
    COMPONENT(KTEBed, MadeBed)
    Ref<KTIdentifier> blanket;

  protected:
    GameObject* Blanket() const override { return blanket ? blanket->gameObject : nullptr; }
    void UpdateBed() override {
        Super::UpdateBed();
        if (sleepSocket) sleepSocket->SetCollider(!InBed());
    }
};
DESCRIBE(KTEBed, sleepSocket, target1, target2, sitSockets, pillowSocket, pillowTarget1, pillowTarget2, pillowOffset,
         blanket);

// A bed in a cupboard. A tap folds it out. When it is empty, a tap folds it in again.
class KTCRedbed : public KTEBed {
    COMPONENT(KTCRedbed, KTEBed)
    Ref<AudioClip> openSound, closeSound;
    Ref<Animator> Ranim;  // with the states "Open" and "Close"
    bool open = false;

    void WhenLoaded() override {
        Super::WhenLoaded();
        if (!opening.IsNow()) return;
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleClick);
        if (!open) DiscardGuests();  // content may have put them there
        ShowBed();
    }

    void SetColliderState(bool state) {
        if (!open || !state) DiscardGuests();
        SetPlacesEnabled(open && state);
        Get<KTClickableObject>()->EventCollider()->SetEnabled(state == open);
    }

  protected:
    void UpdateBed() override {
        Super::UpdateBed();
        if (!open) SetPlacesEnabled(false);
    }

  private:
    void HandleClick() {
        if (open && !IsEmpty()) return;
        open = !open;
        PlaySound(open ? openSound : closeSound);
        ShowBed();
    }

    bool IsEmpty() const {
        return !InBed() && IsFree(pillowTarget1) && IsFree(pillowTarget2) &&
               std::ranges::all_of(sitSockets, [](auto& seat) { return seat->Count() == 0; });
    }

    void ShowBed() {
        if (Ranim) Ranim->Play(open ? "Open" : "Close");
        SetPlacesEnabled(open);
    }

    void DiscardGuests() {  // but not the pillows
        for (auto& seat : sitSockets) seat->DiscardAll();
        if (sleepSocket) sleepSocket->DiscardAll();
    }

    void SetPlacesEnabled(bool isEnabled) {
        for (auto& seat : sitSockets) seat->SetCollider(isEnabled);
        for (auto& socket : {sleepSocket, pillowSocket})
            if (socket) socket->SetCollider(isEnabled);
    }

    TownOpening opening;
};
DESCRIBE(KTCRedbed, openSound, closeSound, Ranim, open);
METHODS(KTCRedbed, SetColliderState);

WITHOUT_EFFECT(KTCHotelCart);

// A bed with a blanket for each side.
class KTCHotelBed : public KTBehaviour {
    COMPONENT(KTCHotelBed, KTBehaviour)
    Ref<KTSocket> sleepSocket1, sleepSocket2;
    RGameObject blanket1, blanket2;
    bool oneOnEachSide = false;  // a side that is taken takes nobody else, and doesn't cover the free one

    void WhenLoaded() override {
        for (auto& side : {sleepSocket1, sleepSocket2}) {
            if (!side) continue;
            Listen(side->OnReceivedObject, &Self::CoverSleepers);
            Listen(side->OnRemovedObject, &Self::CoverSleepers);
            Listen(side->OnGrownBack, &Self::CoverSleepers);
        }
        CoverSleepers();
    }

  private:
    void CoverSleepers() {
        CoverSide(sleepSocket1, blanket1);
        CoverSide(sleepSocket2, blanket2);
    }

    void CoverSide(const Ref<KTSocket>& side, const RGameObject& blanket) const {
        bool isTaken = side && side->FirstPresent();
        SetShown(blanket, isTaken);
        if (side && oneOnEachSide) side->SetCollider(!isTaken);
    }
};
DESCRIBE_WITH_UNUSED(KTCHotelBed, sleepSocket1, sleepSocket2, UNUSED_FIELD(List<Ref<KTSocket>>, sitSockets),
                     UNUSED_FIELD(Vector2, pillowOffset), blanket1, blanket2, oneOnEachSide)
    .ContentOnly({"oneOnEachSide"});

// A blanket to carry around. It is crumpled while a finger holds it, and lies spread out on a bed.
class KTCBlanket : public KTInteractive {
    COMPONENT(KTCBlanket, KTInteractive)
    Ref<Sprite> sprite0, sprite1;     // held; at rest
    Ref<SpriteRenderer> inBedSprite;  // how it lies over a bed
    SensitiveType socketType;         // of beds
    // True: the blanket notices by itself where it lies, and inBedSprite takes the place of the other picture.
    bool onlySpread = false;

    void OnPointerDown(Vector2) override {
        ShowPicture(Draggable(), sprite0);
        SetSpreadOut(false);
    }

    void OnPointerUp(Vector2) override {
        if (!onlySpread) return;  // content calls SetState
        auto socket = Draggable()->CurrentSocketParent();
        SetState(socket && socket->HasTag(socketType));
    }

    void SetState(bool inBed) {
        ShowPicture(Draggable(), sprite1);
        SetSpreadOut(inBed);
    }

  private:
    void SetSpreadOut(bool inBed) {
        Draggable()->Sprites()->MainSprite()->SetEnabled(!inBed || !onlySpread);
        SetShown(inBedSprite, inBed);
    }
};
DESCRIBE(KTCBlanket, sprite0, sprite1, inBedSprite, socketType, onlySpread).ContentOnly({"onlySpread"});
METHODS(KTCBlanket, SetState);

// A sofa. While nobody is on it, a tap turns it into a bed, or the bed into a sofa again.
class KTCHotelFoldableBed : public KTBehaviour {
    COMPONENT(KTCHotelFoldableBed, KTBehaviour)
    RComponent anim;
    std::string openBed, closeBed;  // states of that animator
    Ref<GameObject> sleepGo;        // holds the sleeping places
    Ref<KTSocket> sitSocketUnfolded, sitSocketFolded, sleepSocket1, sleepSocket2;
    Ref<AudioClip> open, close;
    bool isOut = false;

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
        isOut = isOut || sleepSocket1->Count() || sleepSocket2->Count();  // content may begin with sleepers
        ShowPlaces();
        if (isOut) PlayState(openBed);  // else the animator begins with the sofa
    }

  private:
    void Clickable_OnPointerDown() {
        if (CountCarriedByFingers() > 0) return;  // somebody is being put there
        bool isTaken = isOut ? sitSocketUnfolded->Count() || sleepSocket1->Count() || sleepSocket2->Count()
                             : sitSocketFolded->Count() > 0;
        if (isTaken) return;
        isOut = !isOut;
        PlaySoundHere(isOut ? open : close);
        PlayState(isOut ? openBed : closeBed);
        ShowPlaces();
    }

    void PlayState(const std::string& state) {
        if (auto bed = anim.GetTarget<Animator>()) bed->Play(state);
    }

    void ShowPlaces() {
        sleepGo->SetActive(isOut);
        sitSocketUnfolded->SetActive(isOut);
        sitSocketFolded->SetActive(!isOut);
    }

    TownOpening opening;
};
DESCRIBE(KTCHotelFoldableBed, anim, openBed, closeBed, sleepGo, sitSocketUnfolded, sitSocketFolded, sleepSocket1,
         sleepSocket2, open, close, isOut);

// Lets sleeping people fall out of a bed that was folded up.
class KTCHotelFixFoldingSleepSocket : public KTBehaviour {
    COMPONENT(KTCHotelFixFoldingSleepSocket, KTBehaviour)
    Ref<KTSocket> sleep1, sleep2;

    void WhenLoaded() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown); }

  private:
    void Clickable_OnPointerDown() { After(0.3f, &Self::DiscardSleepingGuest); }
    void DiscardSleepingGuest() {
        if (sleep1->gameObject->ActiveSelf() || sleep2->gameObject->ActiveSelf()) return;
        sleep1->DiscardAll();
        sleep2->DiscardAll();
    }
};
DESCRIBE(KTCHotelFixFoldingSleepSocket, sleep1, sleep2);

}  // namespace
